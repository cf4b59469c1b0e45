#pragma once
#include "scene/Shapes.h"
#include "scene/Texture.h"

namespace dunmire::kit {

/// A texture of which only the middle part is stretched. Base class of the two kinds that layouts can name.
class ScaleTextures : public Object {
public:
    ScaleTextures(Ref<Texture> texture, const Rect& stretching)
        : _texture(std::move(texture)), _stretching(stretching) {}
    Texture* texture() const { return _texture.get(); }
    const Rect& stretching() const { return _stretching; }
    /// An image whose width and height are a size, not a scale.
    Ref<Image> createImage() const;

private:
    Ref<Texture> _texture;
    Rect _stretching;
};

/// A texture with two ends that keep their size and a middle part that is stretched. a and b are the shares of
/// the first end and of the middle part in the whole length.
class Scale3Textures : public ScaleTextures {
public:
    enum class Direction : uint8_t { horizontal, vertical };
    Scale3Textures(Ref<Texture> texture, float a, float b, Direction direction = Direction::horizontal);
    const Class& type() const override;
};

/// A texture with four corners that keep their size. `parts` is the stretched middle in shares from 0 to 1.
class Scale9Textures : public ScaleTextures {
public:
    Scale9Textures(Ref<Texture> texture, const Rect& parts);
    const Class& type() const override;
};

/// Converts a value from a data file to a skin or icon: a display object, a texture or a ScaleTextures. Null
/// for any other value.
Ref<DisplayObject> skinFrom(const Value& value);

}
