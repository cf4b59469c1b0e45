/*
 * Ties the full names that layouts use to the component classes, in one function that fills the
 * registry it is given.
 */
#include "views/scene/display/actions/register.h"

#include "views/scene/display/actions/ClipActions.h"
#include "views/scene/display/actions/LightActions.h"
#include "views/scene/display/actions/MotionActions.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/QueueAction.h"

namespace dunmire {

void registerActions(ClassRegistry& registry) {
    // For the classes with a staticType() at hand, such as QueueAction and ParticleAction, the
    // name built here equals the one given there; a renamed class needs both changed.
    const std::string package = "views.scene.display.actions.";
    registry.add<BaseAction>(package + "BaseAction");
    registry.add<QueueAction>(package + "QueueAction");
    registry.add<ParticleAction>(package + "ParticleAction");
    registry.add<RotationAction>(package + "RotationAction");
    registry.add<SwingAction>(package + "SwingAction");
    registry.add<ShakeAction>(package + "ShakeAction");
    registry.add<BounceAction>(package + "BounceAction");
    registry.add<MarchAction>(package + "MarchAction");
    registry.add<MobileAction>(package + "MobileAction");
    registry.add<LoopMobileAction>(package + "LoopMobileAction");
    registry.add<GhostAction>(package + "GhostAction");
    registry.add<LightAction>(package + "LightAction");
    registry.add<TwinklingAction>(package + "TwinklingAction");
    registry.add<ColorLightAction>(package + "ColorLightAction");
    registry.add<ChangeColorAction>(package + "ChangeColorAction");
    registry.add<DelayPlayClip>(package + "DelayPlayClip");
    registry.add<PlayClipAction>(package + "PlayClipAction");
    // This one lies a level deeper: its full name is
    // "views.scene.display.actions.lobby.LobbyCrowAction", so the prefix alone isn't enough.
    registry.add<LobbyCrowAction>(package + "lobby.LobbyCrowAction");
}

}
