/*
 * Keeps the game's files on a POSIX system. LocalFiles picks the storage, cache and package
 * folders once in its constructor. Writing goes through store(), which fills a temporary file next
 * to the target and then moves it into place. Removing is limited to what lies below storage or
 * cache, judged by below() after links are resolved, and Files::inside() uses the same test for
 * relative paths. File errors come back as results or are logged.
 */
#include "base/Log.h"
#include "platform/parts.h"

#include <SDL2/SDL.h>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace dunmire {

namespace {

// 1 GiB, checked before read() reserves memory for the content.
constexpr off_t LARGEST_FILE = off_t(1) << 30;

// The default argument takes errno at the call, before formatting the text could change it.
Error failure(std::string_view what, const std::string& path, int code = errno) {
    return {fmt::format("{} {}: {}", what, path, std::strerror(code))};
}

class Descriptor {
public:
    explicit Descriptor(int number) : _number(number) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() { close(); }
    operator int() const { return _number; }
    // The number is given up before closing, so the destructor can't close it again. The result
    // matters after writing, since some errors are reported only by close().
    bool close() { return _number < 0 || ::close(std::exchange(_number, -1)) == 0; }

private:
    int _number;
};

// "/a/b/../c/" becomes "/a/c", while "/" stays as it is.
std::string withoutSlash(const fs::path& path) {
    std::string folder = path.lexically_normal();
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    return folder;
}

// Takes over a string that SDL allocated and frees it; null stands for the current folder.
std::string folderFromSdl(char* path) {
    const std::string folder = withoutSlash(path ? path : ".");
    SDL_free(path);
    return folder;
}

// Relative values are ignored. The result is empty if neither variable helps, and the constructor
// then puts the cache inside the storage folder.
std::string userCache() {
    const char* cache = std::getenv("XDG_CACHE_HOME");
    if (cache && *cache == '/') return fmt::format("{}/dunmire-slots", cache);
    const char* home = std::getenv("HOME");
    return home && *home == '/' ? fmt::format("{}/.cache/dunmire-slots", home) : std::string();
}

/// True if a path without symbolic links lies below a folder.
bool below(const fs::path& real, const fs::path& folder) {
    std::error_code error;
    const fs::path top = fs::weakly_canonical(folder, error);
    // The folder itself doesn't count as below, so remove() can't delete the whole storage or
    // cache.
    if (error || real == top) return false;
    // Compares whole path parts, so "/a/bc" is not below "/a/b".
    return std::mismatch(top.begin(), top.end(), real.begin(), real.end()).first == top.end();
}

class LocalFiles : public Files {
public:
    LocalFiles(const Folders& folders, Storage otherwise) {
        if (!folders.storage.empty()) {
            _storage = withoutSlash(fs::absolute(folders.storage));
        } else if (char* usual = otherwise == Storage::usual ? SDL_GetPrefPath("Dunmire", "Slots") : nullptr) {
            _storage = folderFromSdl(usual);
            _cache = userCache();
        } else {
            // Using the temporary folder is an error only if the usual one was wanted.
            if (otherwise == Storage::usual) _lasts = Error{SDL_GetError()};
            std::error_code missing;
            const fs::path folder = fs::temp_directory_path(missing);
            // mkdtemp() replaces the six X in place with a unique ending. _passing is set only on
            // success, so the destructor deletes only a folder that was made here.
            _storage = (missing ? "/tmp" : folder) / "dunmire.XXXXXX";
            // if this fails, too, nothing can be written at all
            if (::mkdtemp(_storage.data())) _passing = _storage;
        }
        if (_cache.empty()) _cache = _storage + "/cache";
        _package = folders.package.empty() ? folderFromSdl(SDL_GetBasePath())
                                           : withoutSlash(fs::absolute(folders.package));
    }
    ~LocalFiles() override {
        std::error_code ignored;
        if (!_passing.empty()) fs::remove_all(_passing, ignored);
    }

    const std::string& storage() const override { return _storage; }
    const std::string& cache() const override { return _cache; }
    const std::string& package() const override { return _package; }
    Status lasts() const override { return _lasts; }

    Result<std::string> read(const std::string& path) override {
        // non-blocking, because opening a pipe without a writer would block the game for ever
        Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
        struct stat facts;
        // The facts are read from the open descriptor, so they belong to the very file that is
        // read, even if the path is replaced meanwhile.
        if (file < 0 || ::fstat(file, &facts) != 0) return failure("Cannot open", path);
        if (!S_ISREG(facts.st_mode)) return Error{fmt::format("{} is not a file", path)};
        if (facts.st_size > LARGEST_FILE)
            return Error{fmt::format("{} exceeds the limit of {} bytes", path, LARGEST_FILE)};
        std::string content(size_t(facts.st_size), '\0');
        size_t done = 0;
        while (done < content.size()) {
            const ssize_t part = ::read(file, content.data() + done, content.size() - done);
            if (part < 0 && errno == EINTR) continue;
            if (part < 0) return failure("Cannot read", path);
            // The file has shrunk since its size was taken; the resize below drops the unread
            // rest.
            if (part == 0) break;
            done += size_t(part);
        }
        content.resize(done);
        return content;
    }

    Status write(const std::string& path, std::string_view content) override {
        return store(path, content, ::rename);
    }

    Status create(const std::string& path, std::string_view content) override {
        // If the path exists, link() fails with EEXIST, the temporary file is deleted and the
        // result is still a success. The caller can't tell from it which content is there.
        return store(path, content, [](const char* fresh, const char* path) {
            // a link never replaces a file; file systems without links get the usual way
            return ::link(fresh, path) == 0 || errno == EEXIST ? ::unlink(fresh) : ::rename(fresh, path);
        });
    }

    bool exists(const std::string& path) override {
        std::error_code error;
        return fs::exists(path, error);
    }

    void remove(const std::string& path) override {
        // if the path ends with a link, only the link itself is removed, so only the links before it are
        // resolved
        const fs::path entry = withoutSlash(path);
        std::error_code error;
        // Resolves the parent but not the last name, as remove_all() would otherwise get the
        // target of a link.
        const fs::path real = fs::weakly_canonical(entry.parent_path(), error) / entry.filename();
        if (error || !(below(real, _storage) || below(real, _cache)))
            return logWarning(fmt::format("{} is not removed, because it is outside the game's folders", path));
        fs::remove_all(real, error);
        if (error) logWarning(fmt::format("Cannot remove {}: {}", path, error.message()));
    }

    void markUsed(const std::string& path) override {
        // writes the time at most once a day
        std::error_code error;
        const auto now = fs::file_time_type::clock::now();
        // If the time can't be read, the call returns the earliest possible time, which looks old.
        // Hence the error is checked after the comparison.
        if (fs::last_write_time(path, error) + std::chrono::hours(24) < now && !error)
            fs::last_write_time(path, now, error);
    }

    void removeUnused(const std::string& folder, int days,
                      const std::function<bool(const std::string&)>& isKept) override {
        std::error_code error;
        if (!below(fs::weakly_canonical(folder, error), _cache) || error) return;
        // Files with a later time stay.
        const auto oldest = fs::file_time_type::clock::now() - std::chrono::hours(24 * days);
        std::set<fs::path> folders;
        for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
             entry.increment(error)) {
            std::error_code gone;
            // A file that vanishes or can't be examined is skipped. The substr() cuts the folder
            // and one slash, "/c/maps/a/b.png" to "a/b.png" for "/c/maps", so folder must come
            // without a slash at its end.
            if (!entry->is_regular_file(gone) || entry->last_write_time(gone) > oldest || gone ||
                isKept(entry->path().string().substr(folder.size() + 1)))
                continue;
            fs::remove(entry->path(), gone);
            // Folders are only noted here and removed after the walk, which would otherwise lose
            // its place. rmdir() fails on a folder that still has content, and this ends the climb
            // to the parents.
            folders.insert(entry->path().parent_path());
        }
        // removes the folders that are empty now, and their empty parents
        for (fs::path inner : folders)
            while (inner != folder && ::rmdir(inner.c_str()) == 0) inner = inner.parent_path();
    }

    uint64_t freeSpace(const std::string& path) override {
        std::error_code error;
        // The path may not exist yet, so the nearest existing parent is asked.
        fs::path folder = path;
        while (!fs::exists(folder, error) && folder.has_relative_path()) folder = folder.parent_path();
        const fs::space_info space = fs::space(folder, error);
        return error ? 0 : space.available;
    }

private:
    /// Writes a temporary file and moves it to its place, so that a crash never leaves half a file.
    static Status store(const std::string& path, std::string_view content,
                        int (*move)(const char* fresh, const char* path)) {
        std::error_code error;
        fs::create_directories(fs::path(path).parent_path(), error);
        if (error) return failure("Cannot make the folder of", path, error.value());
        static std::atomic<unsigned> count = 0;
        // Lies in the target's folder, because rename() and link() work only within one file
        // system. The process number and the counter keep writers in other processes and threads
        // apart.
        const std::string fresh =
            fmt::format("{}/.{}-{}.part", fs::path(path).parent_path().string(), ::getpid(), ++count);
        Status status = writeNew(fresh, content);
        if (status && move(fresh.c_str(), path.c_str()) != 0) status = failure("Cannot replace", path);
        // After a failure the old file is untouched and the temporary one is deleted.
        if (!status) ::unlink(fresh.c_str());
        return status;
    }

    static Status writeNew(const std::string& path, std::string_view content) {
        // O_EXCL refuses a name that already exists, even a link, and 0600 lets only the owner
        // read the file.
        Descriptor file(::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC | O_NOFOLLOW, 0600));
        if (file < 0) return failure("Cannot create", path);
        while (!content.empty()) {
            const ssize_t part = ::write(file, content.data(), content.size());
            if (part < 0 && errno == EINTR) continue;
            if (part < 0) return failure("Cannot write", path);
            content.remove_prefix(size_t(part));
        }
        // The content must reach the disk before the move, or a crash could leave the final name
        // on an incomplete file.
        if (::fsync(file) != 0 || !file.close()) return failure("Cannot write", path);
        return {};
    }

    std::string _storage, _cache, _package, _passing;
    Status _lasts;
};

}

Result<std::string> Files::inside(const std::string& folder, std::string_view relative) {
    const Error refused{fmt::format("\"{}\" does not lead to a place below {}", relative, folder)};
    // A null character would end the path early in system calls.
    if (relative.empty() || relative.find('\0') != relative.npos) return refused;
    const fs::path inner = fs::path(relative).lexically_normal();
    // Joining an absolute path with / would discard the folder.
    if (inner.is_absolute()) return refused;
    // ".." is refused even if the path stays inside the folder, since no valid path contains it
    for (const fs::path& part : fs::path(relative)) {
        // Checks the text as given, because the normal form has already dissolved a ".." as in
        // "a/../b".
        if (part == "..") return refused;
    }
    const fs::path whole = fs::path(folder) / inner;
    std::error_code error;
    // Resolves links, so a link inside the folder that leads out of it is refused. The file itself
    // need not exist yet.
    const fs::path real = fs::weakly_canonical(whole, error);
    if (error || !below(real, folder)) return refused;
    return whole.string();
}

std::string Files::url(const std::string& path) {
    std::string url = "file:";
    for (char c : path) {
        // The character functions need an unsigned value, since bytes above 127 can be negative as
        // char. "/a b%" becomes "file:/a%20b%25".
        const auto byte = static_cast<unsigned char>(c);
        if (std::isalnum(byte) || std::strchr("/-._~+=@,:", c))
            url += c;
        else
            url += fmt::format("%{:02X}", byte);
    }
    return url;
}

std::unique_ptr<Files> makeFiles(const Folders& folders, Storage otherwise) {
    return std::make_unique<LocalFiles>(folders, otherwise);
}

}
