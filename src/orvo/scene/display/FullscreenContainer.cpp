#include "orvo/scene/display/FullscreenContainer.h"

#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

void FullscreenContainer::fit() {
    // the middle of the content is meant to lie in the middle of the stage
    Rect content = ownBounds();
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
