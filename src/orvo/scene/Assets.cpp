/*
 * Turns loaded resources into textures, atlases and bitmap fonts on demand and remembers them by
 * name. texture() splits a name at "::" and asks atlas() for the region, or else makes a texture
 * of the resource's whole picture; names() and textures() build their searches on these two.
 * Finished textures and parsed descriptions live in separate maps, so disposing an atlas or a font
 * has to clean up both. The static functions at the end hold no state and forward to the cache of
 * the current runtime.
 */
#include "orvo/scene/Assets.h"

#include "base/Json.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/scene/TextureCache.h"

#include <stdexcept>

namespace dunmire {

namespace {

constexpr std::string_view SEPARATOR = "::";

struct RegionName {
    std::string atlas, region;
};
/// None if the name has no "::", so that it names a whole resource.
std::optional<RegionName> split(const std::string& name) {
    const size_t at = name.find(SEPARATOR);
    if (at == name.npos) return {};
    const size_t start = at + SEPARATOR.size();
    // A second "::" ends the region: "a::b::c" gives "a" and "b". Without one, find() returns npos
    // and the length reaches past the end, so substr() takes the rest of the name.
    return RegionName{name.substr(0, at), name.substr(start, name.find(SEPARATOR, start) - start)};
}

}

Ref<Texture> TextureCache::create(const Value& resource) const {
    auto* picture = Picture::of(resource);
    return picture ? picture->texture(mipmaps) : Ref<Texture>();
}

Ref<Texture> TextureCache::texture(const std::string& name) {
    if (auto known = _textures.find(name); known != _textures.end()) return known->second;
    Ref<Texture> made;
    if (auto part = split(name)) {
        if (auto source = atlas(part->atlas)) made = source->get(part->region);
    } else {
        made = create(ORVO::resourceManager().getData(name));
    }
    // a missing texture isn't remembered, because it may still be loading
    if (made) _textures[name] = made;
    return made;
}

void TextureCache::reportMissing(const std::string& what) {
    if (_missing.insert(what).second) logError("missing " + what);
}

// The root element of the XML decides whether a resource is an atlas. Nothing is stored while the
// picture or the XML is lacking, so a later call tries again after loading.
Ref<TextureAtlas> TextureCache::atlas(const std::string& name) {
    if (auto known = _sources.find(name); known != _sources.end()) return known->second.atlas;
    const Value& resource = ORVO::resourceManager().getData(name);
    auto* xml = resource["xml"].handle<Xml>();
    Ref<Texture> texture = xml && xml->name() == "TextureAtlas" ? create(resource) : Ref<Texture>();
    if (!texture) return {};
    auto atlas = TextureAtlas::create(texture, xml->source());
    if (!atlas) logError(name + ": " + atlas.error());
    // a faulty atlas is remembered as null, so that it isn't parsed with every request
    return _sources[name].atlas = atlas ? *atlas : Ref<TextureAtlas>();
}

Ref<BitmapFont> TextureCache::font(const std::string& name) {
    if (auto known = _sources.find(name); known != _sources.end()) return known->second.font;
    const Value& resource = ORVO::resourceManager().getData(name);
    // A font's description can be in either field; "xml" wins if both exist.
    auto* xml = resource[resource.has("xml") ? "xml" : "fnt"].handle<Xml>();
    Ref<Texture> texture = xml && xml->name() == "font" ? create(resource) : Ref<Texture>();
    if (!texture) return {};
    auto font = BitmapFont::create(texture, xml->source());
    if (!font) logError(name + ": " + font.error());
    return _sources[name].font = font ? *font : Ref<BitmapFont>();
}

std::vector<std::string> TextureCache::names(const std::string& prefix) {
    std::vector<std::string> found;
    if (auto part = split(prefix)) {
        if (auto source = atlas(part->atlas)) {
            for (const std::string& region : source->names(part->region))
                found.push_back(part->atlas + std::string(SEPARATOR) + region);
        }
        return found;
    }
    for (const std::string& name : ORVO::resourceManager().getDataNames(prefix)) {
        // atlas() is asked first, so that this search makes no separate texture of an atlas's
        // whole picture.
        if (atlas(name) || texture(name)) found.push_back(name);
    }
    return found;
}

std::vector<Ref<Texture>> TextureCache::textures(const std::string& prefix) {
    std::vector<Ref<Texture>> found;
    if (prefix.starts_with("[")) {
        // A malformed list gives an empty result. Overlapping prefixes give duplicates: "a" and
        // "ab" both find "abc".
        if (auto prefixes = parseJson(prefix)) {
            for (const Value& each : prefixes->items()) {
                for (auto& texture : textures(each.text())) found.push_back(std::move(texture));
            }
        }
        return found;
    }
    if (split(prefix)) {
        for (const std::string& name : names(prefix)) found.push_back(texture(name));
        return found;
    }
    for (const std::string& name : ORVO::resourceManager().getDataNames()) {
        // An atlas is searched by the names of its regions, not by its own: "hero" finds the
        // region "hero_1" of an atlas "units" and the single picture "hero_bg", but not an atlas
        // "hero_set" as a whole. The regions come straight from the atlas and get no entry in
        // _textures.
        if (auto source = atlas(name)) {
            for (auto& region : source->textures(prefix)) found.push_back(std::move(region));
        } else if (name.starts_with(prefix)) {
            if (auto single = texture(name)) found.push_back(std::move(single));
        }
    }
    return found;
}

void TextureCache::dispose(const std::string& name) {
    if (auto known = _textures.extract(name)) known.mapped()->dispose();
}

void TextureCache::disposeMatch(std::string_view part) {
    std::erase_if(_textures, [&](const auto& known) {
        const bool match = known.first.find(part) != std::string::npos;
        if (match) known.second->dispose();
        return match;
    });
}

void TextureCache::disposeAtlas(const std::string& name) {
    // Regions that texture() has returned have entries of their own. If they stayed, texture()
    // would go on returning regions of a disposed atlas.
    disposeMatch(name + std::string(SEPARATOR));
    auto known = _sources.extract(name);
    if (!known) return;
    if (known.mapped().atlas) known.mapped().atlas->dispose();
    if (known.mapped().font) known.mapped().font->dispose();
}

void TextureCache::retire(const std::string& fontName) {
    const auto known = _sources.find(fontName);
    // This must be read before disposeAtlas(), which removes the entry that `known` points to.
    const bool isFont = known != _sources.end() && known->second.font;
    disposeAtlas(fontName);
    if (!isFont) return;
    if (auto* picture = Picture::of(ORVO::resourceManager().getData(fontName))) picture->prepare();
}

void TextureCache::disposeAll() {
    while (!_sources.empty()) disposeAtlas(std::string(_sources.begin()->first));
    // What is left now includes whole pictures and pushed textures. The empty view is found in
    // each name, so this clears the map.
    disposeMatch({});
}

void TextureCache::push(const std::string& name, Ref<Texture> texture) {
    // A name counts as taken if it is in _textures. A pushed texture hides a loaded resource of
    // the same name, because texture() looks in this map first.
    if (!_textures.try_emplace(name, std::move(texture)).second)
        throw std::runtime_error("texture name already exist. name = " + name);
}

void TextureCache::takeSample() {
    // Names are added to those of earlier samples. Since names are compared, a texture that was
    // disposed and made again under its old name isn't reported as extra.
    for (const auto& [name, texture] : _textures) _sample.insert(name);
}

void TextureCache::printDifference() const {
    Console::println("============================diffTexture============================");
    for (const auto& [name, texture] : _textures) {
        if (!_sample.contains(name)) Console::println("extra texture = " + name);
    }
    Console::println(std::string(73, '='));
}

// --- static functions of Assets

namespace {
TextureCache& cache() { return *Runtime::current().textures; }
}

Ref<Texture> Assets::findTexture(const std::string& name) { return cache().texture(name); }
Ref<Texture> Assets::getTexture(const std::string& name) {
    Ref<Texture> texture = cache().texture(name);
    // The kind is part of the remembered text, here "texture: hero", so a missing sound called
    // "hero" is still logged. A texture that is still loading is reported too.
    if (!texture) reportMissing("texture", name);
    return texture;
}
void Assets::reportMissing(const std::string& kind, const std::string& name) {
    cache().reportMissing(kind + ": " + name);
}
Ref<TextureAtlas> Assets::getTextureAtlas(const std::string& name) { return cache().atlas(name); }
Ref<BitmapFont> Assets::getBitmapFont(const std::string& name) { return cache().font(name); }
std::vector<std::string> Assets::getTextureNames(const std::string& prefix) { return cache().names(prefix); }
std::vector<Ref<Texture>> Assets::getAllTextures(const std::string& prefix) { return cache().textures(prefix); }
void Assets::dispose(const std::string& name) { cache().dispose(name); }
void Assets::disposeMatch(std::string_view part) { cache().disposeMatch(part); }
void Assets::disposeTextureAtlas(const std::string& name) { cache().disposeAtlas(name); }
void Assets::retire(const std::string& fontName) { cache().retire(fontName); }
void Assets::disposeAll() { cache().disposeAll(); }
void Assets::push(const std::string& name, Ref<Texture> texture) { cache().push(name, std::move(texture)); }
bool Assets::generateMipMaps() { return cache().mipmaps; }
void Assets::setGenerateMipMaps(bool value) { cache().mipmaps = value; }
void Assets::createSampleTexture() { cache().takeSample(); }
void Assets::diffTexture() { cache().printDifference(); }

}
