#pragma once
#include "orvo/engine/StepRunner.h"
#include "orvo/scene/ILoadingContext.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class BundleResourceLoader;
struct ProgressEvent;

/// Loads bundles one after another behind a loading screen, which is its child "loading", and shows the
/// progress. Dispatches "complete" when all bundles are loaded and the bar has reached its end, and
/// "fatalError" if one fails.
class BundleLoaderContext : public Context {
public:
    /// `context` must be an ILoadingContext. The bar starts at baseProgress.
    explicit BundleLoaderContext(Ref<Context> context, double baseProgress = 0);

    ILoadingContext* loadingContext() const;
    BundleResourceLoader* loader() const { return _loader.get(); } ///< loader of the current bundle
    double progressValue() const;                                  ///< 0 until the loading screen is created
    void setProgressValue(double value);

    /// `host` is the prefix of all URLs in the bundle.
    void addLoadData(const std::string& name, std::string url, const std::string& host = {});
    void startLoadData();
    void closeLoadingContext();

    void open(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

private:
    struct Bundle {
        std::string name, url, host;
    };
    void loadNext();
    void complete();
    void stop();
    void detach();
    void move(double target, double seconds, std::function<void()> onComplete = {});
    void loader_onComplete();
    void loader_onProgress(ProgressEvent& event);
    void loader_onError();

    const double _baseProgress;
    std::vector<Bundle> _list;
    size_t _count = 0; ///< number of bundles that were started
    Ref<BundleResourceLoader> _loader;
    Scheduler::Id _tween = 0;
    StepRunner _steps;
    StepRunner::Done _done;
};

}
