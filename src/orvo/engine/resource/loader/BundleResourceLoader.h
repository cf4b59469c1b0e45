#pragma once
#include "orvo/engine/resource/loader/DataResourceLoader.h"

#include <map>

namespace dunmire {

/// Loads all resources that a manifest lists, and completes when the last one is stored.
class BundleResourceLoader : public JSONResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::BundleResourceLoader";

    /// Prefix of all entries' URLs; set it right after load() has returned.
    std::string host;

    void reset() override;
    void unload() override;
    void addRequest() { ++_requestCount; }
    void addLoaded();
    int requestCount() const { return _requestCount; } ///< the manifest counts as one request
    int loadedCount() const { return _loadedCount; }

protected:
    /// Creates the loader of an entry; derived classes can override it.
    virtual Ref<ResourceLoader> create_loader(const std::string& name, const std::string& url);
    /// The manifest's own progress is not reported.
    void onProgress(ProgressEvent&) override {}
    void store(Value manifest) override;

private:
    struct Entry {
        std::string name, url;
    };
    /// The resources for a member of the manifest; an error if it can't be loaded.
    static Result<std::vector<Entry>> entries(const std::string& key, const Value& member);
    bool isOwn(const Entry& entry) const;
    void entry_onProgress(ProgressEvent& event);
    void entry_onComplete(Event& event);
    void entry_onError();
    void forget(ResourceLoader* entry);
    void report();

    std::map<ResourceLoader*, double> _progress; ///< progress of each loading entry, 0 to 1
    int _finished = 0;                           ///< number of entries that are loaded or failed
    int _loadedCount = 0, _requestCount = 1;
    int _depth = 0; ///< number of bundles that contain this one
};

}
