#pragma once
#include "scene/Filter.h"
#include "scene/Texture.h"

#include <memory>
#include <vector>

namespace dunmire {

/// A picture of an object that was drawn off the screen, kept until something in it changes.
struct KeptPicture {
    Ref<Texture> texture;
    Rect area;           ///< where it lay
    Matrix matrix, last; ///< where the object was when it was drawn, and when it was shown last
    bool cut = false;    ///< only what could be seen was drawn
    bool holdsFilters = false;
    unsigned changes = 0; ///< of all filters, when the picture holds others

    const Filter* filter = nullptr; ///< that made it, and its version
    unsigned version = 0;
    Matrix place; ///< of the mask that made it, in the object's space
};

struct DisplayObject::Extras {
    Ref<Filter> filter;
    Ref<DisplayObject> mask, pixelMask;
    bool maskInverted = false, pixelMaskInverted = false;
    std::vector<DisplayObject*> masked; ///< whose mask this object is
    std::unique_ptr<KeptPicture> filteredPicture, maskedPicture, pixelMaskedPicture;
};

}
