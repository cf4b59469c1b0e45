/*
 * Stretches a quad from the stage's top left corner over its size times the UI manager's full
 * scale, or times 1 before ORVO has started.
 */
#include "orvo/scene/display/FullscreenQuad.h"

#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

// The size of 1 by 1 lasts until fit() replaces it on the stage.
FullscreenQuad::FullscreenQuad(Color color) : Fullscreen(1.0f, 1.0f, color) {}

void FullscreenQuad::fit() {
    float scale = ORVO::started() ? ORVO::uiManager().fullScale() : 1;
    setPosition(parent()->globalToLocal({0, 0}));
    setWidth(stage()->stageWidth() * scale);
    setHeight(stage()->stageHeight() * scale);
}

const Class& FullscreenQuad::staticType() {
    static const Class type("orvo.scene.display.FullscreenQuad", &Quad::staticType());
    return type;
}

}
