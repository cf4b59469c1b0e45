/*
 * Draws display objects into textures or bitmaps through the current painter. Without a painter,
 * drawing and clearing do nothing and drawBitmap() returns an empty bitmap. A texture keeps its
 * size in units apart from its whole pixels, and scale() converts between them on every draw.
 */
#include "scene/RenderTexture.h"

#include "scene/Painter.h"
#include "scene/Storage.h"

namespace dunmire {

namespace {

Ref<Texture::Storage> emptyStorage(float width, float height, float pixelsPerUnit) {
    auto pixels = [&](float units) {
        // The small deduction absorbs rounding errors, so 100.0004 pixels become 100 and not 101.
        // At least one pixel remains, even for an empty size.
        return std::clamp(int(std::ceil(units * pixelsPerUnit - 0.001f)), 1, Texture::Storage::LARGEST);
    };
    auto storage = make<Texture::Storage>(pixels(width), pixels(height));
    storage->blank = true;
    return storage;
}

}

RenderTexture::RenderTexture(float width, float height, float pixelsPerUnit)
    : Texture(emptyStorage(width, height, pixelsPerUnit)) {
    // Keeps the exact size, although the storage has whole pixels: a width of 10.5 at one pixel
    // per unit gets 11 pixels.
    _width = _placed.width = width;
    _height = _placed.height = height;
}

RenderTexture::RenderTexture(Ref<Storage> storage) : Texture(std::move(storage)) {}

void RenderTexture::draw(DisplayObject& object, const Matrix& matrix, float alpha) {
    Painter* painter = Painter::current();
    if (!painter || width() <= 0 || height() <= 0) return;
    painter->onto(*this, scale() * matrix, [&] { painter->alone(object, alpha); });
}

// The refill function owns the object but holds the storage by plain pointer; a Ref would let the
// storage own itself and never be freed.
void RenderTexture::keep(Ref<DisplayObject> object, const Matrix& matrix) {
    draw(*object, matrix);
    // captures the storage, because regions of this texture may outlive it
    _storage->refill = [storage = _storage.get(), object = std::move(object), matrix = scale() * matrix] {
        // This temporary texture covers the whole storage, and the captured matrix already
        // includes the scale to its pixels.
        auto whole = Ref<RenderTexture>::adopt(new RenderTexture(Ref<Storage>(storage)));
        whole->draw(*object, matrix);
    };
}

void RenderTexture::clear(Color color, float alpha) {
    if (Painter* painter = Painter::current()) painter->clear(*this, color, alpha);
}

const Class& RenderTexture::type() const {
    static const Class type("scene.textures.RenderTexture", &Texture::type());
    return type;
}

Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit, const DisplayObject* space) {
    return drawBitmap(object, area, pixelsPerUnit, space ? object.matrixTo(space) : Matrix{});
}

Bitmap drawBitmap(DisplayObject& object, const Rect& area, float pixelsPerUnit, const Matrix& place) {
    Painter* painter = Painter::current();
    int width = int(std::lround(area.width * pixelsPerUnit)),
        height = int(std::lround(area.height * pixelsPerUnit));
    constexpr int largest = Texture::Storage::LARGEST;
    if (!painter || width <= 0 || height <= 0 || width > largest || height > largest) return {};
    auto canvas = painter->canvas(width, height);
    // Moves the area's corner to pixel 0: with x = 10 and 2 pixels per unit, 10 * 2 - 20 = 0.
    // `place` is applied before this.
    Matrix matrix{pixelsPerUnit, 0, 0, pixelsPerUnit, -area.x * pixelsPerUnit, -area.y * pixelsPerUnit};
    painter->onto(*canvas, matrix * place, [&] { painter->alone(object); });
    return painter->read(canvas.get(), width, height);
}

}
