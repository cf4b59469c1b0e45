#pragma once
#include "base/Value.h"
#include "content/Picture.h"

#include <atomic>
#include <functional>
#include <future>
#include <map>
#include <semaphore>
#include <string>
#include <utility>
#include <vector>

namespace dunmire::content {

/// Files in one zip archive, in the order given.
std::string archive(const std::vector<std::pair<std::string, std::string>>& files);

/// A picture by itself in an archive, a third of its PNG.
std::string single(const Picture& picture);

/// Pictures side by side in one, with their names.
class Atlas {
public:
    void add(std::string name, Picture picture);
    bool has(const std::string& name) const { return _pictures.contains(name); }
    /// One picture and its list of regions, as the game loads them.
    /// Skeletal figures made of its pictures go into the same archive: several, or a single one with its
    /// "bones".
    std::string pack(const std::string& name, const Value& figures = {}) const;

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
    Pack(std::string folder, const std::string& sources);
    static constexpr const char* LOAD_PATH = "7.26.0/";

    /// One bundle being filled. Names are how the game asks for a resource.
    class Bundle {
    public:
        /// Paths are relative to the content root.
        void file(const std::string& name, const std::string& path, const std::string& bytes);
        void table(const std::string& name, const Value& table);
        /// Something that lies in the pack already.
        void link(const std::string& name, const std::string& path);
        const std::string& path() const { return _path; }

    private:
        friend class Pack;
        Bundle(Pack& pack, std::string path) : _pack(pack), _path(std::move(path)) {}
        Pack& _pack;
        std::string _path;
        Value _entries = Value::object();
    };
    /// Bundles lie below the load path, as the game asks for them.
    Bundle bundle(const std::string& path) { return Bundle(*this, LOAD_PATH + path); }
    void finish(Bundle& bundle);
    void write(const std::string& path, const std::string& bytes); ///< from any thread
    /// Paints in the background. What this very program has painted from the same source stays as it lies
    /// there.
    void paint(const std::string& name, const std::string& source, std::function<void()> work);
    void play(const std::string& name, const std::string& source, std::function<void()> work); ///< so are sounds made
    void awaitPaint();
    size_t bytes() const { return _bytes; }
    const std::string& folder() const { return _folder; }

private:
    std::string _folder;
    void make(const std::string& name, size_t tools, const std::string& source, std::function<void()> work);
    size_t _brushes, _instruments; ///< one changes when all pictures, or all sounds, must be made anew
    std::atomic<size_t> _bytes = 0;
    std::vector<std::future<void>> _work;
    std::counting_semaphore<> _hands{std::max(2, int(std::thread::hardware_concurrency()))};
};

}
