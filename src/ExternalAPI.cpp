#include "ExternalAPI.h"

#include "scene/DisplayObject.h"
#include "scene/Engine.h"

namespace dunmire {

struct ExternalAPI::State {};

ExternalAPI::ExternalAPI() = default;
ExternalAPI::~ExternalAPI() = default;

/// Until there is something to share with, its screens only end.
Ref<IProcess> ExternalAPI::createSnsShare(SnsShare share) {
    share.collectButton->setVisible(true);
    share.collectButton->listen(SceneEvent::TRIGGERED, [done = share.onComplete](Event&) {
        if (done) done();
    });
    return {};
}

void ExternalAPI::exitApp() { Engine::current().platform().device->exit(); }

}
