#pragma once
#include "scene/DisplayObject.h"

#include <vector>

namespace dunmire {

/// The objects that were built from a layout in the builder format.
struct BuiltLayout {
    struct Part {
        WeakRef<DisplayObject> object;
        Value element; ///< the object's description in the layout
    };
    Ref<DisplayObject> root;
    std::vector<Part> parts; ///< parts in the order of their creation, without those of external layouts
};

/// Builds the display tree of a layout in the builder format, the file format of the visual editor: an object
/// with "layout", whose elements have "cls", "constructorParams", "params", "customParams", "children" and
/// "tweenData". Throws if the layout is invalid.
BuiltLayout buildLayout(const Value& layout);

/// True if the layout is in the builder format, false if it is in the engine's own format.
bool isBuilderLayout(const Value& layout);

}
