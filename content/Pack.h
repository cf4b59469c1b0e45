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

/// A zip archive of these files, in this order.
std::string archive(const std::vector<std::pair<std::string, std::string>>& files);

/// A picture by itself in an archive, a third of its PNG.
std::string single(const Picture& picture);

/// Named pictures that are combined into one texture.
class Atlas {
public:
    void add(std::string name, Picture picture);
    bool has(const std::string& name) const { return _pictures.contains(name); }
    /// The archive that the game loads: the texture and the list of its regions.
    /// `figures` adds skeletal figures made of the pictures: several, or a single one with its
    /// "bones".
    std::string pack(const std::string& name, const Value& figures = {}) const;

private:
    std::map<std::string, Picture> _pictures;
};

/// A bitmap font of painted letters.
struct Glyphs {
    std::string name;
    Lettering lettering;
    std::string letters = "0123456789,.:+-x%$/KMB "; ///< UTF-8
    std::string pack() const;
};

/// The folder of the content server: files, and bundles that list files by name.
class Pack {
public:
    Pack(std::string folder, const std::string& sources);
    static constexpr const char* LOAD_PATH = "7.26.0/";

    /// A bundle while files are added. Names are those by which the game requests a resource.
    class Bundle {
    public:
        /// Adds a file. Paths are relative to the content root.
        void file(const std::string& name, const std::string& path, const std::string& bytes);
        void table(const std::string& name, const Value& table);
        /// Adds a file that is in the pack already.
        void link(const std::string& name, const std::string& path);
        const std::string& path() const { return _path; }

    private:
        friend class Pack;
        Bundle(Pack& pack, std::string path) : _pack(pack), _path(std::move(path)) {}
        Pack& _pack;
        std::string _path;
        Value _entries = Value::object();
    };
    /// Creates a bundle below the load path.
    Bundle bundle(const std::string& path) { return Bundle(*this, LOAD_PATH + path); }
    void finish(Bundle& bundle);
    void write(const std::string& path, const std::string& bytes); ///< thread-safe
    /// Paints pictures in the background. They are not painted again if the painting code and `source` have not
    /// changed since the last build.
    void paint(const std::string& name, const std::string& source, std::function<void()> work);
    /// The same for sounds.
    void play(const std::string& name, const std::string& source, std::function<void()> work);
    void awaitPaint();
    size_t bytes() const { return _bytes; }
    const std::string& folder() const { return _folder; }

private:
    std::string _folder;
    void make(const std::string& name, size_t tools, const std::string& source, std::function<void()> work);
    size_t _brushes, _instruments; ///< hashes of the code for pictures and for sounds
    std::atomic<size_t> _bytes = 0;
    std::vector<std::future<void>> _work;
    std::counting_semaphore<> _hands{std::max(2, int(std::thread::hardware_concurrency()))};
};

}
