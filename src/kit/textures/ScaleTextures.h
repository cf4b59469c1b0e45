#pragma once
#include "scene/Shapes.h"
#include "scene/Texture.h"

namespace dunmire::kit {

/// A texture of which only the middle grows; the base of both kinds that layouts name.
class ScaleTextures : public Object {
public:
    ScaleTextures(Ref<Texture> texture, const Rect& stretching)
        : _texture(std::move(texture)), _stretching(stretching) {}
    Texture* texture() const { return _texture.get(); }
    const Rect& stretching() const { return _stretching; }
    /// A picture whose width and height are a size, not a scale.
    Ref<Image> createImage() const;

private:
    Ref<Texture> _texture;
    Rect _stretching;
};

/// Two ends that keep their shape and a middle between them; a and b are the first end's and the middle's part
/// of the whole.
class Scale3Textures : public ScaleTextures {
public:
    enum class Direction : uint8_t { horizontal, vertical };
    Scale3Textures(Ref<Texture> texture, float a, float b, Direction direction = Direction::horizontal);
    const Class& type() const override;
};

/// Four corners that keep their shape; the parts are those of the middle, 0 to 1.
class Scale9Textures : public ScaleTextures {
public:
    Scale9Textures(Ref<Texture> texture, const Rect& parts);
    const Class& type() const override;
};

/// What data gives as a skin or an icon: a display object, a texture, or one that grows. Null for all else.
Ref<DisplayObject> skinFrom(const Value& value);

}
