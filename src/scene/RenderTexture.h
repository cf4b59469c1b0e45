#pragma once
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

namespace dunmire {

/// A texture into which display objects are drawn. Without a window it stays empty.
class RenderTexture : public Texture {
public:
    RenderTexture(float width, float height, float pixelsPerUnit = 1);
    /// Draws on top of what is there, in the object's own space moved by the matrix; "erase" takes away.
    void draw(DisplayObject& object, const Matrix& matrix = {}, float alpha = 1);
    void clear(Color color = 0, float alpha = 0);
    /// Draws it as the only thing, and again when the GPU has lost the picture; so it must stay as it is.
    void keep(Ref<DisplayObject> object, const Matrix& matrix = {});
    const Class& type() const override;

private:
    explicit RenderTexture(Ref<Storage> storage);
    Matrix scale() const { return {_source.width / _width, 0, 0, _source.height / _height, 0, 0}; }
};

/// An object with all that is in it, and nothing else, as pixels; empty without a window. The area lies in the
/// given space; without one in the object's own.
Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit = 1,
                  const DisplayObject* space = nullptr);
/// The same where the matrix places the object in the area's space, as for one that is seen at a depth.
Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit, const Matrix& place);

}
