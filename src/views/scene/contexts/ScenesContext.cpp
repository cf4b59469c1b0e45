#include "views/scene/contexts/ScenesContext.h"

#include "Qel.h"
#include "scene/Clip.h"
#include "scene/Particles.h"
#include "scene/Sprite.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

namespace {
/// A copy that holds them: a component may take itself out when it starts.
std::vector<Ref<DisplayObject>> childrenOf(Sprite* root) {
    if (!root) return {};
    return {root->children().begin(), root->children().end()};
}
}

void ScenesContext::onOpened() {
    for (const auto& child : childrenOf(root())) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            Qel::scheduler().add(clip);
            clip->play();
        } else if (auto* action = dynamic_cast<BaseAction*>(child.get())) {
            action->start();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            Qel::scheduler().add(particles);
            particles->start();
        }
    }
}

void ScenesContext::onClosed() {
    for (const auto& child : childrenOf(root())) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            Qel::scheduler().remove(clip);
            clip->stop();
        } else if (auto* action = dynamic_cast<BaseAction*>(child.get())) {
            action->close();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            Qel::scheduler().remove(particles);
            particles->stop(true);
        }
    }
}

}
