#pragma once
#include "base/Timers.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

#include <deque>
#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

namespace dunmire {

/// Loads the game's files and stores the results by name: tables, manifests, pictures, the table of URLs. The
/// extension of a URL decides which loader is used.
///
/// Requests start in the order of the calls, a few at a time, and never within load(). So add listeners to the
/// loader that load() returns.
class ResourceManager : public EventDispatcher {
public:
    explicit ResourceManager(std::string rootPath);
    ~ResourceManager() override;

    Ref<ResourceLoader> load(const std::string& name, const std::string& url);
    /// Removes the stored resource, and cancels a running load of the same name.
    Ref<ResourceLoader> unload(const std::string& name, bool clearUrl = false);
    bool isUnloading(std::string_view name) const; ///< a request to remove the resource still waits
    void clear();                                  ///< drops all waiting requests and all stored data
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

    /// Called with the URL if a load fails, unless it belongs to a bundle or its throwErrorOnFailed is false.
    std::function<void(const std::string& url)> onFailed;
    Ref<IResourceCacheManager> cacheManager;

    // --- stored data. Storing none, false, 0, NaN or an empty text removes the name.
    void setData(const std::string& key, Value data);
    const Value& getData(std::string_view key) const;
    bool hasData(std::string_view key) const;
    /// The row, or an empty value and a warning in the log if there is none.
    Value getDataRow(std::string_view key, std::string_view field) const;
    bool hasDataRow(std::string_view key, std::string_view field) const;
    /// Names of stored data that begin with the prefix, sorted without regard to letter case
    std::vector<std::string> getDataNames(std::string_view prefix = {}) const;

    // --- URLs by name; an entry is a text, or an object with a text for each locale
    Value resource();
    void addResource(const std::string& name, Value url);
    void appendResourceUrl(const Value& resource);
    void removeResourceUrl(const Value& resource); ///< `resource` is a name, or an object with names as keys
    void clearResourceUrl();
    bool hasResourceUrl(std::string_view key) const;
    std::string getResourceUrl(std::string_view key) const; ///< URL for the current locale, or empty
    static std::string parseUrl(const Value& entry);

private:
    struct Kind {
        std::string name;
        std::function<Ref<ResourceLoader>()> make;
    };
    void registerResourceLoader(const std::string& type, Kind kind);

    friend class ResourceLoader;
    /// Called by a loader after it has dispatched "complete" or "error".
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
    std::map<std::string, Kind> _kinds;                             ///< loader classes by file extension
    std::map<std::string, std::vector<Ref<ResourceLoader>>> _pools; ///< unused loaders by class name
    std::unordered_map<std::string, std::string> _kindOfName; ///< extension of the last load with this name
    std::unordered_map<std::string, Value> _data;
    std::deque<Ref<ResourceLoader>> _queue;
    std::vector<Ref<ResourceLoader>> _running;
    std::vector<const ResourceLoader*> _slots; ///< loaders that hold a slot
    TimerScope _timers;
};

}
