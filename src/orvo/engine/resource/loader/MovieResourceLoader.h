#pragma once
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// Registers classes that layouts and tables name later. The file contains no code, only the name of a package
/// that is linked into the program (see Runtime::modules); any other content fails the load. The game has no
/// such package, because it registers all its classes at the start. So content can't bring code.
class MovieResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::MovieResourceLoader";

protected:
    void source_load_onComplete(const Bytes& data) override;
};

}
