#include "ExternalAPI.h"

#include "scene/Engine.h"

namespace dunmire {

struct ExternalAPI::State {};

ExternalAPI::ExternalAPI() = default;
ExternalAPI::~ExternalAPI() = default;

void ExternalAPI::exitApp() { Engine::current().platform().device->exit(); }

}
