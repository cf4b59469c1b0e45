#pragma once
#include "scene/Texture.h"

namespace dunmire {

/// A decoded picture, as resources keep it. Textures are made from it when somebody wants to see it.
class Picture : public Object {
public:
    explicit Picture(Bitmap bitmap) : bitmap(std::move(bitmap)) {}
    Bitmap bitmap; ///< empty once its resource has been unloaded
};

/// A file that is kept as it came: a compressed texture.
class ByteArray : public Object {
public:
    explicit ByteArray(std::string bytes) : bytes(std::move(bytes)) {}
    std::string bytes;
};

}
