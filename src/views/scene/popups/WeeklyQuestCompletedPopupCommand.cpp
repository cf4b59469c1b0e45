/*
 * Shows what a weekly mission has earned and credits it to the player's local data. A click leads
 * through collect(), which pays, fades the content and completes a second later. Closing in
 * another way reaches pay() through dispose(), and _paid keeps the two paths from crediting twice.
 */
#include "views/scene/popups/WeeklyQuestCompletedPopupCommand.h"

#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "datas/WeeklyQuest.h"
#include "scene/Text.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

WeeklyQuestCompletedPopupCommand::WeeklyQuestCompletedPopupCommand()
    : PopUpCommand("ui_weekyquest_completed", {}, {.open = kit::Transition::fadeIn(1)}) {
    useMask = true;
}

WeeklyQuest* WeeklyQuestCompletedPopupCommand::mission() const { return args.handle<WeeklyQuest>(); }

void WeeklyQuestCompletedPopupCommand::onOpen() {
    PopUpCommand::onOpen();
    const WeeklyQuest* mission = this->mission();
    if (!mission) return complete();
    Qel::soundManager().play("weekly_quest_completed");
    DisplayObjectUtil::setText(root(), "projectIdText", std::to_string(Qel::userData().numberOf(*mission)));
    DisplayObjectUtil::setHtmlText(root(), "rewardText", mission->rewardHtmlString());
    DisplayObject& button = part("collectButton");
    shown.on(button, SceneEvent::TRIGGERED, [this](Event&) { collect(); });
}

void WeeklyQuestCompletedPopupCommand::collect() {
    // Removes the button's listener, so a second click can't collect again. It must come before
    // the new tweens and the timer, which use the same scope and would be ended with it.
    shown.end();
    // everything but the background fades
    for (size_t i = 1; i < root()->childCount(); ++i)
        shown.tween(root()->child(i), {{"alpha", 0}}, {.seconds = 1});
    pay();
    shown.after(1, [this] { complete(); });
}

/// Credits the reward, even if the popup was never shown, because the server has paid it.
void WeeklyQuestCompletedPopupCommand::pay() {
    const WeeklyQuest* mission = this->mission();
    // The flag is set only when there is a mission; from the second call on, exchange returns true
    // and nothing is credited.
    if (!mission || std::exchange(_paid, true)) return;
    UserData& player = Qel::userData();
    const WeeklyQuest::Reward reward = mission->reward(mission->collectedAt);
    if (reward.coins > 0) {
        player.addToCoin(reward.coins);
        // Without the button the coins are still credited, just without their animation.
        if (auto* button = find<DisplayObject>("collectButton")) Qel::fadeOutCoin(reward.coins, button);
    }
    if (reward.exp > 0) player.setExp(player.exp() + reward.exp);
    if (reward.vipPoints > 0) player.addVipPoints(reward.vipPoints);
    if (reward.wheelSpins > 0) player.setBuyRotaryTable(player.buyRotaryTable() + reward.wheelSpins);
}

void WeeklyQuestCompletedPopupCommand::dispose() {
    pay();
    PopUpCommand::dispose();
}

}
