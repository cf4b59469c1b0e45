#pragma once
#include "orvo/engine/resource/loader/DataResourceLoader.h"

#include <map>

namespace dunmire {

/// A manifest that names many resources: loads all of them, and completes when the last is stored.
class BundleResourceLoader : public JSONResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::BundleResourceLoader";

    /// Put before the address of every entry; set it right after load() has returned.
    std::string host;

    void reset() override;
    void unload() override;
    void addRequest() { ++_requestCount; }
    void addLoaded();
    int requestCount() const { return _requestCount; } ///< the manifest counts as one
    int loadedCount() const { return _loadedCount; }

protected:
    /// Every entry passes through here.
    virtual Ref<ResourceLoader> create_loader(const std::string& name, const std::string& url);
    /// Of the manifest itself nothing is told.
    void onProgress(ProgressEvent&) override {}
    void store(Value manifest) override;

private:
    struct Entry {
        std::string name, url;
    };
    /// What a member of the manifest stands for; an error when that can't be loaded.
    static Result<std::vector<Entry>> entries(const std::string& key, const Value& member);
    bool isOwn(const Entry& entry) const;
    void entry_onProgress(ProgressEvent& event);
    void entry_onComplete(Event& event);
    void entry_onError();
    void forget(ResourceLoader* entry);
    void report();

    std::map<ResourceLoader*, double> _progress; ///< of each entry that is on its way, 0 to 1
    int _finished = 0;                           ///< entries that are no longer on their way
    int _loadedCount = 0, _requestCount = 1;
    int _depth = 0; ///< how many bundles lie around this one
};

}
