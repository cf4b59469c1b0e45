#pragma once
#include "scene/Geometry.h"

#include <optional>

namespace dunmire {

class DisplayObject;

struct HitAreas {
    std::optional<Rect> first = {}, second = {}; ///< areas on the stage; if missing, the objects' bounds
    float scale = 1;                             ///< resolution of the comparison in pixels per stage unit
};

struct HitTest {
    /// True if two objects on the stage have a visible pixel at the same place. The pixels are only compared if
    /// the areas overlap, but then the whole objects are. Without a window only the areas are compared.
    static bool complexHitTestObject(DisplayObject* first, DisplayObject* second, const HitAreas& areas = {});
    /// The bounds of an object as seen on the stage, also if it is moved in depth.
    static Rect seenBounds(const DisplayObject& object);

private:
    static Matrix seenPlace(const DisplayObject& object);
};

}
