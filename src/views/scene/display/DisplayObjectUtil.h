#pragma once
#include "scene/Filter.h"

#include <string>
#include <string_view>

namespace dunmire {

class DisplayObject;

namespace DisplayObjectUtil {

/// Without a filter it takes the present one off. Dropped while the display stands still.
void setFilter(DisplayObject* target, Ref<Filter> filter = {});
/// As wide as the object, from its upper edge on.
void setCircleMaskTo(DisplayObject& icon);
void setHorizontalToCenter(const DisplayObject& target1, DisplayObject& target2); ///< moves the second
void setVerticalToCenter(const DisplayObject& target1, DisplayObject& target2);

// For children that a layout may lack.
void setVisible(const DisplayObject* layout, std::string_view name, bool visible);
void setText(const DisplayObject* layout, std::string_view name, const std::string& text);
void setHtmlText(const DisplayObject* layout, std::string_view name, const std::string& text);

}

}
