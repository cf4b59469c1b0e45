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

/// What was downloaded. Shared, since decoders read it on another thread.
using Bytes = std::shared_ptr<const std::string>;

/// One request to the resource manager, to load something or to unload it; this base loads raw bytes.
///
/// It belongs to the caller from load() or unload() until it dispatches "clear"; then it serves somebody else,
/// and all listeners are gone. Its events: "open" when its turn has come, "progress", "complete", "error",
/// "clear". A kind of resource overrides source_load_onComplete(), which turns the bytes into what is stored,
/// and unload().
class ResourceLoader : public EventDispatcher {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ResourceLoader";
    ResourceLoader();
    ~ResourceLoader() override;

    std::string name;               ///< under which the result is stored
    std::string url;                ///< as asked for; from the start of the load on, where the bytes come from
    std::string type;               ///< the file extension it was chosen for
    std::string bundle;             ///< the bundle that asked for it, if any
    bool throwErrorOnFailed = true; ///< false: whoever asked deals with a failure himself
    bool forUnload = false, clearUrl = false;

    /// The bytes, while "complete" is dispatched.
    const Bytes& data() const { return _data; }

    // --- for the manager and for kinds of resources
    ResourceManager* resourceManager = nullptr;
    Ref<IResourceCacheManager> cacheManager;
    virtual void start();
    virtual void reset();
    /// Where to load from: the url, below the manager's root path when it is relative.
    virtual std::string getFullPath() const;
    virtual void load();
    virtual void unload();
    const std::string& requestedUrl() const { return _requestedUrl; }

protected:
    virtual void onProgress(ProgressEvent& event) { tell(event); }
    /// Ends, now or later, in one onLoaded() or one onLoadFailed().
    virtual void source_load_onComplete(const Bytes& data);
    virtual void onLoaded();
    virtual void onLoadFailed();
    void tell(Event& event); ///< dispatches it; what a listener throws is logged
    /// The bytes don't hold what they should. A copy from the cache is replaced by a download; a download fails
    /// the load and leaves no copy.
    void failDamaged();
    /// Does `work` on another thread, and between two frames hands its result to `then`, unless this load has
    /// ended by that time. The work must hold nothing that is shared by Refs or Values.
    template <typename Work, typename Then>
    void beside(Work work, Then then) {
        auto result = std::make_shared<std::optional<std::invoke_result_t<Work>>>();
        run([work = std::move(work), result] { *result = work(); },
            [this, then = std::move(then), result] {
                // nothing came when the work has thrown, for want of memory mostly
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

    std::string _pool; ///< the manager's name for its class
    Bytes _data;
    std::string _requestedUrl;
    Ref<HttpJob> _job;
    unsigned _use = 0; ///< raised by reset, so that work of an earlier use is told apart
    bool _fromCache = false;
};

}
