#include "orvo/scene/display/FullscreenQuad.h"

#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Stage.h"

namespace dunmire {

FullscreenQuad::FullscreenQuad(Color color) : Quad(1, 1, color) {
    on(SceneEvent::ADDED_TO_STAGE, this, &FullscreenQuad::onAdded);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &FullscreenQuad::onRemoved);
}

void FullscreenQuad::onAdded() {
    _watched = stage();
    stage()->on(SceneEvent::RESIZE, this, &FullscreenQuad::fit);
    fit();
}

void FullscreenQuad::onRemoved() {
    if (_watched) _watched->off(SceneEvent::RESIZE, this, &FullscreenQuad::fit);
}

void FullscreenQuad::fit() {
    Stage* shown = stage();
    if (!shown || !parent()) return;
    float scale = ORVO::started() ? ORVO::uiManager().fullScale() : 1;
    setPosition(parent()->globalToLocal({0, 0}));
    setWidth(shown->stageWidth() * scale);
    setHeight(shown->stageHeight() * scale);
}

const Class& FullscreenQuad::staticType() {
    static const Class type("orvo.scene.display.FullscreenQuad", &Quad::staticType());
    return type;
}

}
