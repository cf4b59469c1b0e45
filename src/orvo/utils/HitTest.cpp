#include "orvo/utils/HitTest.h"

#include "scene/Painter.h"
#include "scene/RenderTexture.h"
#include "scene/Stage.h"

namespace dunmire {

Rect HitTest::seenBounds(const DisplayObject& object) { return seenPlace(object).apply(object.ownBounds()); }

/// From the object's own space to the stage, as it is seen there. Exact for objects that face the player.
Matrix HitTest::seenPlace(const DisplayObject& object) {
    constexpr float FAR = 100; // a longer way loses fewer digits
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

    // only where both lie can both have a pixel
    const Rect shared = bounds[0].intersected(bounds[1]);
    if (shared.empty()) return false;
    if (!Painter::current()) return true; // without a window there are no pixels, and the areas decide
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
