#pragma once
#include "scene/Filter.h"
#include "scene/Texture.h"

#include <memory>
#include <vector>

namespace dunmire {

/// An object's picture that was drawn off the screen; kept until the object changes.
struct KeptPicture {
    Ref<Texture> texture;
    Rect area;           ///< area on the plane that the picture was drawn for
    Matrix matrix, last; ///< the object's matrix when the picture was drawn, and when it was last shown
    bool cut = false;    ///< only the visible part was drawn
    bool holdsFilters = false;
    unsigned changes = 0; ///< Filter::_changes when the picture was drawn; checked if holdsFilters is set

    const Filter* filter = nullptr; ///< the filter that made the picture, with its version at that time
    unsigned version = 0;
    Matrix place; ///< the mask's matrix in the object's space when the picture was drawn
};

struct DisplayObject::Extras {
    Ref<Filter> filter;
    Ref<DisplayObject> mask, pixelMask;
    bool maskInverted = false, pixelMaskInverted = false;
    std::vector<DisplayObject*> masked; ///< the objects that have this object as mask
    std::unique_ptr<KeptPicture> filteredPicture, maskedPicture, pixelMaskedPicture;
};

}
