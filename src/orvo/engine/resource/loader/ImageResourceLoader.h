#pragma once
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// Loads a picture; a compressed texture is stored unchanged. If the name already has a picture, that one
/// stays.
class ImageResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ImageResourceLoader";
    void unload() override;

protected:
    void source_load_onComplete(const Bytes& data) override;
};

}
