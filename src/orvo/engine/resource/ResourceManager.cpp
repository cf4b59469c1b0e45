/*
 * Runs requests to load and unload files and keeps the results by name. load() and unload() take a
 * loader from a pool and queue it; a timer then calls pass(), which starts requests in order while
 * slots are free. A load ends in ended(), an unload within runUnload(), and both free the slot,
 * return the loader to its pool and schedule the next pass. Since loaders are reused, a caller
 * must not rely on one after its request has ended.
 */
#include "orvo/engine/resource/ResourceManager.h"

#include "base/Guard.h"
#include "base/Loose.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/IResourceCacheManager.h"
#include "orvo/engine/resource/loader/BundleResourceLoader.h"
#include "orvo/engine/resource/loader/DataResourceLoader.h"
#include "orvo/engine/resource/loader/ImageResourceLoader.h"
#include "orvo/engine/resource/loader/MovieResourceLoader.h"
#include "orvo/engine/resource/loader/ZipResourceLoader.h"
#include "orvo/utils/getDictionaryKeys.h"
#include "orvo/utils/getFilenameExtension.h"

namespace dunmire {

namespace {

// The URL table is stored in _data under this name, so clear() drops it with the other data, and
// setData() with this key would replace it.
constexpr const char* URL_TABLE = "__resource";
const Value nothing;

bool startsWithAny(std::string_view url, std::initializer_list<std::string_view> beginnings) {
    return std::ranges::any_of(beginnings,
                               [&](std::string_view beginning) { return url.starts_with(beginning); });
}

}

ResourceManager::ResourceManager(std::string rootPath)
    : _rootPath(std::move(rootPath)), _timers(Runtime::current().engine.timers()) {
    registerResourceLoader<XMLResourceLoader>("xml");
    registerResourceLoader<JSONResourceLoader>("json");
    registerResourceLoader<MovieResourceLoader>("movie");
    registerResourceLoader<BundleResourceLoader>("bundle");
    for (const char* type : {"ctex", "jpg", "png", "bmp"}) registerResourceLoader<ImageResourceLoader>(type);
    for (const char* type : {"bone", "zip", "ta", "pa", "bf", "skel"})
        registerResourceLoader<TextureAtlasResourceLoader>(type);
    registerResourceLoader<CSVResourceLoader>("csv");
    registerResourceLoader<TSVResourceLoader>("tsv");
}

ResourceManager::~ResourceManager() {
    // loaders may outlive this manager, so remove their listeners and stop them
    for (const auto& list : {std::vector(_queue.begin(), _queue.end()), _running}) {
        for (const Ref<ResourceLoader>& loader : list) {
            loader->removeListeners();
            loader->reset();
        }
    }
}

// --- kinds and pools

void ResourceManager::registerResourceLoader(const std::string& type, Kind kind) {
    Console::println("registerResourceLoader , type = " + type + " , loader = " + kind.name, LogType::INFO);
    // A later registration replaces the class for an extension. Idle loaders of the old class stay
    // in their own pool and don't mix with the new ones.
    _kinds[type] = std::move(kind);
}

Ref<ResourceLoader> ResourceManager::take(const std::string& type) {
    auto known = _kinds.find(type);
    // An extension that isn't registered gets the plain loader.
    const Kind raw{ResourceLoader::CLASS, [] { return make<ResourceLoader>(); }};
    const Kind& kind = known == _kinds.end() ? raw : known->second;
    // Pools go by class, not by extension: a loader that has served "png" may serve "jpg" next, so
    // its type is set each time.
    auto& pool = _pools[kind.name];
    Ref<ResourceLoader> loader;
    if (pool.empty()) {
        loader = kind.make();
        loader->_pool = kind.name;
    } else {
        loader = std::move(pool.back());
        pool.pop_back();
    }
    loader->type = type;
    return loader;
}

void ResourceManager::restore(const Ref<ResourceLoader>& loader) {
    loader->reset();
    auto& pool = _pools[loader->_pool];
    // A loader listed twice would be handed out for two requests at once.
    if (std::ranges::find(pool, loader) != pool.end()) return Console::println("duplicate restore loader");
    pool.push_back(loader);
}

// --- requests

std::string ResourceManager::absolute(const std::string& url) const {
    return isRelativePath(url) ? _rootPath + url : url;
}

bool ResourceManager::isRelativePath(std::string_view url) {
    // The comparison is case-sensitive: "file:/a.png" is absolute, but "FILE:/a.png" would get the
    // root path in front.
    return !startsWithAny(url, {"https://", "http://", "app:/", "file:/"});
}

bool ResourceManager::isNativePath(std::string_view url) { return startsWithAny(url, {"app:/", "file:/"}); }

Ref<ResourceLoader> ResourceManager::load(const std::string& name, const std::string& url) {
    Ref<ResourceLoader> loader = take(getFilenameExtension(url));
    loader->name = name;
    loader->url = url;
    loader->resourceManager = this;
    // An entry that the table already has stays, even if this load uses another URL.
    if (!hasResourceUrl(name)) addResource(name, url);
    loader->cacheManager = cacheManager;
    _queue.push_back(loader);
    _kindOfName[name] = loader->type;
    Console::println("add load url = " + url, LogType::INFO);
    schedule(1);
    return loader;
}

Ref<ResourceLoader> ResourceManager::unload(const std::string& name, bool clearUrl) {
    // The extension of the last load selects the same class of loader for the removal. It is
    // forgotten here, so a second unload of the name gets the plain loader.
    auto kind = _kindOfName.extract(name);
    Ref<ResourceLoader> request = take(kind ? kind.mapped() : std::string());
    request->name = name;
    request->url = getResourceUrl(name);
    request->resourceManager = this;
    request->forUnload = true;
    request->clearUrl = clearUrl;
    _queue.push_back(request);
    Console::println("add unload " + name + ", url = " + request->url, LogType::INFO);
    schedule(1);
    return request;
}

bool ResourceManager::isUnloading(std::string_view name) const {
    return std::ranges::any_of(
        _queue, [name](const auto& request) { return request->forUnload && request->name == name; });
}

void ResourceManager::clear() {
    const auto waiting = std::exchange(_queue, {});
    for (const Ref<ResourceLoader>& loader : waiting) {
        // Bundles are dropped while the waiting loaders still have their fields, since restore()
        // resets them. If several entries belong to one bundle, the later calls find it gone and
        // do nothing.
        if (!loader->bundle.empty()) dropBundle(loader->bundle);
    }
    for (const Ref<ResourceLoader>& loader : waiting) restore(loader);
    // running loads go on and store their results into the new table
    auto dropped = std::exchange(_data, {});
}

/// Drops a bundle that has lost an entry, because it could neither complete nor fail. Bundles around it are
/// dropped first, otherwise they would count it as loaded.
void ResourceManager::dropBundle(const std::string& name) {
    // The cast tells the bundle from another load that has the same name.
    auto bundle = std::ranges::find_if(_running, [&](const auto& loader) {
        return loader->name == name && dynamic_cast<BundleResourceLoader*>(loader.get());
    });
    if (bundle == _running.end()) return;
    // Keeps the loader alive after the erase. The erase must come before the recursion, which
    // changes _running too and would invalidate the iterator.
    Ref<ResourceLoader> loader = *bundle;
    _running.erase(bundle);
    if (!loader->bundle.empty()) dropBundle(loader->bundle);
    freeSlot(*loader);
    restore(loader);
}

// A bundle that waits for its entries holds no slot and doesn't count by itself; its queued
// entries and those with a slot do.
bool ResourceManager::isBusy() const { return !_queue.empty() || !_slots.empty(); }

void ResourceManager::schedule(double milliseconds) {
    _timers.after(milliseconds, [this] { pass(); });
}

// Does nothing for a loader without a slot, so a bundle can free its slot after the manifest and
// again at its end.
void ResourceManager::freeSlot(const ResourceLoader& loader) { std::erase(_slots, &loader); }

void ResourceManager::pass() {
    // With five requests and a limit of 3, three loads start and the others wait until a slot is
    // free. A limit of 0 starts nothing, and a raised limit takes effect at the next pass.
    while (!_queue.empty() && int(_slots.size()) < _maxLoadCount) {
        Ref<ResourceLoader> loader = std::move(_queue.front());
        _queue.pop_front();
        // The slot is taken before the loader runs, so that a nested pass() from loader_onBundle()
        // sees the right count.
        _slots.push_back(loader.get());
        loader->start();
        if (loader->forUnload) {
            runUnload(loader);
        } else {
            loader->on("bundle", this, &ResourceManager::loader_onBundle);
            // Listed before load() is called, so that ended() finds the loader even if the load
            // ends at once.
            _running.push_back(loader);
            loader->load();
        }
    }
}

/// Frees the bundle's slot when its manifest is loaded, so that its entries can use all slots.
void ResourceManager::loader_onBundle(Event& event) {
    freeSlot(static_cast<ResourceLoader&>(*event.target()));
    pass();
}

void ResourceManager::ended(ResourceLoader& ended, bool success) {
    // _running may hold the last other reference, and the loader is still needed after the erase.
    Ref<ResourceLoader> loader(&ended);
    freeSlot(*loader);
    std::erase(_running, loader);
    if (success) {
        restore(loader);
    } else {
        if (loader->bundle.empty() && loader->throwErrorOnFailed && onFailed)
            guarded([&] { onFailed(loader->url); });
        // After a failure the loader keeps its fields for another millisecond before it is reset;
        // until then the timer's function keeps it alive.
        _timers.after(1, [this, loader] { restore(loader); });
    }
    // The next requests start from a timer, not inside the call of the loader that has just ended.
    schedule(0);
}

void ResourceManager::runUnload(const Ref<ResourceLoader>& request) {
    const std::string name = request->name, url = request->url;
    // A copy, because the loop erases from _running.
    const auto running = _running;
    for (const Ref<ResourceLoader>& loader : running) {
        // A load is cancelled if both name and URL match: with the root path "app:/", the table's
        // "a.png" matches a requested "app:/a.png". Without a URL in the table nothing is
        // cancelled. A load queued after this request is still in _queue and isn't affected.
        if (loader->name != name || url.empty() || loader->requestedUrl() != absolute(url)) continue;
        std::erase(_running, loader);
        freeSlot(*loader);
        restore(loader);
    }
    request->unload();
    if (request->clearUrl) removeResourceUrl(name);
    freeSlot(*request);
    restore(request);
    schedule(0);
}

// --- stored data

void ResourceManager::setData(const std::string& key, Value data) {
    if (!truthy(data)) {
        // The extracted node lives until the return, so the old value is destroyed when the map no
        // longer contains it.
        auto old = _data.extract(key);
        return;
    }
    Value& place = _data[key];
    if (!place.isNone())
        Console::println("Warning!! ResourceManager has this data, name = " + key, LogType::WARNING);
    // the old value is destroyed last, because its destructor may read stored data
    std::swap(place, data);
}

const Value& ResourceManager::getData(std::string_view key) const {
    auto known = _data.find(std::string(key));
    // The reference points into the map. It survives the adding of other names, but not the
    // removal of this one, so copy the value if it is needed for longer.
    return known == _data.end() ? nothing : known->second;
}

bool ResourceManager::hasData(std::string_view key) const { return _data.contains(std::string(key)); }

Value ResourceManager::getDataRow(std::string_view key, std::string_view field) const {
    // A row of 0, false or empty text counts as missing here, while hasDataRow() just asks for the
    // field.
    const Value& row = getData(key)[field];
    if (truthy(row)) return row;
    Console::println(fmt::format("no data: {}::{}", key, field), LogType::WARNING);
    return {};
}

bool ResourceManager::hasDataRow(std::string_view key, std::string_view field) const {
    return getData(key).has(field);
}

std::vector<std::string> ResourceManager::getDataNames(std::string_view prefix) const {
    return getDictionaryKeys(_data, prefix);
}

// --- URLs

Value ResourceManager::resource() {
    // Creates the table on first use, and replaces anything under this name that isn't an object.
    // Callers write through the returned Value, so it must refer to the stored object, not to a
    // copy.
    Value& table = _data[URL_TABLE];
    if (!table.isObject()) table = Value::object();
    return table;
}

void ResourceManager::addResource(const std::string& name, Value url) { resource().set(name, std::move(url)); }

void ResourceManager::appendResourceUrl(const Value& resource) {
    Value table = this->resource();
    for (const auto& [name, url] : resource.entries()) {
        if (truthy(table[name]))
            Console::println("Warning!! this resource has exists, name = " + name, LogType::WARNING);
        // The new URL replaces an old one, unlike in load(), which keeps an existing entry.
        table.set(name, url);
    }
}

void ResourceManager::removeResourceUrl(const Value& resource) {
    Value table = this->resource();
    auto remove = [&](const std::string& name) {
        Console::println("remove resource url : " + name);
        table.remove(name);
    };
    if (resource.isText()) remove(resource.text());
    // collect the names first, because the argument may be the table itself
    for (const std::string& name : getDictionaryKeys(resource.entries())) remove(name);
}

// The next call of resource() begins with an empty table.
void ResourceManager::clearResourceUrl() { auto dropped = _data.extract(URL_TABLE); }

// An entry with an empty text counts as present, so load() doesn't replace it.
bool ResourceManager::hasResourceUrl(std::string_view key) const { return !getData(URL_TABLE)[key].isNone(); }

std::string ResourceManager::getResourceUrl(std::string_view key) const {
    return parseUrl(getData(URL_TABLE)[key]);
}

std::string ResourceManager::parseUrl(const Value& entry) {
    if (!entry.isObject()) return entry.text();
    const std::string& locale = Runtime::current().locale;
    // For the locale "pt_BR" the keys are tried in the order "pt_BR", "pt", "default". Without an
    // underscore, find() returns npos and the whole locale serves as the language.
    const std::string language = locale.substr(0, locale.find('_'));
    for (const std::string& key : {locale, language}) {
        // An empty text is skipped like a missing one, so the next key gets its turn.
        if (truthy(entry[key])) return entry[key].text();
    }
    return entry["default"].text();
}

}
