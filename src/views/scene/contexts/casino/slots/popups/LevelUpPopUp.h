#pragma once
#include "base/Scope.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

class GameServices;
class TouchEvent;

/// What a player has gained by one or more levels at once.
struct LevelUp {
    int from = 0, to = 0; ///< levels, from 0
    int64_t oldMaxbet = 0, newMaxbet = 0;
    int64_t reward = 0;                          ///< coins
    int vpReward = 0;                            ///< VIP points
    std::vector<Ref<SlotSetting>> machines = {}; ///< machines that the new level opens

    /// Reads the levels' table and the server's data about the lobby.
    static LevelUp between(GameServices& services, int from, int to, const Value& lobbyData);
};

/// Celebrates a new level: its number, its rewards, and the machines that it opens. The player can choose one
/// of them to go on with.
class LevelUpPopUp : public PopUpCommand {
public:
    explicit LevelUpPopUp(LevelUp levelUp);
    const LevelUp& levelUp() const { return _levelUp; }
    DisplayObject* okButton() const { return find<DisplayObject>("okButton"); } ///< null until it has appeared
    void complete() override;

protected:
    void onOpen() override;
    void onClose() override;

private:
    Script celebrate();
    void showTitle();
    void showRewards(double part);
    void showNewSlots();
    void addIcon(const Ref<SlotSetting>& machine, const Rect& place);
    void icon_onTouched(const TouchEvent& touch, DisplayObject& icon, const Ref<SlotSetting>& machine);
    void enter(const SlotSetting& machine);
    void showButtons();
    void fade(DisplayObject& object, float alpha, double seconds, double delay = 0);

    LevelUp _levelUp;
    Scope _icons;
};

}
