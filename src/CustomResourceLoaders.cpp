#include "CustomResourceLoaders.h"

#include "scene/Engine.h"

#include <initializer_list>

namespace dunmire {

/// The address of the file in the program's own folder, or none if the program has no such file. Parent folders
/// in the address are refused.
static std::string packaged(std::string_view url, std::initializer_list<std::string_view> folders) {
    if (std::ranges::none_of(folders, [&](auto folder) { return url.starts_with(folder); })) return {};
    Files& files = *Engine::current().platform().files;
    auto path = Files::inside(files.package(), url.substr(0, url.find('?')));
    return path && files.exists(*path) ? Files::url(*path) : std::string();
}

Ref<ResourceLoader> CustomBundleResourceLoader::create_loader(const std::string& name, const std::string& url) {
    const std::string own = packaged(url, {"font/"});
    if (own.empty()) return BundleResourceLoader::create_loader(name, url);
    // the address of a local file is complete, so the download host must not be put before it
    const std::string kept = std::exchange(host, {});
    Ref<ResourceLoader> loader = BundleResourceLoader::create_loader(name, own);
    host = kept;
    return loader;
}

std::string CustomMp3ResourceLoader::getFullPath() const {
    const std::string own =
        packaged(url, {"slots/online/amusement_park/", "slots/online/farm/", "slots/online/zombie3/"});
    return own.empty() ? ResourceLoader::getFullPath() : own;
}

}
