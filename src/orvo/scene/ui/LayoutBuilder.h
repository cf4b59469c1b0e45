#pragma once
#include "scene/DisplayObject.h"

#include <vector>

namespace dunmire {

/// What a layout in the builder format has become.
struct BuiltLayout {
    struct Part {
        WeakRef<DisplayObject> object;
        Value element; ///< as the layout describes it
    };
    Ref<DisplayObject> root;
    std::vector<Part> parts; ///< in the order in which they were made, without those of external layouts
};

/// Builds the display tree of a layout in the builder format, the file format of the visual editor: an object
/// with "layout", whose elements have "cls", "constructorParams", "params", "customParams", "children" and
/// "tweenData". Throws what the layout is at fault.
BuiltLayout buildLayout(const Value& layout);

/// Whether a layout is in the builder format; all others are in the engine's own.
bool isBuilderLayout(const Value& layout);

}
