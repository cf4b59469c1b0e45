#include "orvo/scene/display/FullscreenContainer.h"

#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Stage.h"

namespace dunmire {

FullscreenContainer::FullscreenContainer() {
    on(SceneEvent::ADDED_TO_STAGE, this, &FullscreenContainer::onAdded);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &FullscreenContainer::onRemoved);
}

void FullscreenContainer::onAdded() {
    _watched = stage();
    stage()->on(SceneEvent::RESIZE, this, &FullscreenContainer::fit);
    fit();
}

void FullscreenContainer::onRemoved() {
    if (_watched) _watched->off(SceneEvent::RESIZE, this, &FullscreenContainer::fit);
}

void FullscreenContainer::fit() {
    if (!stage() || !parent()) return;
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
