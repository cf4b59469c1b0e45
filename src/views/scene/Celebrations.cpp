/*
 * Queues popups for level-ups and finished weekly quests until the machine on screen is at rest,
 * then hands them over in the order they arrived. A popup that arrives while the machine is busy
 * waits for the end of a round, the end of a window or the machine's disposal. Once the popup
 * manager has nothing more to show, the machine gets its new highest bet and its pause is lifted.
 * Finished daily quests go round this queue and open a tip at once. The request for a rating hangs
 * on the end of the level-up popup.
 */
#include "views/scene/Celebrations.h"

#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "base/Url.h"
#include "datas/DailyQuest.h"
#include "datas/LevelSetting.h"
#include "datas/UserData.h"
#include "datas/WeeklyQuest.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "events/UserDataEvent.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "resource/PreferencesSetting.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/popups/LevelUpPopUp.h"
#include "views/scene/display/topbanner/DailyMissionCompletedTip.h"
#include "views/scene/popups/LotteryTicket.h"
#include "views/scene/popups/WeeklyQuestCompletedPopupCommand.h"

namespace dunmire {

Celebrations::Celebrations() {
    Qel::userData().on(UserDataEvent::UPDATE_LEVEL, this, &Celebrations::userData_onLevelUp);
    Qel::eventBus().on(ServiceEvent::QUERY_USER_DATA, this, &Celebrations::bus_onUserData);
    Qel::eventBus().on(ServiceEvent::FINISH_WEEKLY_QUEST, this, &Celebrations::bus_onWeeklyQuest);
    Qel::eventBus().on(ServiceEvent::FINISH_DAILY_QUEST, this, &Celebrations::bus_onDailyQuest);
}

Celebrations::~Celebrations() = default;

void Celebrations::add(Ref<PopUpCommand> popup) {
    _waiting.push_back(std::move(popup));
    // mayShow also switches automatic spins off when it returns false, so a busy machine comes to
    // the end of a round that the listeners below can catch.
    if (mayShow()) return show();
    Qel::eventBus().on(SlotEvent::ROLL_COMPLETE, this, &Celebrations::bus_onRoundComplete);
    Qel::eventBus().on(SlotEvent::LUKCY_SPIN_COMPLETE, this, &Celebrations::bus_onRoundComplete);
    Qel::eventBus().on(SlotEvent::DISPOSE, this, &Celebrations::bus_onMachineLeft);
    // the window that introduces a quest keeps the machine busy without a round
    Qel::contextManager().on(UIEvent::DISPOSE_COMPLETED, this, &Celebrations::bus_onRoundComplete);
}

/// True if no machine is busy. Ends automatic spins, because otherwise the machine would never rest.
bool Celebrations::mayShow() {
    ISlotGame* machine = Qel::slotGame();
    if (machine) machine->setAutoSpin(false);
    return !machine || !machine->isBusy();
}

void Celebrations::bus_onRoundComplete() {
    // The machine can still be busy when one of these events arrives. The listeners then stay, and
    // the next event tries again.
    if (mayShow()) bus_onMachineLeft();
}

/// Shows what is waiting. After a machine was left none of its rounds will end, so the popups open on the next
/// screen.
void Celebrations::bus_onMachineLeft() {
    // These four calls undo the registrations in add and must match them. A listener left behind
    // would call show again on later rounds.
    Qel::eventBus().off(SlotEvent::ROLL_COMPLETE, this, &Celebrations::bus_onRoundComplete);
    Qel::eventBus().off(SlotEvent::LUKCY_SPIN_COMPLETE, this, &Celebrations::bus_onRoundComplete);
    Qel::eventBus().off(SlotEvent::DISPOSE, this, &Celebrations::bus_onMachineLeft);
    Qel::contextManager().off(UIEvent::DISPOSE_COMPLETED, this, &Celebrations::bus_onRoundComplete);
    show();
}

void Celebrations::show() {
    PopUpManager& popups = Qel::popupManager();
    // Only a machine on screen has to be set going again, so in the lobby nothing listens. The
    // queue can be empty here, as when bus_onUserData cleared it while the listeners were still
    // waiting.
    if (!_waiting.empty() && Qel::slotGame())
        popups.on(UIEvent::DISPOSE_COMPLETED, this, &Celebrations::popups_onDisposed);
    // The exchange empties the queue before the first push. A popup added during the loop lands in
    // the new list and cannot disturb the iteration.
    for (const auto& popup : std::exchange(_waiting, {})) popups.push(popup);
}

/// After the last popup the machine goes on, with the highest bet of the new level.
void Celebrations::popups_onDisposed() {
    // The event comes for a single popup, so as long as others wait in the manager the listener
    // stays and the machine remains paused.
    if (Qel::popupManager().hasNext()) return;
    Qel::popupManager().off(UIEvent::DISPOSE_COMPLETED, this, &Celebrations::popups_onDisposed);
    ISlotGame* machine = Qel::slotGame();
    SlotSetting* setting = Qel::gameManager().slotSetting();
    // The machine may be gone by the time the last popup closes. If it is about to be left for
    // another one, it gets neither a new bet nor a signal to go on.
    if (!machine || !setting || machine->openNewSlot().id != 0) return;
    // The bet comes before the end of the pause, so that the round's held follow-up already finds
    // the new limit.
    machine->setMaxBet(LevelSetting(Qel::services(), Qel::userData().level).highestBet(*setting));
    machine->setPause(false);
}

// --- what there is to celebrate

void Celebrations::userData_onLevelUp(Event& event) {
    auto gain = LevelUp::between(Qel::services(), event.data().get<int>("origin"),
                                 event.data().get<int>("current"), Qel::gameManager().lobbyData());
    auto popup = make<LevelUpPopUp>(gain);
    // The reward is credited when the popup ends, not when the level rises. The lambda holds its
    // own copy of the gain, because the local one is gone by then.
    popup->setOnEnd([gain] {
        Qel::userData().addToCoin(double(gain.reward));
        Qel::userData().addVipPoints(gain.vpReward);
    });
    popup->setOnComplete(mayAskForRating);
    add(popup);
}

void Celebrations::bus_onWeeklyQuest(Event& event) {
    auto completed = make<WeeklyQuestCompletedPopupCommand>();
    // Both popups receive the same event data, and the completed quest is added ahead of its
    // lottery ticket.
    completed->setArgs(event.data());
    add(completed);
    auto ticket = make<LotteryTicket>();
    ticket->setArgs(event.data());
    add(ticket);
}

/// Shows only a short tip, which interrupts no spin.
void Celebrations::bus_onDailyQuest(Event& event) {
    ContextManager& contexts = Qel::contextManager();
    const char* name = ContextName::DAILY_QUEST_COMPLETED_TIP;
    // The tip's context is made at the first finished quest and used again for later ones; only
    // the data passed to open differs.
    if (!contexts.hasContext(name))
        contexts.addContext(name, make<DailyMissionCompletedTip>(), {.needShowMask = false});
    contexts.open(name, event.data());
}

void Celebrations::mayAskForRating() {
    constexpr int KNOWS_THE_GAME = 25;
    // At level 24 nothing happens, at 25 the question may come.
    if (Qel::preferences().isRate() || Qel::userData().level < KNOWS_THE_GAME) return;
    // Set before the question opens, so the player is asked once, whatever the answer.
    Qel::preferences().setIsRate(true);
    askForRating();
}

/// Asks whether the player likes the game. If so, it leads to the store, else to the feedback page.
void Celebrations::askForRating() {
    // The button's handler copies `page` as a bare pointer, so callers have to pass a string
    // literal. The address is worked out only when the button is pressed.
    auto ask = [](const std::string& text, const char* page, const std::function<std::string()>& address) {
        Qel::showAlert("", text,
                       {.first = Qel::getString(2015), .second = Qel::getString(2016), .onSecond = [=] {
                            Qel::application().native.pages->open(page, address());
                        }});
    };
    Qel::showAlert("", Qel::getString(2010),
                   {.first = Qel::getString(2013),
                    .onFirst =
                        [ask] {
                            ask(Qel::getString(2012), "feedback form", [] {
                                // A locale such as "zh_TW" selects the Chinese form, "en_US" the
                                // other. The player's id ends the address and is therefore
                                // encoded.
                                bool chinese = ORVO::locale().find("zh_") != std::string::npos;
                                return Qel::settings().feedbackUrl(chinese) + urlEncoded(Qel::userData().uid());
                            });
                        },
                    .second = Qel::getString(2014),
                    .onSecond =
                        [ask] {
                            ask(Qel::getStringAndCombine(2011, {"Google Play"}), "Google Play",
                                [] { return Qel::settings().storeUrl(); });
                        }});
}

}
