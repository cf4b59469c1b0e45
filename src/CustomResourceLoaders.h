#pragma once
#include "orvo/engine/resource/loader/BundleResourceLoader.h"

namespace dunmire {

/// Bundles whose fonts may have come with the program.
class CustomBundleResourceLoader : public BundleResourceLoader {
public:
    static constexpr const char* CLASS = "CustomBundleResourceLoader";

protected:
    Ref<ResourceLoader> create_loader(const std::string& name, const std::string& url) override;
};

/// Sounds; those of some machines may have come with the program.
class CustomMp3ResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "CustomMp3ResourceLoader";
    std::string getFullPath() const override;
};

}
