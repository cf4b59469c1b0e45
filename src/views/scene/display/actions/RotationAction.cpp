/*
 * Turns the component by one quarter after another, each tween starting the next through turn()
 * when it completes.
 */
#include "views/scene/display/actions/RotationAction.h"

#include "base/Scheduler.h"
#include "scene/Engine.h"

#include <numbers>

namespace dunmire {

void RotationAction::start() {
    BaseAction::start();
    turn();
}

void RotationAction::turn() {
    const double quarter = std::numbers::pi / 2;
    // The goal is relative to the present rotation in radians, so the angle keeps growing or
    // falling. With _time 2 a full circle takes 8 seconds.
    Engine::current().scheduler().tween(this, {{"rotation", rotation() + (_isTurn ? -quarter : quarter)}},
                                        {.seconds = _time, .onComplete = [this] { turn(); }});
}

const Class& RotationAction::staticType() {
    static const Class type = Class("views.scene.display.actions.RotationAction", &BaseAction::staticType())
                                  .property<&RotationAction::isTurn, &RotationAction::setIsTurn>("_isTurn")
                                  .property<&RotationAction::time, &RotationAction::setTime>("_time");
    return type;
}

}
