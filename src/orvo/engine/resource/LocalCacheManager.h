#pragma once
#include "orvo/engine/resource/IResourceCacheManager.h"

namespace dunmire {

class Files;

/// Downloads as files in the folder "resource" of a working directory, each named after its address. Entries
/// are written whole or not at all, so writing may happen on another thread.
class LocalCacheManager : public IResourceCacheManager {
public:
    /// Without a directory, the game's own storage.
    explicit LocalCacheManager(Files& files, const std::string& workDirectory = {});

    bool writeResource(const std::string& name, std::string_view bytes) override;
    std::optional<std::string> readResource(const std::string& name) override;
    bool hasResource(const std::string& name) override;
    void deleteResource(const std::string& name) override;
    std::optional<std::string> getResourcePath(const std::string& name) override;
    void clearAll() override;

private:
    /// Empty for an address that no file name can hold.
    std::string path(const std::string& name) const;
    Files& _files;
    std::string _folder;
};

}
