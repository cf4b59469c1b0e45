#pragma once
#include "scene/Text.h"
#include "scene/Texture.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// Textures, atlases and bitmap fonts by name. They are created from the loaded resources on first use and kept
/// until they are disposed here by name. "atlas::region" names a region of an atlas.
///
/// Display objects may still use a disposed texture; they show nothing.
class Assets {
public:
    Assets() = delete;
    /// The texture, which must exist. If it doesn't, returns null and logs an error, once for each name.
    static Ref<Texture> getTexture(const std::string& name);
    /// Null if the texture doesn't exist or isn't loaded yet
    static Ref<Texture> findTexture(const std::string& name);
    /// Logs that the pack lacks a "texture" or "sound" that the code needs; once for each name.
    static void reportMissing(const std::string& kind, const std::string& name);
    static bool hasTexture(const std::string& name) { return bool(findTexture(name)); }
    static Ref<TextureAtlas> getTextureAtlas(const std::string& name);
    static Ref<BitmapFont> getBitmapFont(const std::string& name);
    static std::vector<std::string> getTextureNames(const std::string& prefix = {});
    /// All textures whose names begin with a prefix, or with one of a JSON list. Without "::" it searches all
    /// loaded resources.
    static std::vector<Ref<Texture>> getAllTextures(const std::string& prefix = {});

    static void dispose(const std::string& name);
    static void disposeMatch(std::string_view part); ///< disposes every texture whose name contains `part`
    static void disposeTextureAtlas(const std::string& name); ///< disposes an atlas and its regions
    /// Disposes a font that will be used again soon, and prepares its picture for the next use.
    static void retire(const std::string& fontName);
    static void disposeAll();
    /// Adds a texture that other code has created. Throws if the name is taken.
    static void push(const std::string& name, Ref<Texture> texture);

    static bool generateMipMaps();
    static void setGenerateMipMaps(bool value); ///< for textures that are created from now on

    // for finding leaks: call the first before a screen opens, the second after it is disposed
    static void createSampleTexture();
    static void diffTexture();
};

}
