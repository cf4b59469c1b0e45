#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A rectangle that layouts give a colour for each corner: top left, top right, bottom left, bottom right.
/// Corners without a colour are black. The rectangle is made when this object is first added to the stage.
class ColorQuad : public Sprite {
public:
    ColorQuad();

    int quadWidth() const { return _width; }
    int quadHeight() const { return _height; }
    Color color() const { return _color; }
    const Value& colorArray() const { return _colors; }
    void setQuadWidth(int width) { _width = width; }
    void setQuadHeight(int height) { _height = height; }
    void setColor(Color color) { _color = color; }
    void setColorArray(Value colors) { _colors = std::move(colors); }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    int _width = 1, _height = 1;
    Color _color = 0;
    Value _colors;
};

}
