#pragma once
#include "scene/Text.h"
#include "scene/Texture.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// Textures, atlases and bitmap fonts by name, made from the loaded resources when they are asked for first and
/// kept until somebody disposes them here by name. A region of an atlas is "atlas::region".
///
/// What is still shown when its texture is disposed stays safe, and shows nothing.
class Assets {
public:
    Assets() = delete;
    /// A texture that must be there: a missing one is empty, and an error in the log, once for each name.
    static Ref<Texture> getTexture(const std::string& name);
    static Ref<Texture> findTexture(const std::string& name); ///< empty when there is none, or none yet
    /// Logs an error, once for each name: the pack lacks a "texture" or "sound" that the code needs.
    static void reportMissing(const std::string& kind, const std::string& name);
    static bool hasTexture(const std::string& name) { return bool(findTexture(name)); }
    static Ref<TextureAtlas> getTextureAtlas(const std::string& name);
    static Ref<BitmapFont> getBitmapFont(const std::string& name);
    static std::vector<std::string> getTextureNames(const std::string& prefix = {});
    /// A prefix, or a JSON list of them. Without "::" it goes through all that is loaded.
    static std::vector<Ref<Texture>> getAllTextures(const std::string& prefix = {});

    static void dispose(const std::string& name);
    static void disposeMatch(std::string_view part);          ///< every texture with this in its name
    static void disposeTextureAtlas(const std::string& name); ///< with its regions
    /// The same, for a font that windows use again and again: its picture is made ready for the next.
    static void retire(const std::string& fontName);
    static void disposeAll();
    /// Keeps a texture made elsewhere. A name that is taken is an error.
    static void push(const std::string& name, Ref<Texture> texture);

    static bool generateMipMaps();
    static void setGenerateMipMaps(bool value); ///< for what is made from now on

    // To find what a screen leaves behind: the first before it opens, the second when it has gone.
    static void createSampleTexture();
    static void diffTexture();
};

}
