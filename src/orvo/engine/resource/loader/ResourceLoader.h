#pragma once
#include "base/Event.h"
#include "orvo/engine/EngineEvents.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>

namespace dunmire {

class HttpJob;
class IResourceCacheManager;
class ResourceManager;
struct HttpAnswer;

/// A downloaded file; shared with decoders on other threads.
using Bytes = std::shared_ptr<const std::string>;

/// A request to load or unload a resource. This base class loads the bytes of a file.
///
/// The caller may use it until it dispatches "clear"; then its listeners are removed and it is reused for
/// another request. Events: "open" when loading starts, "progress", "complete", "error", "clear". Derived
/// classes override source_load_onComplete(), which converts the bytes to the stored value, and unload().
class ResourceLoader : public EventDispatcher {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ResourceLoader";
    ResourceLoader();
    ~ResourceLoader() override;

    std::string name;   ///< the name under which the result is stored
    std::string url;    ///< the requested URL; after the start, the URL or file that is really loaded
    std::string type;   ///< the file extension that selected this loader's class
    std::string bundle; ///< name of the bundle that requested this resource, or empty
    bool throwErrorOnFailed = true; ///< false if the caller handles a failure itself
    bool forUnload = false, clearUrl = false;

    /// The file's bytes; only valid while "complete" is dispatched.
    const Bytes& data() const { return _data; }

    // --- for the resource manager and for derived classes
    ResourceManager* resourceManager = nullptr;
    Ref<IResourceCacheManager> cacheManager;
    virtual void start();
    virtual void reset();
    /// The URL to load from; a relative URL is below the manager's root path.
    virtual std::string getFullPath() const;
    virtual void load();
    virtual void unload();
    const std::string& requestedUrl() const { return _requestedUrl; }

protected:
    virtual void onProgress(ProgressEvent& event) { tell(event); }
    /// Converts and stores the bytes. Must call onLoaded() or onLoadFailed() once, now or later.
    virtual void source_load_onComplete(const Bytes& data);
    virtual void onLoaded();
    virtual void onLoadFailed();
    void tell(Event& event); ///< dispatches an event; an exception in a listener is logged
    /// Call this if the bytes are invalid. If they came from the cache, the file is downloaded again; otherwise
    /// the load fails and the cached copy is deleted.
    void failDamaged();
    /// Calls `work` on another thread, then `then` with its result between two frames, unless this load has
    /// ended by then. `work` must not contain Refs or Values that are used elsewhere.
    template <typename Work, typename Then>
    void beside(Work work, Then then) {
        auto result = std::make_shared<std::optional<std::invoke_result_t<Work>>>();
        run([work = std::move(work), result] { *result = work(); },
            [this, then = std::move(then), result] {
                // no result means that the work has thrown, usually because there was not enough memory
                if (*result)
                    then(std::move(**result));
                else
                    failDamaged();
            });
    }

private:
    friend class ResourceManager;
    void fetch();
    void fetchAnew();
    void arrived(HttpAnswer& answer);
    void run(std::function<void()> work, std::function<void()> then);

    std::string _pool; ///< class name under which the manager keeps this loader for reuse
    Bytes _data;
    std::string _requestedUrl;
    Ref<HttpJob> _job;
    unsigned _use = 0; ///< incremented by reset(), so that work of an earlier request is ignored
    bool _fromCache = false;
};

}
