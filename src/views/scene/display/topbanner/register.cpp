/*
 * Hands the classes of the bar to the registry under their dotted names; SystemList and
 * UserInformation give the same strings in staticType(), and the two button families are added by
 * functions of their own.
 */
#include "views/scene/display/topbanner/register.h"

#include "views/scene/display/topbanner/BarButton.h"
#include "views/scene/display/topbanner/Menu.h"
#include "views/scene/display/topbanner/SwitchButton.h"
#include "views/scene/display/topbanner/SystemList.h"
#include "views/scene/display/topbanner/UserInformation.h"

namespace dunmire {

void registerTopBanner(ClassRegistry& registry) {
    registerBarButtons(registry);
    registerSwitchButtons(registry);
    registry.add<Menu>("views.scene.display.topbanner.Menu");
    registry.add<SystemList>("views.scene.display.topbanner.SystemList");
    registry.add<UserInformation>("views.scene.display.topbanner.UserInformation");
}

}
