#pragma once
#include "base/Result.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

/// Whole files, by absolute path. Paths made from outside text go through inside().
class Files {
public:
    virtual ~Files() = default;

    virtual const std::string& storage() const = 0; ///< what the game keeps for itself
    virtual const std::string& cache() const = 0;   ///< what the system may throw away
    virtual const std::string& package() const = 0; ///< what came with the program

    /// An error when the usual storage() can't be made and a folder that ends with the game stands in for it.
    virtual Status lasts() const = 0;

    virtual Result<std::string> read(const std::string& path) = 0;
    /// Makes the folders it needs; a crash leaves either the old file or the new one.
    virtual Status write(const std::string& path, std::string_view content) = 0;
    virtual bool exists(const std::string& path) = 0;
    /// A file or a whole folder, below storage() or cache(); anything else stays.
    virtual void remove(const std::string& path) = 0;
    /// A file that is used counts as new for removeUnused().
    virtual void markUsed(const std::string& path) = 0;
    /// Removes the files below a folder of cache() that have not been written or used for some days, except for
    /// those that are to be kept, by their path within the folder. May run beside the main thread.
    virtual void removeUnused(const std::string& folder, int days,
                              const std::function<bool(const std::string& inner)>& isKept) = 0;
    virtual uint64_t freeSpace(const std::string& path) = 0;

    /// A path below the folder, or an error when it would lead out of it.
    static Result<std::string> inside(const std::string& folder, std::string_view relative);
    /// The "file:" address by which Http finds an absolute path.
    static std::string url(const std::string& path);
};

}
