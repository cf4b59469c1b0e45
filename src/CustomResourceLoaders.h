#pragma once
#include "orvo/engine/resource/loader/BundleResourceLoader.h"

namespace dunmire {

/// Loads bundles. Their fonts can also lie in the program's own folder.
class CustomBundleResourceLoader : public BundleResourceLoader {
public:
    static constexpr const char* CLASS = "CustomBundleResourceLoader";

protected:
    Ref<ResourceLoader> create_loader(const std::string& name, const std::string& url) override;
};

/// Loads sounds. Those of some machines can also lie in the program's own folder.
class CustomMp3ResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "CustomMp3ResourceLoader";
    std::string getFullPath() const override;
};

}
