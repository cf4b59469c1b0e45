/*
 * Textures are views onto one shared storage: a view holds its own source rectangle, placement and
 * size, while the pixels and the disposed state belong to the storage. create() and
 * createCompressed() build a storage with a view of all of it; region() adds views that own
 * nothing. Each view needs pack() after its rectangles are set. create() and write() multiply
 * colours by alpha before storing them. The atlas cuts its regions when they are added and later
 * only looks them up by name.
 */
#include "scene/Texture.h"

#include "base/Class.h"
#include "scene/Backend.h"

#include <pugixml.hpp>

namespace dunmire {

Texture::Texture(Ref<Storage> storage) : _storage(std::move(storage)) {
    _width = float(_storage->width);
    _height = float(_storage->height);
    _placed = _source = {0, 0, _width, _height};
    pack();
}

Texture::~Texture() = default;

// Derives _packed and _share from the rectangles, so it has to run again after they or the size
// change. With a size of 0, _share keeps its previous value instead of dividing by zero. A
// placement of {5, 0, 10, 20} in a picture of 20 by 20 gives the shares {0.25, 0, 0.5, 1}.
void Texture::pack() {
    _packed = packed(_source);
    if (_width > 0 && _height > 0)
        _share = {_placed.x / _width, _placed.y / _height, _placed.width / _width, _placed.height / _height};
}

// Scales the part to source pixels and, for rotated storage, swaps the axes: the upright top edge
// lies at the right of the source. With _placed {0, 0, 20, 10}, _source {100, 50, 10, 20} and
// rotation, the part {0, 0, 5, 10} gives {100, 50, 10, 5}. The part isn't clipped to _placed.
Rect Texture::sourceOf(const Rect& part) const {
    float scaleX = _placed.width > 0 ? (_rotated ? _source.height : _source.width) / _placed.width : 1;
    float scaleY = _placed.height > 0 ? (_rotated ? _source.width : _source.height) / _placed.height : 1;
    Rect within{(part.x - _placed.x) * scaleX, (part.y - _placed.y) * scaleY, part.width * scaleX,
                part.height * scaleY};
    if (_rotated) return {_source.right() - within.bottom(), _source.y + within.x, within.height, within.width};
    return {_source.x + within.x, _source.y + within.y, within.width, within.height};
}

namespace {

void multiplyAlpha(std::vector<uint8_t>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        uint8_t* pixel = &pixels[i];
        if (pixel[3] == 255) continue;
        for (int channel = 0; channel < 3; ++channel) {
            // Adding 127 rounds to the nearest value: 201 at alpha 128 is about 100.9 and becomes
            // 101.
            pixel[channel] = uint8_t((pixel[channel] * pixel[3] + 127) / 255);
        }
    }
}

}

Ref<Texture> Texture::create(Bitmap bitmap, bool mipmaps) {
    auto storage = make<Storage>(bitmap.width, bitmap.height);
    storage->mipmaps = mipmaps;
    storage->pixels = std::move(bitmap.pixels);
    // Guarantees four bytes per pixel: a short buffer is filled up with transparent black, a long
    // one is cut.
    storage->pixels.resize(size_t(bitmap.width) * size_t(bitmap.height) * 4);
    storage->countCopy();
    multiplyAlpha(storage->pixels);
    return Ref<Texture>::adopt(new Texture(storage));
}

void Texture::write(int x, int y, const Bitmap& part) {
    Storage& storage = *_storage;
    // A part that crosses the border is dropped whole, not clipped.
    bool inside = x >= 0 && y >= 0 && x + part.width <= storage.width && y + part.height <= storage.height;
    if (!inside || storage.disposed) return;
    auto pixels = part.pixels;
    multiplyAlpha(pixels);
    Painter::Backend* gpu = Painter::Backend::current();
    // Goes to the GPU at once if the texture exists there or no copy is left in main memory.
    // Otherwise the change waits in storage.pixels for the first upload.
    if (gpu && (storage.texture || storage.pixels.empty()))
        gpu->write(storage, x, y, part.width, part.height, pixels.data());
    for (int row = 0; row < part.height && !storage.pixels.empty(); ++row) {
        // Row by row, because the widths can differ. In a storage 256 wide, row 1 of a part at
        // (10, 2) begins at byte (3 * 256 + 10) * 4 = 3112.
        std::copy_n(&pixels[size_t(row * part.width) * 4], size_t(part.width) * 4,
                    &storage.pixels[(size_t(y + row) * size_t(storage.width) + size_t(x)) * 4]);
    }
}

Result<Ref<Texture>> Texture::createCompressed(std::string_view file) {
    // the header of a KTX file: an identifier and thirteen numbers
    static constexpr unsigned char IDENTIFIER[12] = {0xAB, 'K',  'T',  'X',  ' ',  '1',
                                                     '1',  0xBB, '\r', '\n', 0x1A, '\n'};
    enum {
        order,
        type,
        typeSize,
        format,
        internalFormat,
        baseFormat,
        width,
        height,
        depth,
        elements,
        faces,
        levels,
        keys
    };
    std::array<uint32_t, 13> header;
    if (file.size() < sizeof(IDENTIFIER) + sizeof(header) + 4 ||
        std::memcmp(file.data(), IDENTIFIER, sizeof(IDENTIFIER)) != 0)
        return Error{"not a KTX file"};
    std::memcpy(header.data(), file.data() + sizeof(IDENTIFIER), sizeof(header));
    // The number is stored in the writer's byte order; only if it reads back as expected can the
    // others be used without swapping bytes.
    if (header[order] != 0x04030201) return Error{"the KTX file has an unsupported byte order"};
    const uint32_t internal = header[internalFormat];
    if (header[type] != 0 ||
        (internal != blocks::RGB && internal != blocks::RGB_WITH_HOLES && internal != blocks::RGBA))
        return Error{"the KTX file contains no ETC2 texture"};
    // These limits have to come before the casts to int and the size computation below.
    if (header[width] == 0 || header[height] == 0 || header[width] > uint32_t(Storage::LARGEST) ||
        header[height] > uint32_t(Storage::LARGEST) || header[depth] > 1 || header[elements] > 1 ||
        header[faces] != 1)
        return Error{"the KTX file is not a single 2D texture of a supported size"};

    const size_t bytes = blocks::bytesOf(internal, int(header[width]), int(header[height]));
    size_t start = sizeof(IDENTIFIER) + sizeof(header) + size_t(header[keys]);
    uint32_t stated = 0;
    if (start + sizeof(stated) > file.size()) return Error{"the KTX file is truncated"};
    std::memcpy(&stated, file.data() + start, sizeof(stated));
    start += sizeof(stated);
    // The check above keeps start within the file, so the subtraction can't wrap round. Data after
    // these bytes is ignored.
    if (stated != bytes || bytes > file.size() - start) return Error{"the KTX file is truncated"};

    auto storage = make<Storage>(int(header[width]), int(header[height]));
    storage->packed = internal;
    if (Storage::drawsBlocks)
        storage->compressed = file.substr(start, bytes);
    else
        storage->pixels.resize(size_t(storage->width) * size_t(storage->height) * 4);
    storage->countCopy(); // before decompressing, so that the renderer can make room meanwhile
    if (!Storage::drawsBlocks)
        blocks::unpack(internal, storage->width, storage->height, file.substr(start, bytes),
                       storage->pixels.data());
    return Ref<Texture>::adopt(new Texture(storage));
}

void Texture::setSource(std::function<Result<Ref<Texture>>()> source) {
    // The function is stored in the storage itself, so it holds a plain pointer; a Ref would form
    // a cycle that keeps the storage alive for ever.
    _storage->refill = [storage = _storage.get(), source = std::move(source)] {
        const auto made = source();
        if (!made) return;
        Storage& other = *(*made)->_storage;
        // Existing regions hold pixel positions, so a picture of another size can't take over. The
        // storage then stays as it was, as after a failed load.
        if (other.width != storage->width || other.height != storage->height || other.packed != storage->packed)
            return;
        storage->pixels = std::move(other.pixels);
        storage->compressed = std::move(other.compressed);
        storage->countCopy();
        other.countCopy();
    };
}

Ref<Texture> Texture::white() {
    // Made on the first call. Without ownership, a dispose() by one caller doesn't take the pixel
    // away from the others.
    static const Ref<Texture> white = [] {
        auto texture = create({1, 1, {255, 255, 255, 255}});
        texture->storage().kept = true;
        texture->_owner = false;
        return texture;
    }();
    return white;
}

Ref<Texture> Texture::region(const Region& region) {
    auto part = Ref<Texture>::adopt(new Texture(_storage));
    // limit the region to the visible part of this texture
    Rect shown = region.area.intersected(_placed);
    part->_source = sourceOf(shown);
    part->_rotated = _rotated || region.rotated;
    part->_owner = false;
    // Sizes are upright from here on: an area of 30 by 50 that is stored rotated gives a picture
    // of 50 by 30.
    float width = region.rotated ? region.area.height : region.area.width;
    float height = region.rotated ? region.area.width : region.area.height;
    // Keeps the margin where the area reaches beyond the visible part: if the area starts at x = 0
    // and the visible part at x = 5, the content starts at 5.
    Point offset{shown.x - region.area.x, shown.y - region.area.y};
    part->_placed = {offset.x, offset.y, region.rotated ? shown.height : shown.width,
                     region.rotated ? shown.width : shown.height};
    // A frame {-3, -4, 40, 60} around an unrotated area of 30 by 50 places the part at {3, 4, 30,
    // 50} in a picture of 40 by 60.
    if (!region.frame.empty()) {
        // the frame's position is relative to the stored part's corner
        part->_placed.x -= region.frame.x;
        part->_placed.y -= region.frame.y;
        width = region.frame.width;
        height = region.frame.height;
    }
    part->_width = width;
    part->_height = height;
    part->pack();
    return part;
}

void Texture::dispose() {
    if (_owner) _storage->free();
}

bool Texture::disposed() const { return _storage->disposed; }

const Class& Texture::type() const {
    static const Class type = Class("scene.textures.Texture", nullptr)
                                  .readable<&Texture::width>("width")
                                  .readable<&Texture::height>("height");
    return type;
}

// --- atlas

Result<Ref<TextureAtlas>> TextureAtlas::create(Ref<Texture> texture, std::string_view xml) {
    pugi::xml_document document;
    if (auto parsed = document.load_buffer(xml.data(), xml.size()); !parsed)
        return Error{std::string("atlas: ") + parsed.description()};
    auto root = document.child("TextureAtlas");
    if (!root) return Error{"atlas: no TextureAtlas element"};

    auto atlas = make<TextureAtlas>(texture);
    for (auto entry : root.children("SubTexture")) {
        // A missing attribute counts as 0, so an entry without frame attributes gets an empty
        // frame and is taken as untrimmed.
        auto number = [&](const char* name) { return entry.attribute(name).as_float(0); };
        std::string name = entry.attribute("name").as_string();
        Texture::Region region{.area = {number("x"), number("y"), number("width"), number("height")},
                               .rotated = entry.attribute("rotated").as_bool()};
        // the document states the frame's corner as a negative distance from the stored part
        region.frame = {number("frameX"), number("frameY"), number("frameWidth"), number("frameHeight")};
        const Rect& area = region.area;
        bool inside = area.x >= 0 && area.y >= 0 && area.width >= 0 && area.height >= 0 &&
                      area.right() <= texture->width() && area.bottom() <= texture->height();
        constexpr float largest = 1 << 20;
        bool framed = std::fabs(region.frame.x) < largest && std::fabs(region.frame.y) < largest &&
                      region.frame.width < largest && region.frame.height < largest;
        if (!inside || !framed) return Error{"atlas: the region \"" + name + "\" lies outside the picture"};
        atlas->add(name, region);
    }
    return atlas;
}

void TextureAtlas::add(const std::string& name, const Texture::Region& region) {
    _regions[name] = _texture->region(region);
}

Ref<Texture> TextureAtlas::get(std::string_view name) const {
    auto known = _regions.find(name);
    return known == _regions.end() ? Ref<Texture>() : known->second;
}

std::vector<std::string> TextureAtlas::names(std::string_view prefix) const {
    std::vector<std::string> found;
    // The map is sorted, so names with this prefix lie side by side and the loop can stop at the
    // first that differs. Letter case counts here, unlike in the sorting below.
    for (auto known = _regions.lower_bound(prefix); known != _regions.end() && known->first.starts_with(prefix);
         ++known) {
        found.push_back(known->first);
    }
    auto lower = [](unsigned char c) { return c >= 'A' && c <= 'Z' ? c + 32 : int(c); };
    // Digits are compared as characters, so "walk10" comes before "walk2"; numbers need leading
    // zeros to keep their order.
    std::sort(found.begin(), found.end(), [&](const std::string& a, const std::string& b) {
        return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(),
                                            [&](char x, char y) { return lower(x) < lower(y); });
    });
    return found;
}

std::vector<Ref<Texture>> TextureAtlas::textures(std::string_view prefix) const {
    std::vector<Ref<Texture>> found;
    for (const std::string& name : names(prefix)) found.push_back(get(name));
    return found;
}

const Class& TextureAtlas::type() const {
    static const Class type("scene.textures.TextureAtlas", nullptr);
    return type;
}

}
