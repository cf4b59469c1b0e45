#pragma once
#include "orvo/engine/resource/IResourceCacheManager.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace dunmire {

class Files;

/// Stores downloads as files in the folder "resource" of a working directory; each file name encodes the URL.
/// Files are written completely or not at all, so writing on another thread is safe.
class LocalCacheManager : public IResourceCacheManager {
public:
    /// An empty directory means the game's own storage.
    explicit LocalCacheManager(Files& files, const std::string& workDirectory = {});
    ~LocalCacheManager() override;

    bool writeResource(const std::string& name, std::string_view bytes) override;
    std::optional<std::string> readResource(const std::string& name) override;
    bool hasResource(const std::string& name) override;
    void deleteResource(const std::string& name) override;
    std::optional<std::string> getResourcePath(const std::string& name) override;
    void clearAll() override;
    /// After a delay, removes files that weren't used for some days, on another thread. Files of the present
    /// content, whose URLs begin with the root path, are kept.
    void removeOldEditions(const std::string& rootPath, std::chrono::seconds later);

private:
    /// The entry's file; empty if the URL is too long for a file name.
    std::string path(const std::string& name) const;
    Files& _files;
    std::string _folder;
    std::thread _removing;
    std::mutex _mutex;
    std::condition_variable _ended;
    std::atomic<bool> _isEnding = false;
};

}
