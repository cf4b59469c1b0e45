/*
 * Fills a class registry with pairs of a dotted name and a way to create the object, so that other
 * code can ask for a screen, bonus game or effect by text. Fixed screens and menu contexts are
 * added one at a time, and the themes come from two tables that a loop walks through. Each full
 * name is a package prefix plus a short name. SlotManager looks names up when it reads the slot
 * lists, so registerAll must have run before SlotManager::registerSlots; a name that is not known
 * by then leaves the machine with its default or without an effect.
 */
#include "RegisterClass.h"

#include "base/Class.h"
#include "views/scene/contexts/casino/GameQuestContext.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/module/ISlotGameModule.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/contexts/casino/slots/games/VipTournamentContext.h"
#include "views/scene/contexts/casino/slots/popups/DailyBonusPopUp.h"
#include "views/scene/contexts/casino/slots/quest/QuestContext.h"
#include "views/scene/contexts/menu/AppStoreContext.h"
#include "views/scene/contexts/menu/GiftContext.h"
#include "views/scene/contexts/menu/MailBoxContext.h"
#include "views/scene/contexts/menu/RankContext.h"
#include "views/scene/contexts/menu/RotaryTableBonusContext.h"
#include "views/scene/contexts/menu/VipInformationContext.h"

namespace dunmire {

/// Registers every theme by its folder and class name. A class is created only if a slot list names it.
struct Theme {
    // The part of the name after the package prefix: folder, dot, class. Neither half can be
    // worked out from the other: the folder dr_plague holds DoctorPlagueGame, and ch_zombie holds
    // ChineseZombieGame. The slot lists must therefore repeat the text exactly as it stands in the
    // table.
    const char* name;
    // Called with the arguments of the creation, as one Value. SlotManager passes a list of name,
    // payouts and index for a bonus game, and no arguments for a screen or an effect.
    Class::Factory make;
};
// Writing "class" inside the template argument declares the type on the spot, so this table needs
// no header of a theme. The types stay incomplete here, and makeTheme is only declared in
// RegisterClass.h; its body for a type must come from the theme's own source. A new row without
// such a body, or with a misspelled class, therefore compiles and fails when the program is
// linked. The row for maya.MayaEffect differs: it has no class of its own and creates a plain
// DefaultEffect, ignoring the arguments. A folder may have a game, an effect or both, as
// SlotManager fills each gap by itself.
static const Theme THEMES[] = {
    {"halloween.HalloweenGame", makeTheme<class HalloweenGame>},
    {"hospital.HospitalGame", makeTheme<class HospitalGame>},
    {"shark.SharkGame", makeTheme<class SharkGame>},
    {"shark.SharkEffect", makeTheme<class SharkEffect>},
    {"door_of_hell.DoorOfHellGame", makeTheme<class DoorOfHellGame>},
    {"door_of_hell.DoorOfHellEffect", makeTheme<class DoorOfHellEffect>},
    {"wax_museum.WaxMuseumGame", makeTheme<class WaxMuseumGame>},
    {"wax_museum.WaxMuseumEffect", makeTheme<class WaxMuseumEffect>},
    {"magic_lamp.MagicLampGame", makeTheme<class MagicLampGame>},
    {"magic_lamp.MagicLampEffect", makeTheme<class MagicLampEffect>},
    {"night_of_zombie.NightOfZombieGame", makeTheme<class NightOfZombieGame>},
    {"night_of_zombie.NightOfZombieEffect", makeTheme<class NightOfZombieEffect>},
    {"samurai_of_ghost.SamuraiOfGhostGame", makeTheme<class SamuraiOfGhostGame>},
    {"samurai_of_ghost.SamuraiOfGhostEffect", makeTheme<class SamuraiOfGhostEffect>},
    {"bluebeard.BluebeardGame", makeTheme<class BluebeardGame>},
    {"bluebeard.BluebeardEffect", makeTheme<class BluebeardEffect>},
    {"old_castle.OldCastleGame", makeTheme<class OldCastleGame>},
    {"old_castle.OldCastleEffect", makeTheme<class OldCastleEffect>},
    {"oz.OzGame", makeTheme<class OzGame>},
    {"oz.OzEffect", makeTheme<class OzEffect>},
    {"maya.MayaGame", makeTheme<class MayaGame>},
    {"maya.MayaEffect", [](const Value&) -> Ref<Object> { return make<DefaultEffect>(); }},
    {"zombie3.Zombie3Game", makeTheme<class Zombie3Game>},
    {"zombie3.Zombie3Effect", makeTheme<class Zombie3Effect>},
    {"christmas2019.Christmas2019Game", makeTheme<class Christmas2019Game>},
    {"christmas2019.Christmas2019Effect", makeTheme<class Christmas2019Effect>},
    {"cthulhu.CthulhuGame", makeTheme<class CthulhuGame>},
    {"cthulhu.CthulhuEffect", makeTheme<class CthulhuEffect>},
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
    {"banshee.BansheeGame", makeTheme<class BansheeGame>},
    {"banshee.BansheeEffect", makeTheme<class BansheeEffect>},
    {"amusement_park.AmusementParkGame", makeTheme<class AmusementParkGame>},
    {"amusement_park.AmusementParkEffect", makeTheme<class AmusementParkEffect>},
    {"chinese_zombie2.ChineseZombieGame2", makeTheme<class ChineseZombieGame2>},
    {"chinese_zombie2.ChineseZombieEffect2", makeTheme<class ChineseZombieEffect2>},
    {"ragnarok.RagnarokGame", makeTheme<class RagnarokGame>},
    {"ragnarok.RagnarokEffect", makeTheme<class RagnarokEffect>},
    {"nightmare.NightmareGame", makeTheme<class NightmareGame>},
    {"nightmare.NightmareEffect", makeTheme<class NightmareEffect>},
    {"pyramid_grave.PyramidGraveEffect", makeTheme<class PyramidGraveEffect>},
    {"pale_killer.PaleKillerEffect", makeTheme<class PaleKillerEffect>},
    {"frankenstein.FrankensteinEffect", makeTheme<class FrankensteinEffect>},
    {"jack_and_the_beanstalk.JackAndTheBeanstalkEffect", makeTheme<class JackAndTheBeanstalkEffect>},
    {"rainforest.RainforestEffect", makeTheme<class RainforestEffect>},
    {"scarecrow.ScarecrowEffect", makeTheme<class ScarecrowEffect>},
    {"little_red_riding_hood.LittleRedRidingHoodEffect", makeTheme<class LittleRedRidingHoodEffect>},
    {"farm.FarmEffect", makeTheme<class FarmEffect>},
    {"alien.AlienEffect", makeTheme<class AlienEffect>},
    {"witch.WitchEffect", makeTheme<class WitchEffect>},
    {"vampirehunters.VampireHunterEffect", makeTheme<class VampireHunterEffect>},
    {"succubus.SuccubusGame", makeTheme<class SuccubusGame>},
    {"voodoo.VoodooGame", makeTheme<class VoodooGame>},
    {"thanksgiving.ThanksgivingGame", makeTheme<class ThanksgivingGame>},
    {"reaper.ReaperGame", makeTheme<class ReaperGame>},
    {"tut.TutGame", makeTheme<class TutGame>},
    {"toxic.ToxicGame", makeTheme<class ToxicGame>},
    {"valentine.ValentineGame", makeTheme<class ValentineGame>},
    {"sewer.SewerGame", makeTheme<class SewerGame>},
    {"snow.SnowGame", makeTheme<class SnowGame>},
    {"seamonster.SeaMonsterGame", makeTheme<class SeaMonsterGame>},
    {"seamonster.SeaMonsterEffect", makeTheme<class SeaMonsterEffect>},
    {"werewolf.WerewolfGame", makeTheme<class WerewolfGame>},
    {"werewolf.WerewolfEffect", makeTheme<class WerewolfEffect>},
    {"undeadharbor.UndeadharborGame", makeTheme<class UndeadharborGame>},
    {"undeadharbor.UndeadharborEffect", makeTheme<class UndeadharborEffect>},
    {"zombie.ZombieGame", makeTheme<class ZombieGame>},
    {"hell.HellGame", makeTheme<class HellGame>},
    {"torture.TortureGame", makeTheme<class TortureGame>},
    {"zombie_survival.ZombieSurvivalGame", makeTheme<class ZombieSurvivalGame>},
    {"classic.ClassicEffect", makeTheme<class ClassicEffect>},
    {"alice.AliceGame", makeTheme<class AliceGame>},
    {"alice.AliceEffect", makeTheme<class AliceEffect>},
    {"church.ChurchGame", makeTheme<class ChurchGame>},
    {"church.ChurchEffect", makeTheme<class ChurchEffect>},
    {"jack_ripper.JackRipperGame", makeTheme<class JackRipperGame>},
    {"jack_ripper.JackRipperEffect", makeTheme<class JackRipperEffect>},
    {"haunted_doll.HauntedDollGame", makeTheme<class HauntedDollGame>},
    {"haunted_doll.HauntedDollEffect", makeTheme<class HauntedDollEffect>},
    {"christmas.ChristmasGame", makeTheme<class ChristmasGame>},
    {"osiris.OsirisGame", makeTheme<class OsirisGame>},
    {"dragon.DragonGame", makeTheme<class DragonGame>},
    {"ch_zombie.ChineseZombieGame", makeTheme<class ChineseZombieGame>},
    {"battleground.BattlegroundGame", makeTheme<class BattlegroundGame>},
    {"christmas2.ChristmasGame2", makeTheme<class ChristmasGame2>},
    {"circus.CircusGame", makeTheme<class CircusGame>},
};

/// Registers the themes of the quest machines.
static const Theme QUEST_THEMES[] = {
    {"evilritual.EvilritualGame", makeTheme<class EvilritualGame>},
    {"forest.ForestGame", makeTheme<class ForestGame>},
    {"toy_storage.ToyStorageGame", makeTheme<class ToyStorageGame>},
    {"ghost_ship.GhostShip", makeTheme<class GhostShip>},
    {"dia_de_muertos.DiaDeMuertosGame", makeTheme<class DiaDeMuertosGame>},
};

// Adds only names and factories; no screen or theme is created here. The names are a contract with
// the slot lists and with the strings in SlotManager, so renaming a C++ class is harmless as long
// as its text here stays the same.
void RegisterClass::registerAll(ClassRegistry& classes) {
    // The prefix ends with a dot, so the parts below must not start with one. It is a std::string
    // because the loops at the end join it with plain character pointers.
    const std::string slots = "views.scene.contexts.casino.slots.";
    // Gives "views.scene.contexts.casino.slots.games.SlotGame", the same text that
    // SlotManager::registerSlots uses for the default screen. If the two differed, the default
    // factory would be empty, and machines without a screen of their own would have none.
    classes.add<SlotGame>(slots + "games.SlotGame");
    classes.add<VipSlotGame>(slots + "games.VipSlotGame");
    classes.add<SlotGameContext>(slots + "games.SlotGameContext");
    registerScreenModules(classes);
    // This class and GameQuestContext below belong to the casino package itself, not to its slots
    // part, so their names are written out instead of using the prefix.
    classes.add<TopBanner>("views.scene.contexts.casino.TopBanner");
    classes.add<VipTournamentContext>(slots + "games.VipTournamentContext");
    classes.add<QuestContext>(slots + "quest.QuestContext");
    const std::string menu = "views.scene.contexts.menu.";
    classes.add<AppStoreContext>(menu + "AppStoreContext");
    classes.add<GiftContext>(menu + "GiftContext");
    classes.add<MailBoxContext>(menu + "MailBoxContext");
    classes.add<RankContext>(menu + "RankContext");
    classes.add<VipInformationContext>(menu + "VipInformationContext");
    // The constructor needs a bool, so this class has a factory of its own that unpacks it.
    // Despite its name, isOnline is the whole list of arguments, and the flag is its first
    // element. Whoever creates the class by name must pass a list, even for this single value.
    classes.add(menu + "RotaryTableBonusContext", [](const Value& isOnline) -> Ref<Object> {
        return make<RotaryTableBonusContext>(isOnline[0].boolean());
    });
    classes.add<DailyBonusPopUp>(slots + "popups.DailyBonusPopUp");
    classes.add<GameQuestContext>("views.scene.contexts.casino.GameQuestContext");
    // The first row becomes
    // "views.scene.contexts.casino.slots.online.games.halloween.HalloweenGame".
    for (const Theme& theme : THEMES) classes.add(slots + "online.games." + theme.name, theme.make);
    // Quest themes differ only in the package, for example
    // "views.scene.contexts.casino.slots.quest.games.forest.ForestGame". Moving a row from one
    // table to the other changes its full name, so the slot lists would have to change with it.
    for (const Theme& theme : QUEST_THEMES) classes.add(slots + "quest.games." + theme.name, theme.make);
}

}
