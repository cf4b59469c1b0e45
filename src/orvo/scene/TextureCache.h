/*
 * Holds the state that the texture lookups share: finished textures by full name, and parsed
 * atlases and fonts by resource, each kept until it is disposed.
 */
#pragma once
#include "scene/Text.h"
#include "scene/Texture.h"

#include <map>
#include <set>
#include <string>
#include <unordered_map>

namespace dunmire {

class ResourceManager;

/// The object behind Assets.
class TextureCache {
public:
    Ref<Texture> texture(const std::string& name);
    void reportMissing(const std::string& what); ///< logs an error, once for each name
    Ref<TextureAtlas> atlas(const std::string& name);
    Ref<BitmapFont> font(const std::string& name);
    std::vector<std::string> names(const std::string& prefix);
    std::vector<Ref<Texture>> textures(const std::string& prefix);

    void dispose(const std::string& name);
    void disposeMatch(std::string_view part);
    void disposeAtlas(const std::string& name);
    void retire(const std::string& fontName);
    void disposeAll();
    void push(const std::string& name, Ref<Texture> texture);

    void takeSample();
    void printDifference() const;

    // Read when a texture is created; those already made keep their setting.
    bool mipmaps = false;

private:
    // At most one member is set, as the XML root names one kind. Both are null if the description
    // was faulty, which stops further attempts until disposeAtlas().
    struct Source {
        Ref<TextureAtlas> atlas;
        Ref<BitmapFont> font;
    };
    Ref<Texture> create(const Value& resource) const;

    std::unordered_map<std::string, Ref<Texture>> _textures;
    std::map<std::string, Source> _sources; ///< atlases and fonts by resource name
    std::set<std::string> _sample, _missing;
};

}
