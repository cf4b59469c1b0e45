#pragma once
#include "base/Result.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

/// Reads and writes whole files by absolute path. Paths that contain text from outside must pass inside().
class Files {
public:
    virtual ~Files() = default;

    virtual const std::string& storage() const = 0; ///< folder of the game's own data
    virtual const std::string& cache() const = 0;   ///< folder of files that the system may delete
    virtual const std::string& package() const = 0; ///< folder of the files that came with the program

    /// An error if the usual storage() can't be created: then storage() is a temporary folder, deleted at exit.
    virtual Status lasts() const = 0;

    virtual Result<std::string> read(const std::string& path) = 0;
    /// Creates missing folders. After a crash the file has either its old or its new content.
    virtual Status write(const std::string& path, std::string_view content) = 0;
    /// Like write(), but an existing file is kept, also if another program creates it at the same moment.
    virtual Status create(const std::string& path, std::string_view content) = 0;
    virtual bool exists(const std::string& path) = 0;
    /// Removes a file or a whole folder below storage() or cache(); any other path is refused with a warning.
    virtual void remove(const std::string& path) = 0;
    /// Renews a file's time, so that removeUnused() keeps the file.
    virtual void markUsed(const std::string& path) = 0;
    /// Removes files below a folder of cache() that were neither written nor marked as used for some days.
    /// isKept gets each path relative to the folder and can keep the file. Can run on another thread.
    virtual void removeUnused(const std::string& folder, int days,
                              const std::function<bool(const std::string& inner)>& isKept) = 0;
    virtual uint64_t freeSpace(const std::string& path) = 0;

    /// Joins a folder and a relative path; an error if the result would lie outside the folder.
    static Result<std::string> inside(const std::string& folder, std::string_view relative);
    /// The "file:" URL under which Http loads an absolute path.
    static std::string url(const std::string& path);
};

}
