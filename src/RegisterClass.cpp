#include "RegisterClass.h"

#include "base/Class.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

/// Every theme, by its folder and its class; a name that a slot list doesn't mention costs nothing.
struct Theme {
    const char* name;
    Class::Factory make;
};
static const Theme THEMES[] = {
    {"halloween.HalloweenGame", makeTheme<class HalloweenGame>},
    {"hospital.HospitalGame", makeTheme<class HospitalGame>},
    {"hansel_and_gretel.HanselAndGretelGame", makeTheme<class HanselAndGretelGame>},
    {"creature.CreatureGame", makeTheme<class CreatureGame>},
    {"hyakki.HyakkiGame", makeTheme<class HyakkiGame>},
    {"dracula.DraculaGame", makeTheme<class DraculaGame>},
    {"abyss.AbyssGame", makeTheme<class AbyssGame>},
    {"medusa.MedusaGame", makeTheme<class MedusaGame>},
    {"ghost_metro.GhostMetroGame", makeTheme<class GhostMetroGame>},
    {"ghost_metro.GhostMetroBonusEffect", makeTheme<class GhostMetroBonusEffect>},
    {"dr_plague.DoctorPlagueGame", makeTheme<class DoctorPlagueGame>},
    {"dr_plague.DoctorPlagueEffect", makeTheme<class DoctorPlagueEffect>},
    {"christmas2.Christmas2Effect", makeTheme<class Christmas2Effect>},
    {"horseman.HorsemanGame", makeTheme<class HorsemanGame>},
    {"horseman.HorsemanEffect", makeTheme<class HorsemanEffect>},
};

void RegisterClass::registerAll(ClassRegistry& classes) {
    const std::string slots = "views.scene.contexts.casino.slots.";
    classes.add<SlotGame>(slots + "games.SlotGame");
    for (const Theme& theme : THEMES) classes.add(slots + "online.games." + theme.name, theme.make);
}

}
