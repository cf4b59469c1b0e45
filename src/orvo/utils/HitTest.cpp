#include "orvo/utils/HitTest.h"

#include "scene/Painter.h"
#include "scene/RenderTexture.h"
#include "scene/Stage.h"

namespace dunmire {

Rect HitTest::seenBounds(const DisplayObject& object) { return seenPlace(object).apply(object.ownBounds()); }

/// The matrix from the object's space to its visible place on the stage. Exact unless the object is tilted in
/// space.
Matrix HitTest::seenPlace(const DisplayObject& object) {
    constexpr float FAR = 100; // a long distance between the measured points keeps the rounding error small
    const Point origin = object.localToGlobal({0, 0});
    const Point right = (object.localToGlobal({FAR, 0}) - origin) * (1 / FAR);
    const Point down = (object.localToGlobal({0, FAR}) - origin) * (1 / FAR);
    return {right.x, right.y, down.x, down.y, origin.x, origin.y};
}

bool HitTest::complexHitTestObject(DisplayObject* first, DisplayObject* second, const HitAreas& areas) {
    if (!first || !second || !first->stage() || !second->stage()) return false;
    const Rect bounds[] = {seenBounds(*first), seenBounds(*second)};
    const Rect common = areas.first.value_or(bounds[0]).intersected(areas.second.value_or(bounds[1]));
    if (common.width < 1 || common.height < 1) return false;

    // only compare the area that both objects cover
    const Rect shared = bounds[0].intersected(bounds[1]);
    if (shared.empty()) return false;
    // without a window there are no pixels to compare, so the areas decide
    if (!Painter::current()) return true;
    const Bitmap a = drawBitmap(*first, shared, areas.scale, seenPlace(*first));
    const Bitmap b = drawBitmap(*second, shared, areas.scale, seenPlace(*second));
    for (int y = 0; y < std::min(a.height, b.height); ++y) {
        for (int x = 0; x < std::min(a.width, b.width); ++x) {
            if (a.alpha(x, y) && b.alpha(x, y)) return true;
        }
    }
    return false;
}

}
