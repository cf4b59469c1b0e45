/*
 * Shifts the named parts of a bar as the screen's edges move.
 */
#include "views/scene/contexts/casino/BarEnds.h"

#include "scene/Sprite.h"

namespace dunmire {

float BarEnds::fit(Sprite& bar) {
    // Only the change since the last call is applied: from 0 to 50 gives 50, then from 50 to 30
    // gives -20.
    const float aside = std::max(0.f, -bar.globalToLocal({0, 0}).x),
                more = aside - std::exchange(_aside, aside);
    auto move = [&bar](const std::vector<const char*>& names, float way) {
        for (const char* name : names) {
            if (DisplayObject* part = bar.child(name)) part->setX(part->x() + way);
        }
    };
    if (more != 0) {
        move(_left, -more);
        move(_right, more);
    }
    return more;
}

}
