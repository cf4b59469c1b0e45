#pragma once
#include "base/Value.h"
#include "content/Picture.h"

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace dunmire::content {

/// Files in one zip archive, in the order given.
std::string archive(const std::vector<std::pair<std::string, std::string>>& files);

/// Pictures side by side in one, with their names.
class Atlas {
public:
    void add(std::string name, Picture picture);
    bool has(const std::string& name) const { return _pictures.contains(name); }
    /// One PNG and its list of regions, as the game loads them.
    std::string pack(const std::string& name) const;

private:
    std::map<std::string, Picture> _pictures;
};

/// A font of painted letters.
struct Glyphs {
    std::string name;
    Lettering lettering;
    std::string letters = "0123456789,.:+-x%$/KMB ";
    std::string pack() const;
};

/// The folder that the content server hands out: files, and bundles that list them by name.
class Pack {
public:
    Pack(std::string folder, std::string loadPath)
        : _folder(std::move(folder)), _loadPath(std::move(loadPath)) {}

    /// One bundle being filled. Names are how the game asks for a resource.
    class Bundle {
    public:
        void table(const std::string& name, const Value& table);
        void file(const std::string& name, const std::string& path, const std::string& bytes);
        /// Something that another bundle has written already.
        void link(const std::string& name, const std::string& path) { _entries.set(name, path); }

    private:
        friend class Pack;
        Bundle(Pack& pack, std::string path, std::string base)
            : _pack(pack), _path(std::move(path)), _base(std::move(base)) {}
        Pack& _pack;
        std::string _path, _base;
        Value _entries = Value::object();
    };
    /// Paths in the bundle are relative to the content root, or to a base of the machine's own.
    Bundle bundle(const std::string& path, const std::string& base = {}) { return Bundle(*this, path, base); }
    void finish(Bundle& bundle);
    void write(const std::string& path, const std::string& bytes);
    const std::string& loadPath() const { return _loadPath; }
    size_t bytes() const { return _bytes; }

private:
    std::string _folder, _loadPath;
    size_t _bytes = 0;
};

}
