/*
 * Maps each URL to a file path by its Base64 form and works on that file. A name without a usable
 * path can't be written and counts as absent. removeOldEditions() starts a thread that waits and
 * then deletes unused files; the destructor wakes and joins it, so _files must outlive this
 * object.
 */
#include "orvo/engine/resource/LocalCacheManager.h"

#include "platform/Files.h"

#include <openssl/evp.h>

namespace dunmire {

LocalCacheManager::LocalCacheManager(Files& files, const std::string& workDirectory)
    : _files(files), _folder((workDirectory.empty() ? files.storage() : workDirectory) + "/resource") {}

std::string LocalCacheManager::path(const std::string& name) const {
    // Base64 makes 4 characters of every 3 bytes begun, and EVP_EncodeBlock() adds a zero byte: a
    // name of 4 bytes needs 8 + 1. The resize below drops the extra one.
    std::string text((name.size() + 2) / 3 * 4 + 1, '\0');
    const int length = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                       reinterpret_cast<const unsigned char*>(name.data()), int(name.size()));
    text.resize(size_t(length));
    // "/" in the Base64 text creates subfolders, which is allowed, but file systems limit the length of a name
    constexpr size_t longest = 240;
    // A URL of 180 bytes gives exactly 240 characters and still fits; 181 bytes give 244 and no
    // path.
    return text.empty() || text.size() > longest ? std::string() : _folder + "/" + text;
}

bool LocalCacheManager::writeResource(const std::string& name, std::string_view bytes) {
    const std::string file = path(name);
    return !file.empty() && _files.freeSpace(_folder) > bytes.size() && _files.write(file, bytes);
}

std::optional<std::string> LocalCacheManager::readResource(const std::string& name) {
    if (!hasResource(name)) return {};
    auto content = _files.read(path(name));
    if (!content) return {};
    return *std::move(content);
}

bool LocalCacheManager::hasResource(const std::string& name) {
    const std::string file = path(name);
    return !file.empty() && _files.exists(file);
}

void LocalCacheManager::deleteResource(const std::string& name) {
    if (hasResource(name)) _files.remove(path(name));
}

std::optional<std::string> LocalCacheManager::getResourcePath(const std::string& name) {
    if (!hasResource(name)) return {};
    _files.markUsed(path(name));
    return Files::url(path(name));
}

LocalCacheManager::~LocalCacheManager() {
    {
        const std::lock_guard lock(_mutex);
        // Set under the mutex, otherwise the thread could miss the notification between its check
        // of the flag and its sleep.
        _isEnding = true;
    }
    _ended.notify_all();
    if (_removing.joinable()) _removing.join();
}

/// Decodes an entry's URL; empty for a temporary file that an interrupted write has left.
static std::string addressOf(const std::string& entry) {
    std::string address(entry.size(), '\0');
    const int length = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(address.data()),
                                       reinterpret_cast<const unsigned char*>(entry.data()), int(entry.size()));
    // EVP_DecodeBlock() returns -1 for text that isn't Base64. The string keeps the entry's
    // length, so zero bytes follow the URL: search in it, but don't compare it as a whole.
    return length > 0 ? address : std::string();
}

void LocalCacheManager::removeOldEditions(const std::string& rootPath, std::chrono::seconds later) {
    constexpr int DAYS = 3;
    // A finished thread stays joinable until the destructor joins it, so just the first call has
    // an effect.
    if (_removing.joinable()) return;
    _removing = std::thread([this, rootPath, later] {
        {
            std::unique_lock lock(_mutex);
            if (_ended.wait_for(lock, later, [this] { return bool(_isEnding); })) return;
        }
        // The function returns true for a file to keep. Once the destructor has begun, that is
        // every file, so the thread ends without further removals.
        _files.removeUnused(_folder, DAYS, [this, &rootPath](const std::string& entry) {
            const std::string address = addressOf(entry);
            // a URL with a time stamp is never requested again
            return _isEnding || (address.starts_with(rootPath) && address.find("?t=") == address.npos);
        });
    });
}

void LocalCacheManager::clearAll() { _files.remove(_folder); }

}
