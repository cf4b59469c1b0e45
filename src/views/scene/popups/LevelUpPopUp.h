#pragma once
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/PopUpCommand.h"
#include "scene/SceneEvents.h"

#include <vector>

namespace dunmire {

/// What a player has gained by one or more levels at once.
struct LevelUp {
    int from = 0, to = 0; ///< levels, from 0
    int64_t oldMaxbet = 0, newMaxbet = 0;
    int64_t reward = 0;                          ///< coins
    int vpReward = 0;                            ///< VIP points
    std::vector<Ref<SlotSetting>> machines = {}; ///< that can be played now

    /// From the levels' table and what the server has told of the lobby.
    static LevelUp between(GameServices& services, int from, int to, const Value& lobbyData);
};

/// Celebrates a new level. One of the machines that it has unlocked can be chosen to go on with.
class LevelUpPopUp : public PopUpCommand {
public:
    explicit LevelUpPopUp(LevelUp levelUp) : PopUpCommand("ui_levelup"), _levelUp(std::move(levelUp)) {
        useMask = true;
    }
    const LevelUp& levelUp() const { return _levelUp; }

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        if (auto* button = find<DisplayObject>("okButton"))
            button->on(SceneEvent::TRIGGERED, static_cast<PopUpCommand*>(this), &PopUpCommand::complete);
    }

private:
    LevelUp _levelUp;
};

}
