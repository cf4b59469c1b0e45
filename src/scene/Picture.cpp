// Reading and writing picture files.
#include "scene/Storage.h"

#include <SDL_image.h>

#include <mutex>

namespace dunmire {

namespace {

struct Size {
    uint32_t width = 0, height = 0;
};

/// Reads the size from a picture's header, so that a maliciously large one is refused before memory is
/// allocated.
Size promisedSize(std::span<const std::byte> file, std::string_view& kind) {
    // Bytes past the end read as zero, so a header that is cut off yields a size of 0, which
    // decodePicture() refuses, and never an access outside the file.
    auto byte = [&](size_t at) { return at < file.size() ? uint32_t(file[at]) : 0; };
    auto big = [&](size_t at, size_t bytes) {
        uint32_t number = 0;
        for (size_t i = 0; i < bytes; ++i) number = number << 8 | byte(at + i);
        return number;
    };
    if (big(0, 4) == 0x89504E47) {
        kind = "PNG";
        return {big(16, 4), big(20, 4)};
    }
    if (big(0, 2) == 0x424D) {
        kind = "BMP";
        auto little = [&](size_t at) {
            return byte(at) | byte(at + 1) << 8 | byte(at + 2) << 16 | byte(at + 3) << 24;
        };
        // A BMP stores its rows from the top when the height is negative. The subtraction in
        // unsigned arithmetic gives the magnitude even for the lowest int32_t, whose negation
        // would overflow: 0xFFFFFFF6 is -10 and becomes 10.
        auto height = int32_t(little(22));
        return {little(18), height < 0 ? 0u - uint32_t(height) : uint32_t(height)};
    }
    if (big(0, 3) != 0xFFD8FF) return {};
    kind = "JPG";
    // Walks from segment to segment. The length after a marker counts its own two bytes but not
    // the marker, hence the extra 2: a segment at 2 with length 16 is followed by one at 20. Even
    // a length of 0 moves forward, so the loop ends.
    for (size_t at = 2; at + 9 < file.size();) {
        if (byte(at) != 0xFF) return {};
        uint32_t marker = byte(at + 1);
        // A marker may be preceded by any number of 0xFF fill bytes; skips one at a time.
        if (marker == 0xFF) {
            ++at;
            continue;
        }
        // The three excluded markers lie in the same range but don't start a frame, so their
        // segments hold no picture size.
        bool frame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        // Marker, length and one byte of precision come first, then the height at 5 and the width
        // at 7.
        if (frame) return {big(at + 7, 2), big(at + 5, 2)};
        at += 2 + big(at + 2, 2);
    }
    // `kind` is already set here, so the caller reports a JPG of 0 by 0 pixels and not an unknown
    // format.
    return {};
}

/// A truncated JPEG has no end marker; decoded, it would be partly grey.
bool hasEnd(std::span<const std::byte> file) {
    // Searches backwards, because other bytes may follow the end marker, and it is normally found
    // near the end.
    for (size_t at = file.size(); at >= 2; --at) {
        if (file[at - 2] == std::byte(0xFF) && file[at - 1] == std::byte(0xD9)) return true;
    }
    return false;
}

void prepareDecoders() {
    // Pictures may be decoded on several threads; the flag lets one of them initialize while the
    // others wait.
    static std::once_flag once;
    std::call_once(once, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG); });
}

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

/// A stream that collects the bytes of an encoder.
struct Written {
    std::string bytes;
    size_t at = 0;

    // The stream keeps a pointer to this object, which must therefore stay in place until the
    // stream is closed. Closing frees only the stream; the bytes remain.
    SDL_RWops* open() {
        SDL_RWops* stream = SDL_AllocRW();
        stream->type = SDL_RWOPS_UNKNOWN;
        stream->hidden.unknown.data1 = this;
        auto self = [](SDL_RWops* ops) { return static_cast<Written*>(ops->hidden.unknown.data1); };
        // Static, so that the callbacks can use it without a capture; only lambdas without
        // captures convert to SDL's function pointers.
        static auto of = self;
        stream->size = [](SDL_RWops* ops) { return Sint64(of(ops)->bytes.size()); };
        stream->seek = [](SDL_RWops* ops, Sint64 offset, int from) {
            Written& written = *of(ops);
            Sint64 base = from == RW_SEEK_SET   ? 0
                          : from == RW_SEEK_CUR ? Sint64(written.at)
                                                : Sint64(written.bytes.size());
            written.at = size_t(std::max<Sint64>(0, base + offset));
            return Sint64(written.at);
        };
        stream->read = [](SDL_RWops*, void*, size_t, size_t) { return size_t(0); };
        stream->write = [](SDL_RWops* ops, const void* data, size_t size, size_t count) {
            Written& written = *of(ops);
            // An encoder may seek back to complete a header, so writing overwrites and only grows
            // the string when needed: with 10 bytes and `at` 4, writing 3 leaves 10 bytes and
            // moves `at` to 7. A gap after a seek past the end is filled with zeros.
            if (written.bytes.size() < written.at + size * count)
                written.bytes.resize(written.at + size * count);
            std::memcpy(written.bytes.data() + written.at, data, size * count);
            written.at += size * count;
            return count;
        };
        stream->close = [](SDL_RWops* ops) {
            SDL_FreeRW(ops);
            return 0;
        };
        return stream;
    }
};

/// SDL keeps the error text in thread-local memory, which our own threads must free themselves.
std::string errorText() {
    // Must be copied before the cleanup, which frees the memory that SDL returned.
    std::string text = SDL_GetError();
    SDL_TLSCleanup();
    return text;
}

// `write` gets the surface and an open stream, must close the stream and returns 0 on success. The
// surface borrows the bitmap's pixels without a copy, so the size check keeps SDL from reading
// past them: 2 by 3 pixels need exactly 24 bytes.
template <typename Write>
Result<std::string> encode(const Bitmap& bitmap, Write write) {
    if (bitmap.width <= 0 || bitmap.height <= 0 ||
        bitmap.pixels.size() != size_t(bitmap.width) * size_t(bitmap.height) * 4)
        return Error{"an empty picture cannot be written"};
    Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(bitmap.pixels.data()), bitmap.width,
                                                       bitmap.height, 32, bitmap.width * 4,
                                                       SDL_PIXELFORMAT_RGBA32),
                    SDL_FreeSurface);
    Written written;
    if (!surface || write(surface.get(), written.open()) != 0) return Error{"picture: " + errorText()};
    return std::move(written.bytes);
}

}

Result<Bitmap> decodePicture(std::span<const std::byte> file) {
    std::string_view kind;
    Size size = promisedSize(file, kind);
    if (kind.empty()) return Error{"the file is not a PNG, JPEG or BMP picture"};
    // Compared as unsigned numbers, so that a width of 0xFFFFFFFF counts as huge and not as -1.
    if (size.width == 0 || size.height == 0 || size.width > uint32_t(Texture::Storage::LARGEST) ||
        size.height > uint32_t(Texture::Storage::LARGEST))
        return Error{
            fmt::format("a {} picture of {} by {} pixels cannot be shown", kind, size.width, size.height)};
    if (kind == "JPG" && !hasEnd(file)) return Error{"the JPG picture is truncated"};

    prepareDecoders();
    SDL_RWops* stream = SDL_RWFromConstMem(file.data(), int(file.size()));
    // The 1 makes SDL_image close the stream, also on failure. `kind` points to a string literal
    // and so ends with the zero that a C string needs.
    Surface loaded(IMG_LoadTyped_RW(stream, 1, kind.data()), SDL_FreeSurface);
    if (!loaded) return Error{fmt::format("the {} picture is damaged: {}", kind, errorText())};
    // converts the pixels directly into the bitmap
    Bitmap bitmap{loaded->w, loaded->h, std::vector<uint8_t>(size_t(loaded->w) * size_t(loaded->h) * 4)};
    Surface rgba(SDL_CreateRGBSurfaceWithFormatFrom(bitmap.pixels.data(), bitmap.width, bitmap.height, 32,
                                                    bitmap.width * 4, SDL_PIXELFORMAT_RGBA32),
                 SDL_FreeSurface);
    // Without this, a picture with alpha would be blended onto the empty bitmap, which darkens its
    // colours: white at half opacity would turn grey. Now all four channels are copied as they
    // are.
    SDL_SetSurfaceBlendMode(loaded.get(), SDL_BLENDMODE_NONE);
    if (!rgba || SDL_BlitSurface(loaded.get(), nullptr, rgba.get(), nullptr) != 0)
        return Error{"picture: " + errorText()};
    return bitmap;
}

Result<std::string> encodeJpeg(const Bitmap& bitmap, int quality) {
    return encode(bitmap, [&](SDL_Surface* surface, SDL_RWops* stream) {
        // Values outside the range are moved to its nearest end, so 0 becomes 1.
        return IMG_SaveJPG_RW(surface, stream, 1, std::clamp(quality, 1, 100));
    });
}

Result<std::string> encodePng(const Bitmap& bitmap) {
    return encode(bitmap,
                  [](SDL_Surface* surface, SDL_RWops* stream) { return IMG_SavePNG_RW(surface, stream, 1); });
}

}
