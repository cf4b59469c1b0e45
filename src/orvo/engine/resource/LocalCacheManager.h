#pragma once
#include "orvo/engine/resource/IResourceCacheManager.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace dunmire {

class Files;

/// Downloads as files in the folder "resource" of a working directory, each named after its address. Entries
/// are written whole or not at all, so writing may happen on another thread.
class LocalCacheManager : public IResourceCacheManager {
public:
    /// Without a directory, the game's own storage.
    explicit LocalCacheManager(Files& files, const std::string& workDirectory = {});
    ~LocalCacheManager() override;

    bool writeResource(const std::string& name, std::string_view bytes) override;
    std::optional<std::string> readResource(const std::string& name) override;
    bool hasResource(const std::string& name) override;
    void deleteResource(const std::string& name) override;
    std::optional<std::string> getResourcePath(const std::string& name) override;
    void clearAll() override;
    /// Removes, beside the game and after a while, what has not been used for some days, unless the present
    /// edition of the content names it: its addresses begin with the root path.
    void removeOldEditions(const std::string& rootPath, std::chrono::seconds later);

private:
    /// Empty for an address that no file name can hold.
    std::string path(const std::string& name) const;
    Files& _files;
    std::string _folder;
    std::thread _removing;
    std::mutex _mutex;
    std::condition_variable _ended;
    std::atomic<bool> _isEnding = false;
};

}
