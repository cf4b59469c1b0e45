/*
 * Takes one request from its URL to a finished resource. load() chooses between the cached copy
 * and the original URL, fetch() sends the request, and arrived() passes the bytes to
 * source_load_onComplete(), which leads to onLoaded() or onLoadFailed(). If a cached copy turns
 * out bad, fetchAnew() downloads the file with _fromCache off, so a second failure ends the load.
 * Loaders are reused, so reset() must leave nothing of the old request behind.
 */
#include "orvo/engine/resource/loader/ResourceLoader.h"

#include "base/Guard.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/IResourceCacheManager.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

namespace {
// 64 MiB, or 67,108,864 bytes.
constexpr size_t LARGEST_FILE = 64 << 20;
}

ResourceLoader::ResourceLoader() = default;
ResourceLoader::~ResourceLoader() = default;

void ResourceLoader::tell(Event& event) {
    // guarded, so that an exception in a listener doesn't stop the request
    guarded([&] { dispatch(event); });
}

void ResourceLoader::start() {
    Event event("open");
    tell(event);
}

void ResourceLoader::reset() {
    ++_use;
    if (_job) std::exchange(_job, nullptr)->cancel();
    resourceManager = nullptr;
    cacheManager = nullptr;
    name.clear();
    url.clear();
    bundle.clear();
    throwErrorOnFailed = true;
    forUnload = clearUrl = _fromCache = false;
    _data = nullptr;
    _requestedUrl.clear();
    // "clear" is sent when the fields are already empty but the listeners are still attached. If
    // they were removed first, a bundle would wait forever for an entry that was unloaded early.
    Event event("clear");
    tell(event);
    removeListeners();
}

std::string ResourceLoader::getFullPath() const { return resourceManager->absolute(url); }

void ResourceLoader::load() {
    // _requestedUrl stays the key for the cache, while url may change to the cached copy below.
    url = _requestedUrl = getFullPath();
    // A native path is neither looked up in the cache nor written to it.
    if (ResourceManager::isNativePath(url)) cacheManager = nullptr;
    if (cacheManager) {
        if (auto copy = cacheManager->getResourcePath(url)) {
            url = *copy;
            _fromCache = true;
        }
    }
    fetch();
}

void ResourceLoader::fetch() {
    HttpRequest request{.url = url, .maximum = LARGEST_FILE};
    request.onProgress = [this](double loaded, double total) {
        ProgressEvent event(loaded, total);
        onProgress(event);
    };
    // The callbacks hold a bare pointer to this loader, so reset() has to cancel the job before
    // the loader is reused.
    _job = Runtime::current().engine.platform().http->send(std::move(request),
                                                           [this](HttpAnswer& answer) { arrived(answer); });
}

void ResourceLoader::arrived(HttpAnswer& answer) {
    // Keeps the loader alive to the end of this function, even if a listener or the manager drops
    // the last other reference.
    Ref<ResourceLoader> self(this);
    _job = nullptr;
    if (!answer) return _fromCache ? fetchAnew() : onLoadFailed();
    _data = std::make_shared<const std::string>(std::move(answer.body));
    if (cacheManager && !_fromCache) {
        // the file is cached on another thread, because writing waits for the disk
        IResourceCacheManager* cache = cacheManager.get();
        // The work gets a bare pointer, and the second callback holds the reference that keeps the
        // cache alive until the file is written.
        Runtime::current().worker->add(
            [cache, bytes = _data, key = _requestedUrl] { cache->writeResource(key, *bytes); },
            [held = cacheManager] {});
    }
    source_load_onComplete(_data);
}

void ResourceLoader::source_load_onComplete(const Bytes&) { onLoaded(); }

void ResourceLoader::onLoaded() {
    Console::println("loaded url = " + url + (_fromCache ? " (from cache)" : ""));
    Event event("complete");
    tell(event);
    // A listener may have caused a reset, which sets the manager to null.
    if (resourceManager) resourceManager->ended(*this, true);
}

void ResourceLoader::onLoadFailed() {
    const std::string text = "resource load failed. url = " + url;
    Console::println(text, LogType::ERROR);
    ErrorEvent event("error", text);
    tell(event);
    if (resourceManager) resourceManager->ended(*this, false);
}

/// Deletes the damaged or unreadable copy from the cache and downloads the file.
void ResourceLoader::fetchAnew() {
    Console::println("the cached copy is damaged, downloading again: " + _requestedUrl, LogType::WARNING);
    cacheManager->deleteResource(_requestedUrl);
    url = _requestedUrl;
    _fromCache = false;
    fetch();
}

void ResourceLoader::failDamaged() {
    if (_fromCache) return fetchAnew();
    // the worker's callback deletes the entry, because the worker may still be writing it
    if (cacheManager)
        Runtime::current().worker->add(
            [] {}, [cache = cacheManager, key = _requestedUrl] { cache->deleteResource(key); });
    onLoadFailed();
}

void ResourceLoader::unload() {
    Console::println("unloaded " + name + ", url = " + url);
    Event event("unload");
    tell(event);
}

void ResourceLoader::run(std::function<void()> work, std::function<void()> then) {
    // The reference keeps the loader alive while the work runs, and the number shows whether it
    // still serves the same request. Work started at _use 3 is ignored once reset() has made it 4.
    Runtime::current().worker->add(std::move(work), [self = Ref(this), use = _use, then = std::move(then)] {
        if (self->_use == use) then();
    });
}

}
