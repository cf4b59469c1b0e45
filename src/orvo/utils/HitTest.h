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
    /// the pixels are compared; the pixels are those of the whole objects. Without a window the areas decide.
    static bool complexHitTestObject(DisplayObject* first, DisplayObject* second, const HitAreas& areas = {});
    /// Where the stage shows an object, also one that stands at a depth.
    static Rect seenBounds(const DisplayObject& object);

private:
    static Matrix seenPlace(const DisplayObject& object);
};

}
