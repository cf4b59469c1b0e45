#pragma once
#include "scene/Filter.h"

#include <string>
#include <string_view>

namespace dunmire {

class DisplayObject;

namespace DisplayObjectUtil {

/// Sets the object's filter; an empty one removes it. Does nothing while the display is stopped.
void setFilter(DisplayObject* target, Ref<Filter> filter = {});
/// Masks the object with a circle as wide as the object, from its upper edge on.
void setCircleMaskTo(DisplayObject& icon);
/// Moves target2 to the middle of target1.
void setHorizontalToCenter(const DisplayObject& target1, DisplayObject& target2);
void setVerticalToCenter(const DisplayObject& target1, DisplayObject& target2);
/// Fades out an object that was built from a layout, and disposes of it. This goes on if its screen closes.
void fadeAway(const Ref<DisplayObject>& object, double seconds = 1, double delay = 0);

// These functions do nothing if the layout has no such child.
void setVisible(const DisplayObject* layout, std::string_view name, bool visible);
void setText(const DisplayObject* layout, std::string_view name, const std::string& text);
void setHtmlText(const DisplayObject* layout, std::string_view name, const std::string& text);

}

}
