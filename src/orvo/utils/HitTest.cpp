#include "orvo/utils/HitTest.h"

#include "scene/RenderTexture.h"
#include "scene/Stage.h"

namespace dunmire {

bool HitTest::complexHitTestObject(DisplayObject* first, DisplayObject* second, const HitAreas& areas) {
    if (!first || !second || !first->stage() || !second->stage()) return false;
    Rect bounds[] = {first->bounds(first->stage()), second->bounds(second->stage())};
    Rect common = areas.first.value_or(bounds[0]).intersected(areas.second.value_or(bounds[1]));
    if (common.width < 1 || common.height < 1) return false;

    // only where both lie can both have a pixel
    Rect shared = bounds[0].intersected(bounds[1]);
    if (shared.empty()) return false;
    Bitmap a = drawBitmap(*first, shared, areas.scale, first->stage());
    Bitmap b = drawBitmap(*second, shared, areas.scale, second->stage());
    for (int y = 0; y < std::min(a.height, b.height); ++y) {
        for (int x = 0; x < std::min(a.width, b.width); ++x) {
            if (a.alpha(x, y) && b.alpha(x, y)) return true;
        }
    }
    return false;
}

}
