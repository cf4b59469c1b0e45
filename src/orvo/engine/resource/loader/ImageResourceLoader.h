#pragma once
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// A single picture; a compressed texture is stored as it came. A name that has a picture keeps it.
class ImageResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ImageResourceLoader";
    void unload() override;

protected:
    void source_load_onComplete(const Bytes& data) override;
};

}
