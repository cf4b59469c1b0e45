#pragma once
#include "scene/Texture.h"

#include <memory>
#include <string>

namespace dunmire {

/// A picture as a stored resource. It keeps the compressed file and creates a texture on demand, so that a
/// visible picture isn't in main memory, too.
class Picture : public Object {
public:
    /// Decodes a picture file. Thread-safe.
    static Result<Ref<Picture>> decode(std::string file);
    /// A picture that the program has drawn.
    explicit Picture(Bitmap bitmap);

    /// Creates a new texture with each call; the first one is already decoded. Null if the resource is
    /// unloaded.
    Ref<Texture> texture(bool mipmaps = false);
    /// Call this for every stored resource: if it contains a picture, the upload to the GPU begins while other
    /// files are still loading.
    static void expect(const Value& resource);
    /// Decodes the picture again on another thread, so that the next texture() call doesn't have to.
    void prepare();
    int width() const { return _width; }
    int height() const { return _height; }
    void unload();

private:
    Picture() = default;
    std::shared_ptr<const std::string> _file; ///< shared with the decoding thread
    Bitmap _drawn;
    Ref<Texture> _ready;
    int _width = 0, _height = 0;
};

/// A file that is stored unchanged: a compressed texture.
class ByteArray : public Object {
public:
    explicit ByteArray(std::string bytes) : bytes(std::move(bytes)) {}
    std::string bytes;
};

}
