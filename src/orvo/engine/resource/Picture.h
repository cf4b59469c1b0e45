#pragma once
#include "scene/Texture.h"

#include <memory>
#include <string>

namespace dunmire {

/// A picture, as resources keep it: its file, and until somebody wants to see it, the texture made from that.
/// So a picture that is on the screen is not in memory a second time.
class Picture : public Object {
public:
    /// Works on any thread, and does there what would hold up a frame.
    static Result<Ref<Picture>> decode(std::string file);
    /// One that was drawn by the program.
    explicit Picture(Bitmap bitmap);

    /// A new texture each time, the first at once. Empty when the resource has been unloaded.
    Ref<Texture> texture(bool mipmaps = false);
    /// To be called with a resource that has been stored: if there is a picture in it, that goes to the GPU while
    /// others are still loading.
    static void expect(const Value& resource);
    /// Decodes it again beside the main loop, so that the next texture is there at once, too.
    void prepare();
    int width() const { return _width; }
    int height() const { return _height; }
    void unload();

private:
    Picture() = default;
    std::shared_ptr<const std::string> _file; ///< shared with the thread that decodes it
    Bitmap _drawn;
    Ref<Texture> _ready;
    int _width = 0, _height = 0;
};

/// A file that is kept as it came: a compressed texture.
class ByteArray : public Object {
public:
    explicit ByteArray(std::string bytes) : bytes(std::move(bytes)) {}
    std::string bytes;
};

}
