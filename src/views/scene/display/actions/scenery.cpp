#include "views/scene/display/actions/scenery.h"

#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Particles.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

namespace {
/// A copy that holds them: a component may take itself out when it starts.
std::vector<Ref<DisplayObject>> childrenOf(Sprite* root) {
    if (!root) return {};
    return {root->children().begin(), root->children().end()};
}
}

void startScenery(Sprite* root) {
    Scheduler& scheduler = Engine::current().scheduler();
    for (const auto& child : childrenOf(root)) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            scheduler.add(clip);
            clip->play();
        } else if (auto* action = dynamic_cast<BaseAction*>(child.get())) {
            action->start();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            scheduler.add(particles);
            particles->start();
        }
    }
}

void stopScenery(Sprite* root) {
    Scheduler& scheduler = Engine::current().scheduler();
    for (const auto& child : childrenOf(root)) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            scheduler.remove(clip);
            clip->stop();
        } else if (auto* action = dynamic_cast<BaseAction*>(child.get())) {
            action->close();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            scheduler.remove(particles);
            particles->stop(true);
        }
    }
}

}
