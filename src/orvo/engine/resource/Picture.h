#pragma once
#include "scene/Texture.h"

#include <functional>
#include <memory>
#include <string>

namespace dunmire {

/// A picture as a stored resource. It keeps the compressed file and creates a texture on demand, so that a
/// visible picture isn't in main memory, too.
class Picture : public Object {
public:
    using File = std::shared_ptr<const std::string>;
    /// Decodes a PNG, JPEG or BMP file, or ETC2 in a KTX container. Thread-safe.
    static Result<Ref<Picture>> decode(std::string file);
    /// Decodes a picture without keeping its file. `again` must return the file if the picture has to be
    /// decoded again; it is called on any thread.
    static Result<Ref<Picture>> decode(const std::string& file, std::function<File()> again);
    /// A picture that the program has drawn.
    explicit Picture(Bitmap bitmap);

    /// Creates a new texture with each call; the first one is already decoded. Null if the resource is
    /// unloaded.
    Ref<Texture> texture(bool mipmaps = false);
    /// The picture that a resource is or contains; null if there is none.
    static Picture* of(const Value& resource);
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
    std::function<File()> _file; ///< returns the compressed file; called on any thread
    Bitmap _drawn;
    Ref<Texture> _ready;
    int _width = 0, _height = 0;
};

/// A file that is stored unchanged.
class ByteArray : public Object {
public:
    explicit ByteArray(std::string bytes) : bytes(std::move(bytes)) {}
    std::string bytes;
};

}
