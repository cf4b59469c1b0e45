#pragma once
#include "scene/Geometry.h"

#include <optional>

namespace dunmire {

class DisplayObject;

struct HitAreas {
    std::optional<Rect> first = {}, second = {}; ///< on the stage; the objects' bounds when absent
    float scale = 1;                             ///< pixels looked at per stage unit
};

struct HitTest {
    /// Whether two objects on the stage have a visible pixel in the same place. The areas only decide whether
    /// it is worth looking; the whole objects are compared.
    static bool complexHitTestObject(DisplayObject* first, DisplayObject* second, const HitAreas& areas = {});
};

}
