#pragma once
#include "scene/Filter.h"
#include "scene/Texture.h"

namespace dunmire {

/// A picture of an object that was drawn off the screen, kept until something in it changes.
struct KeptPicture {
    Ref<Texture> texture;
    Matrix matrix;    ///< with which the object was drawn
    Rect area;        ///< where it lay, in pixels of the target
    bool cut = false; ///< only what could be seen was drawn
    const Filter* filter = nullptr;
    unsigned version = 0; ///< of the filter
    bool holdsOthers = false;
    unsigned changes = 0; ///< of all filters; counts when this picture holds others
    Matrix last;          ///< where the object was when it was shown last
};

struct DisplayObject::Extras {
    Ref<Filter> filter;
    Ref<DisplayObject> mask;
    std::vector<DisplayObject*> masked; ///< whose mask this object is
    bool maskInverted = false;
    KeptPicture filtered;
};

}
