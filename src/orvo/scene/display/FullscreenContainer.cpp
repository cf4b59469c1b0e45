/*
 * Puts the middle of its content, taken as pivot, at the stage point with the same coordinates,
 * and scales it by the UI manager's full scale, or by 1 before ORVO has started.
 */
#include "orvo/scene/display/FullscreenContainer.h"

#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

void FullscreenContainer::fit() {
    // the content's centre belongs at the stage's centre
    Rect content = ownBounds();
    // Content of 800 by 600 gives (400, 300).
    Point center{content.width / 2, content.height / 2};
    setPivot(center.x, center.y);
    setPosition(parent()->globalToLocal(center));
    setScale(ORVO::started() ? ORVO::uiManager().fullScale() : 1);
}

const Class& FullscreenContainer::staticType() {
    static const Class type("orvo.scene.display.FullscreenContainer", &Sprite::staticType());
    return type;
}

}
