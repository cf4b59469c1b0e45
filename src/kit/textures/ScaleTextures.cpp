/*
 * Turns shares of a texture into the rectangle that images use as their grid, and converts values
 * into skins. The constructors compute the rectangle once, and createImage() applies it to each
 * new image.
 */
#include "kit/textures/ScaleTextures.h"

namespace dunmire::kit {

namespace {

// a is the start and b the length. For a texture of 40 by 20, 0.25 and 0.5 across give x 10 and
// width 20 over the full height.
Rect ends(Texture* texture, float a, float b, bool across) {
    if (!texture) return {};
    float width = texture->width(), height = texture->height();
    return across ? Rect{width * a, 0, width * b, height} : Rect{0, height * a, width, height * b};
}

Rect middle(Texture* texture, const Rect& parts) {
    if (!texture) return {};
    float width = texture->width(), height = texture->height();
    return {width * parts.x, height * parts.y, width * parts.width, height * parts.height};
}

}

Ref<Image> ScaleTextures::createImage() const {
    auto image = make<Image>(_texture);
    image->setGrid(_stretching);
    return image;
}

// The texture isn't moved into the base, because the other argument still reads it and the order
// of evaluation isn't fixed.
Scale3Textures::Scale3Textures(Ref<Texture> texture, float a, float b, Direction direction)
    : ScaleTextures(texture, ends(texture.get(), a, b, direction == Direction::horizontal)) {}

Scale9Textures::Scale9Textures(Ref<Texture> texture, const Rect& parts)
    : ScaleTextures(texture, middle(texture.get(), parts)) {}

const Class& Scale3Textures::type() const {
    static const Class type("kit.textures.Scale3Textures", nullptr);
    return type;
}

const Class& Scale9Textures::type() const {
    static const Class type("kit.textures.Scale9Textures", nullptr);
    return type;
}

// A display object is returned as it is, while textures give a new image with each call. Any other
// value gives null.
Ref<DisplayObject> skinFrom(const Value& value) {
    if (auto* object = value.handle<DisplayObject>()) return object;
    if (auto* texture = value.handle<Texture>()) return make<Image>(texture);
    if (auto* textures = value.handle<ScaleTextures>()) return textures->createImage();
    return {};
}

}
