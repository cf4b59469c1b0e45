/*
 * Turns a manifest into one load per listed resource and completes when the manifest and its
 * entries are done. store() first converts the members to names and URLs and starts loads through
 * create_loader() only if no member is faulty, so a bad manifest starts nothing. _requestCount
 * begins at 1 for the manifest itself, and addLoaded() ends the bundle when _loadedCount reaches
 * it. _progress holds the entries that are still running, and forget() detaches one of them. The
 * first entry that fails detaches the others and fails the bundle.
 */
#include "orvo/engine/resource/loader/BundleResourceLoader.h"

#include "base/Loose.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

namespace {

// The depth limit ends cycles that isOwn() can't see, such as two bundles that list each other.
constexpr int MOST_IN_SERIES = 10000, DEEPEST_BUNDLE = 32;

std::string withoutQuery(const std::string& url) { return url.substr(0, url.find('?')); }

}

// A member with a path is a numbered series. Under the key "a", the path "img/a", count 3 and type
// ".png" give a00 to a02 with the URLs img/a00.png to img/a02.png. Number 100 simply gets three
// digits, and a count of 0 or less gives no entries.
Result<std::vector<BundleResourceLoader::Entry>> BundleResourceLoader::entries(const std::string& key,
                                                                               const Value& member) {
    std::vector<Entry> all;
    if (member.isObject() && truthy(member["path"])) {
        const int count = toInt32(member["count"]);
        if (count > MOST_IN_SERIES) return Error{"\"count\" is too large: " + std::to_string(count)};
        if (count > 0 && member["type"].isNone()) return Error{"\"type\" is missing"};
        for (int i = 0; i < count; ++i) {
            const std::string number = fmt::format("{:02}", i);
            all.push_back({key + number, toText(member["path"]) + number + toText(member["type"])});
        }
        return all;
    }
    const std::string url = ResourceManager::parseUrl(member);
    if (url.empty()) return Error{"no URL"};
    all.push_back({key, url});
    return all;
}

// An entry that is the bundle itself would have to finish before the bundle can, so store() leaves
// it out. The entry's URL is made absolute first, because requestedUrl() is absolute too.
bool BundleResourceLoader::isOwn(const Entry& entry) const {
    return entry.name == name ||
           withoutQuery(resourceManager->absolute(host + entry.url)) == withoutQuery(requestedUrl());
}

void BundleResourceLoader::store(Value manifest) {
    Console::println("===================== bundle ====================", LogType::INFO);
    Console::println("name = " + name, LogType::INFO);
    std::vector<Entry> requested;
    std::string fault = manifest.isObject() ? "" : "the manifest is not an object";
    if (_depth >= DEEPEST_BUNDLE) fault = "too many nested bundles";
    for (const auto& [key, member] : manifest.entries()) {
        auto found = entries(key, member);
        if (!found) fault = key + ": " + found.error();
        if (!fault.empty()) break;
        for (Entry& entry : *found) {
            if (isOwn(entry))
                Console::println("bundle " + name + " contains itself: " + entry.name, LogType::WARNING);
            else
                requested.push_back(std::move(entry));
        }
    }
    if (!fault.empty()) {
        Console::println("bundle " + name + ": " + fault, LogType::ERROR);
        return failDamaged();
    }

    for (const Entry& entry : requested) create_loader(entry.name, entry.url);
    resourceManager->setData(name, manifest);
    Console::println("total = " + std::to_string(_requestCount), LogType::INFO);
    Console::println("=================== end bundle ===================", LogType::INFO);
    // The manifest counts itself only now. With three entries _requestCount is 4, so entries that
    // finish at once can't complete the bundle before all are requested. Without entries, 1 equals
    // 1 and the bundle completes here.
    addLoaded();
    Event event("bundle");
    tell(event);
}

Ref<ResourceLoader> BundleResourceLoader::create_loader(const std::string& name, const std::string& url) {
    addRequest();
    Ref<ResourceLoader> entry = resourceManager->load(name, host + url);
    entry->bundle = this->name;
    // The depth must be set before the inner bundle stores its manifest, because its store()
    // checks it.
    if (auto* inner = dynamic_cast<BundleResourceLoader*>(entry.get())) inner->_depth = _depth + 1;
    entry->on("progress", this, &BundleResourceLoader::entry_onProgress);
    entry->on("complete", this, &BundleResourceLoader::entry_onComplete);
    entry->on("error", this, &BundleResourceLoader::entry_onError);
    // "clear" means that the entry was unloaded before it arrived; count it as finished
    entry->on("clear", this, &BundleResourceLoader::entry_onComplete);
    _progress[entry.get()] = 0;
    return entry;
}

void BundleResourceLoader::entry_onProgress(ProgressEvent& event) {
    // Without a known total the last fraction stays, which also avoids a division by zero.
    if (event.total > 0) _progress[static_cast<ResourceLoader*>(event.target())] = event.loaded / event.total;
    report();
}

void BundleResourceLoader::report() {
    // With two entries finished, a third half loaded and four requests, listeners get 2.5 of 4.
    double loaded = _finished;
    for (const auto& [entry, fraction] : _progress) loaded += fraction;
    ProgressEvent event(loaded, _requestCount);
    tell(event);
}

void BundleResourceLoader::entry_onComplete(Event& event) {
    // This removes the "clear" listener too, so the reset that follows "complete" doesn't count
    // the entry a second time.
    forget(static_cast<ResourceLoader*>(event.target()));
    ++_finished;
    addLoaded();
}

void BundleResourceLoader::entry_onError() {
    while (!_progress.empty()) forget(_progress.begin()->first);
    onLoadFailed();
}

void BundleResourceLoader::forget(ResourceLoader* entry) {
    _progress.erase(entry);
    entry->off("progress", this, &BundleResourceLoader::entry_onProgress);
    entry->off("complete", this, &BundleResourceLoader::entry_onComplete);
    entry->off("error", this, &BundleResourceLoader::entry_onError);
    entry->off("clear", this, &BundleResourceLoader::entry_onComplete);
}

void BundleResourceLoader::addLoaded() {
    // Only the call that makes the counts equal ends the bundle, so addRequest() must come before
    // the addLoaded() that belongs to it.
    if (++_loadedCount == _requestCount) onLoaded();
}

void BundleResourceLoader::unload() {
    const std::string& locale = Runtime::current().locale;
    // The entries are worked out from the stored manifest and not from this loader's state, so
    // another loader object can unload the bundle. The base class clears the manifest, so it must
    // be called last.
    const Value manifest = resourceManager->getData(name);
    for (const auto& [key, member] : manifest.entries()) {
        const Value& url = !member.isObject()       ? member
                           : truthy(member[locale]) ? member[locale]
                                                    : member["default"];
        const bool clears = url.isText() && truthy(url);
        auto found = entries(key, member);
        if (!found) continue;
        for (const Entry& entry : *found) resourceManager->unload(entry.name, clears);
    }
    JSONResourceLoader::unload();
}

void BundleResourceLoader::reset() {
    while (!_progress.empty()) forget(_progress.begin()->first);
    host.clear();
    // The depth goes back to 0 because the reused loader may next load a bundle that no other
    // contains.
    _loadedCount = _finished = _depth = 0;
    _requestCount = 1;
    JSONResourceLoader::reset();
}

}
