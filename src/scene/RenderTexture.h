#pragma once
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

namespace dunmire {

/// A texture that display objects can be drawn on. Without a window it stays empty.
class RenderTexture : public Texture {
public:
    RenderTexture(float width, float height, float pixelsPerUnit = 1);
    /// Draws an object over the present content, in its own space transformed by the matrix. Blend mode "erase"
    /// removes pixels.
    void draw(DisplayObject& object, const Matrix& matrix = {}, float alpha = 1);
    void clear(Color color = 0, float alpha = 0);
    /// Draws the object, and draws it again when the GPU has lost its textures; so the object must not change.
    void keep(Ref<DisplayObject> object, const Matrix& matrix = {});
    const Class& type() const override;

private:
    explicit RenderTexture(Ref<Storage> storage);
    Matrix scale() const { return {_source.width / _width, 0, 0, _source.height / _height, 0, 0}; }
};

/// Draws an object and its children, without what lies behind them, to a bitmap; empty without a window. The
/// area is in the given space, or in the object's own.
Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit = 1,
                  const DisplayObject* space = nullptr);
/// Draws the object transformed by `place`, for example one that is seen at a distance.
Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit, const Matrix& place);

}
