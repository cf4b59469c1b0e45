#pragma once
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// Makes classes known that data names later. No code comes over the network: the file holds the name of a
/// package that is linked into the program (see Runtime::modules), and anything else fails.
class MovieResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::MovieResourceLoader";

protected:
    void source_load_onComplete(const Bytes& data) override;
};

}
