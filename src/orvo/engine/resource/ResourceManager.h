#pragma once
#include "base/Timers.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

#include <deque>
#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

namespace dunmire {

/// Loads everything that the game loads, by name, and keeps what came of it: tables, manifests, pictures, the
/// table of addresses. The kind of a resource follows from the extension of its address.
///
/// Requests start in the order in which they were made, a few at a time, and never inside the call that makes
/// them: add the listeners to what load() returns.
class ResourceManager : public EventDispatcher {
public:
    explicit ResourceManager(std::string rootPath);
    ~ResourceManager() override;

    Ref<ResourceLoader> load(const std::string& name, const std::string& url);
    /// Frees what is stored under the name, and cancels the load that is about to store it.
    Ref<ResourceLoader> unload(const std::string& name, bool clearUrl = false);
    void clear(); ///< drops what waits, and all that is stored
    bool isBusy() const;
    int maxLoadCount() const { return _maxLoadCount; }
    void setMaxLoadCount(int value) { _maxLoadCount = value; }

    /// registerResourceLoader<JSONResourceLoader>("json")
    template <typename T>
    void registerResourceLoader(const std::string& type) {
        registerResourceLoader(type, {T::CLASS, [] { return Ref<ResourceLoader>(make<T>()); }});
    }

    const std::string& rootPath() const { return _rootPath; }
    static bool isRelativePath(std::string_view url);
    static bool isNativePath(std::string_view url);
    std::string absolute(const std::string& url) const;

    /// Told the address when a load fails that belongs to no bundle and whose caller doesn't deal with it
    /// himself.
    std::function<void(const std::string& url)> onFailed;
    Ref<IResourceCacheManager> cacheManager;

    // --- what is stored. None, false, 0, NaN and the empty text count as nothing: storing one removes the
    // name.
    void setData(const std::string& key, Value data);
    const Value& getData(std::string_view key) const;
    bool hasData(std::string_view key) const;
    /// None, and a line in the log, when there is no such row.
    Value getDataRow(std::string_view key, std::string_view field) const;
    bool hasDataRow(std::string_view key, std::string_view field) const;
    std::vector<std::string> getDataNames(std::string_view prefix = {}) const; ///< sorted, letter case aside

    // --- addresses by name; an entry is a text, or a text for each locale
    Value resource();
    void addResource(const std::string& name, Value url);
    void appendResourceUrl(const Value& resource);
    void removeResourceUrl(const Value& resource); ///< a name, or an object with names as keys
    void clearResourceUrl();
    bool hasResourceUrl(std::string_view key) const;
    std::string getResourceUrl(std::string_view key) const; ///< for the locale; empty when there is none
    static std::string parseUrl(const Value& entry);

private:
    struct Kind {
        std::string name;
        std::function<Ref<ResourceLoader>()> make;
    };
    void registerResourceLoader(const std::string& type, Kind kind);

    friend class ResourceLoader;
    /// A load has come to its end, and its listeners know.
    void ended(ResourceLoader& loader, bool success);

    Ref<ResourceLoader> take(const std::string& type);
    void restore(const Ref<ResourceLoader>& loader);
    void schedule(double milliseconds);
    void pass();
    void runUnload(const Ref<ResourceLoader>& request);
    void freeSlot(const ResourceLoader& loader);
    void dropBundle(const std::string& name);
    void loader_onBundle(Event& event);

    std::string _rootPath;
    int _maxLoadCount = 3;
    std::map<std::string, Kind> _kinds;                             ///< by extension
    std::map<std::string, std::vector<Ref<ResourceLoader>>> _pools; ///< by class
    std::unordered_map<std::string, std::string> _kindOfName;       ///< extension of the last load under it
    std::unordered_map<std::string, Value> _data;
    std::deque<Ref<ResourceLoader>> _queue;
    std::vector<Ref<ResourceLoader>> _running;
    std::vector<const ResourceLoader*> _slots; ///< who holds one
    TimerScope _timers;
};

}
