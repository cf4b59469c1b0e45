/*
 * Works out what a rise of one or more levels brings: the summed rewards, the new maximum bet and
 * the machines that open on the way.
 */
#include "views/scene/popups/LevelUpPopUp.h"

#include "datas/GameServices.h"
#include "datas/LevelSetting.h"

namespace dunmire {

LevelUp LevelUp::between(GameServices& services, int from, int to, const Value& lobbyData) {
    LevelUp gain{.from = from,
                 .to = to,
                 .oldMaxbet = LevelSetting(services, from).maxbet(),
                 .newMaxbet = LevelSetting(services, to).maxbet()};
    // The old level is left out and the new one included: from 4 to 6 adds the rows 5 and 6.
    for (int level = from + 1; level <= to; ++level) {
        LevelSetting row(services, level);
        gain.reward += row.reward();
        gain.vpReward += row.vp_reward();
    }
    const Value& offered = lobbyData["online"];
    for (const Ref<SlotSetting>& machine : services.slots().getAllByType("online")) {
        int type = offered[std::to_string(machine->id())].get<int>("type");
        bool open = type >= SlotSetting::OPEN && type <= SlotSetting::FEATURED;
        if (open && machine->level() > from && machine->level() <= to) gain.machines.push_back(machine);
    }
    return gain;
}

}
