#include "views/scene/contexts/ScenesContext.h"

#include "Qel.h"
#include "scene/Clip.h"
#include "scene/Particles.h"
#include "scene/Sprite.h"

namespace dunmire {

void ScenesContext::onOpened() {
    if (!root()) return;
    for (const auto& child : root()->children()) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            Qel::scheduler().add(clip);
            clip->play();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            Qel::scheduler().add(particles);
            particles->start();
        }
    }
}

void ScenesContext::onClosed() {
    if (!root()) return;
    for (const auto& child : root()->children()) {
        if (auto* clip = dynamic_cast<Clip*>(child.get())) {
            Qel::scheduler().remove(clip);
            clip->stop();
        } else if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
            Qel::scheduler().remove(particles);
            particles->stop(true);
        }
    }
}

}
