/*
 * Collects a size and colours through its setters, which layouts reach by the property names in
 * staticType(), and builds the quad from them on first being added to the stage.
 */
#include "views/scene/display/ColorQuad.h"

#include "base/Loose.h"
#include "scene/Shapes.h"

namespace dunmire {

ColorQuad::ColorQuad() { on(SceneEvent::ADDED_TO_STAGE, this, &ColorQuad::onAdded); }

void ColorQuad::onAdded() {
    // Without this, each return to the stage would add another quad. Values set after this point
    // are stored but no longer change the picture.
    off(SceneEvent::ADDED_TO_STAGE, this, &ColorQuad::onAdded);
    auto& quad = add<Quad>(float(_width), float(_height), _color);
    for (int corner = 0; corner < 4; ++corner) quad.setVertexColor(corner, toUint32(_colors[corner]));
}

const Class& ColorQuad::staticType() {
    static const Class type = Class("views.scene.display.ColorQuad", &Sprite::staticType())
                                  .property<&ColorQuad::quadWidth, &ColorQuad::setQuadWidth>("_width")
                                  .property<&ColorQuad::quadHeight, &ColorQuad::setQuadHeight>("_height")
                                  .property<&ColorQuad::color, &ColorQuad::setColor>("_color")
                                  .property<&ColorQuad::colorArray, &ColorQuad::setColorArray>("_colorArray");
    return type;
}

}
