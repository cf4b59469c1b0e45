#include "views/scene/display/actions/register.h"

#include "views/scene/display/actions/RotationAction.h"

namespace dunmire {

void registerActions(ClassRegistry& registry) {
    registry.add<BaseAction>("views.scene.display.actions.BaseAction");
    registry.add<RotationAction>("views.scene.display.actions.RotationAction");
}

}
