/*
 * Loads a list of bundles one after another behind a loading screen and moves its progress from a
 * base value to 1. startLoadData() wakes the idle step runner, whose onIdle calls loadNext(); this
 * adds one step, and the loader's "complete" ends it through _done, which leads back to loadNext()
 * until the list is used up. Then "complete" is dispatched after a short delay, while a failed
 * bundle ends the run with "fatalError". Bundles have to be added before the start, because an
 * empty list starts nothing.
 */
#include "orvo/scene/contexts/BundleLoaderContext.h"

#include "base/Loose.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/loader/BundleResourceLoader.h"

namespace dunmire {

BundleLoaderContext::BundleLoaderContext(Ref<Context> context, double baseProgress)
    : _baseProgress(baseProgress) {
    addContext("loading", std::move(context));
    _steps.onIdle = [this] { loadNext(); };
}

ILoadingContext* BundleLoaderContext::loadingContext() const { return getContext<ILoadingContext>("loading"); }

double BundleLoaderContext::progressValue() const {
    return isCreated() && loadingContext() ? loadingContext()->progressValue() : 0;
}

void BundleLoaderContext::setProgressValue(double value) {
    if (isCreated() && loadingContext()) loadingContext()->setProgressValue(value);
}

void BundleLoaderContext::closeLoadingContext() {
    if (loadingContext()) loadingContext()->closeLoadingContext();
}

void BundleLoaderContext::open(const Value& args) {
    // This has no effect unless the context has been created by now, because setProgressValue()
    // ignores earlier calls.
    setProgressValue(_baseProgress);
    Context::open(args);
}

void BundleLoaderContext::dispose(const Value& args) {
    Context::dispose(args);
    stop();
}

void BundleLoaderContext::addLoadData(const std::string& name, std::string url, const std::string& host) {
    if (url.empty()) return;
    // a time stamp makes the URL unique, so that no cache on the way answers with an old manifest
    url += url.find('?') == url.npos ? "?t=" : "&t=";
    url += numberText(std::floor(Runtime::current().engine.platform().device->wallClock()));
    _list.push_back({name, std::move(url), host});
}

void BundleLoaderContext::startLoadData() {
    if (_list.empty()) return;
    _count = 0;
    detach();
    _steps.abandon();
    _steps.next();
}

void BundleLoaderContext::loadNext() {
    if (_count >= _list.size()) return complete();
    // From here on _count includes the bundle in progress, which loader_onProgress() relies on.
    // The step captures its own copy, independent of the list.
    const Bundle bundle = _list[_count++];
    _steps.add(bundle.name, [this, bundle](StepRunner::Done done) {
        Ref<ResourceLoader> loader = ORVO::resourceManager().load(bundle.name, bundle.url);
        loader->on("complete", this, &BundleLoaderContext::loader_onComplete);
        loader->on("progress", this, &BundleLoaderContext::loader_onProgress);
        loader->on("error", this, &BundleLoaderContext::loader_onError);
        loader->on("clear", this, &BundleLoaderContext::stop);
        _loader = Ref(dynamic_cast<BundleResourceLoader*>(loader.get()));
        if (_loader) _loader->host = bundle.host;
        _done = std::move(done);
    });
    _steps.next();
}

void BundleLoaderContext::loader_onComplete() {
    // The old listeners go first, because _done() can lead to the next bundle, which sets _loader
    // anew.
    detach();
    _done();
}

void BundleLoaderContext::loader_onProgress(ProgressEvent& event) {
    const double fraction = event.total > 0 ? event.loaded / event.total : 0;
    // With a base of 0.2 and the second of four bundles half loaded, the share is (2 - 1 + 0.5) /
    // 4 = 0.375 and the target 0.2 + 0.375 * 0.8 = 0.5. From a displayed 0.3 the move takes 0.02
    // s.
    const double share = (double(_count) - 1 + fraction) / double(_list.size());
    const double target = _baseProgress + share * (1 - _baseProgress);
    move(target, (target - progressValue()) * 0.1);
}

void BundleLoaderContext::loader_onError() {
    // stop() keeps the list, so startLoadData() can run it again from the first bundle.
    stop();
    dispatch("fatalError");
}

void BundleLoaderContext::complete() {
    _list.clear();
    stop();
    const double rest = (1 - progressValue()) * 0.1;
    // From a displayed 0.5, rest is 0.05: the bar takes 0.05 s to fill and "complete" follows 0.15
    // s later.
    move(1, rest, [this, wait = rest > 0.1 ? rest : rest + 0.1] {
        _tween = 0;
        // "complete" must be dispatched even if this screen is closed or disposed
        Runtime::current().engine.scheduler().after(wait, [self = Ref(this)] { self->dispatch("complete"); });
    });
}

void BundleLoaderContext::move(double target, double seconds, std::function<void()> onComplete) {
    // Two tweens at once would both set the progress. The new one starts at the displayed value,
    // so the bar doesn't jump.
    alive.cancel(_tween);
    _tween = alive.tween(progressValue(), target, [this](double value) { setProgressValue(value); },
                         {.seconds = seconds, .onComplete = std::move(onComplete)});
}

void BundleLoaderContext::detach() {
    // Clearing _loader first makes repeated calls harmless. The events below must match those that
    // loadNext() subscribes to.
    Ref<BundleResourceLoader> loader = std::exchange(_loader, nullptr);
    if (!loader) return;
    loader->off("complete", this, &BundleLoaderContext::loader_onComplete);
    loader->off("progress", this, &BundleLoaderContext::loader_onProgress);
    loader->off("error", this, &BundleLoaderContext::loader_onError);
    loader->off("clear", this, &BundleLoaderContext::stop);
}

void BundleLoaderContext::stop() {
    detach();
    _steps.abandon();
    alive.cancel(std::exchange(_tween, 0));
}

}
