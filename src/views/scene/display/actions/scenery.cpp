/*
 * Starts and stops the moving parts of a layout, choosing by the object's class how each is
 * driven. Clips and particle systems are added to the engine's scheduler and removed again here,
 * while components take care of themselves.
 */
#include "views/scene/display/actions/scenery.h"

#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Particles.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

namespace {
/// A copy that holds the children, because a component may remove itself when it starts.
std::vector<Ref<DisplayObject>> childrenOf(Sprite* root) {
    if (!root) return {};
    return {root->children().begin(), root->children().end()};
}
}

void startMotion(DisplayObject& object) {
    Scheduler& scheduler = Engine::current().scheduler();
    if (auto* clip = dynamic_cast<Clip*>(&object)) {
        scheduler.add(clip);
        clip->play();
    } else if (auto* action = dynamic_cast<BaseAction*>(&object)) {
        action->start();
    } else if (auto* particles = dynamic_cast<ParticleSystem*>(&object)) {
        scheduler.add(particles);
        particles->start();
    }
}

void stopMotion(DisplayObject& object) {
    Scheduler& scheduler = Engine::current().scheduler();
    if (auto* clip = dynamic_cast<Clip*>(&object)) {
        scheduler.remove(clip);
        clip->stop();
    } else if (auto* action = dynamic_cast<BaseAction*>(&object)) {
        // close() and not stop(): a queue goes back to its first step, and a particle component
        // disposes of its system.
        action->close();
    } else if (auto* particles = dynamic_cast<ParticleSystem*>(&object)) {
        scheduler.remove(particles);
        // The argument also clears the particles still in flight.
        particles->stop(true);
    }
}

void startScenery(Sprite* root) {
    for (const auto& child : childrenOf(root)) startMotion(*child);
}

void stopScenery(Sprite* root) {
    for (const auto& child : childrenOf(root)) stopMotion(*child);
}

void startActions(DisplayObject* object) {
    // The search ends at a component, whose own children aren't visited from here. A null object
    // has no children and starts nothing.
    if (auto* action = dynamic_cast<BaseAction*>(object)) return action->start();
    for (const auto& child : childrenOf(dynamic_cast<Sprite*>(object))) startActions(child.get());
}

}
