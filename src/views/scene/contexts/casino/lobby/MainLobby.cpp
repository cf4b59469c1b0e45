/*
 * Puts the entrance together from the halls, the two banners and a queue of welcome windows. Each
 * hall is a child context named after its entry in `_lobbyNameList` plus "lobby", and
 * `_currentIndex` tells which entry is shown; opening the lobby and the event CHANGE_LOBBY both
 * move it. The server's answer waits in `_lobbyData` until onCreated() hands each hall its part.
 * On a first login checkDailyReward() fills `_windows`, and showWindows() sets the queue going.
 */
#include "views/scene/contexts/casino/lobby/MainLobby.h"

#include "GameManager.h"
#include "InvokeParameterProcess.h"
#include "Qel.h"
#include "SNSData.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "views/scene/SceneRoot.h"
#include "views/scene/contexts/casino/BottomBanner.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/lobby/OnlineLobby.h"
#include "views/scene/contexts/casino/lobby/QuestLobby.h"
#include "views/scene/contexts/casino/lobby/VipLobby.h"

namespace dunmire {

namespace {

// "online" and "classic" share a class and differ by the name passed on. An unknown name gives an
// empty reference and gets no context, so hall(index) can be null for an entry of the list, and
// callers have to check.
Ref<BaseLobby> makeHall(const std::string& name) {
    if (name == "online" || name == "classic") return make<OnlineLobby>(name);
    if (name == "quest") return make<QuestLobby>();
    if (name == "vip") return make<VipLobby>();
    return {};
}

}

MainLobby::MainLobby(std::vector<std::string> lobbyNameList, Value lobbyData)
    : Context("ui_lobby", "lobby"), _lobbyNameList(std::move(lobbyNameList)), _lobbyData(std::move(lobbyData)) {
    for (const std::string& name : _lobbyNameList) {
        if (Ref<BaseLobby> hall = makeHall(name)) addContext(name + "lobby", hall);
    }
    Qel::soundManager().clearCache();
    addContext(ContextName::TOP_BANNER, make<TopBanner>());
    addContext(ContextName::BOTTOM_BANNER, make<BottomBanner>(_lobbyNameList));
    // The queue's gate is the lobby's own state, and the end of the queue is announced only while
    // the lobby is open.
    _windows.gate = [this] { return isOpened(); };
    _windows.onIdle = [this] {
        if (isOpened()) dispatch("firstWindowCompleted");
    };
}

BaseLobby* MainLobby::hall(size_t index) const {
    // An index outside the list gives null. That covers a negative one from the event too, which
    // becomes a huge number when converted to size_t.
    return index < _lobbyNameList.size() ? getContext<BaseLobby>(_lobbyNameList[index] + "lobby") : nullptr;
}

BaseLobby* MainLobby::hall() const { return hall(_currentIndex); }

BottomBanner* MainLobby::bottomBanner() const { return getContext<BottomBanner>(ContextName::BOTTOM_BANNER); }

void MainLobby::onCreated() {
    // Takes the answer out of the member, so that it is freed once the lists are built. A hall
    // that the answer doesn't mention gets no list.
    const Value reply = std::exchange(_lobbyData, {});
    for (size_t i = 0; i < _lobbyNameList.size(); ++i) {
        const Value& machines = reply[_lobbyNameList[i]];
        if (BaseLobby* hall = this->hall(i); hall && !machines.isNone()) hall->initializeList(machines);
    }
}

// --- halls

void MainLobby::onOpened() {
    Qel::soundManager().stop(SoundName::LOADING);
    Qel::soundManager().play("casino_bg");
    // all halls have opened with the lobby
    for (size_t i = 0; i < _lobbyNameList.size(); ++i) {
        if (BaseLobby* each = hall(i)) each->close();
    }
    if (Qel::gameManager().slotId() > 0) {
        // after a machine, the player returns to its hall
        auto left = std::ranges::find(_lobbyNameList, Qel::gameManager().getSlotMode());
        // With the halls "online", "quest" and "vip", coming from a "vip" machine gives index 2; a
        // mode that isn't in the list gives 0. The id is then reset, so that the next opening
        // without a machine in between keeps the current hall.
        _currentIndex = left == _lobbyNameList.end() ? 0 : size_t(left - _lobbyNameList.begin());
        Qel::gameManager().setSlotId(0);
    }
    if (hall()) hall()->open();
    Qel::conn().systemMailService().fetch();
    checkDailyReward();
    bottomBanner()->setLobbyIndex(int(_currentIndex));
    shown.on(Qel::eventBus(), SlotEvent::CHANGE_LOBBY,
             [this](Event& event) { bus_onChangeLobby(event.data().integer()); });
}

void MainLobby::bus_onChangeLobby(int index) {
    if (hall()) hall()->close();
    _currentIndex = size_t(index);
    if (hall()) hall()->open();
}

// --- the welcome windows

void MainLobby::checkDailyReward() {
    UserData& player = Qel::userData();
    if (player.isFirstLogin()) {
        // Comes before the arrival is put together, which looks at the gifts in SNSData.
        InvokeParameterProcess::takeGifts();
        const SNSData& gifts = Qel::snsData();
        const Arrival arrival{.fanGift = !gifts.fanGift.empty(),
                              .shareGift = !gifts.shareGift.empty(),
                              .notificationGift = !gifts.notification_gift.empty(),
                              .dailyBonus = player.dailyBonus == 1,
                              .wheelSpins = player.dailyRotaryTable() > 0 || player.buyRotaryTable() > 0,
                              .hasPlayed = player.exp() > 0};
        for (WelcomeWindow window : welcomeWindows(arrival)) {
            // The next window waits for `done`, so every path through show() has to lead to a call
            // of it; a path that forgets it blocks the windows behind it.
            _windows.add("welcome window", [this, window](StepRunner::Done done) {
                show(window, done);
                dispatch("firstWindowProcess");
            });
        }
        player.setIsFirstLogin();
    }
    // Runs on each opening, not just at the first login, and belongs to `shown`, so it doesn't
    // outlast the time the lobby is open.
    shown.run(showWindows());
}

Script MainLobby::showWindows() {
    co_await Qel::gameManager().untilSeen();
    _windows.next();
}

void MainLobby::show(WelcomeWindow window, StepRunner::Done done) {
    auto next = [done] { done(); };
    switch (window) {
    case WelcomeWindow::fanGift: return Qel::sceneRoot()->showFanGift(next);
    case WelcomeWindow::shareGift: return Qel::sceneRoot()->showShareGift(next);
    case WelcomeWindow::notificationGift: return Qel::sceneRoot()->showNotificationGift(next);
    case WelcomeWindow::dailyBonus: {
        constexpr const char* CALENDAR = "views.scene.contexts.casino.slots.popups.DailyBonusPopUp";
        auto made = ORVO::create(CALENDAR);
        auto* calendar = dynamic_cast<PopUpCommand*>(made.get());
        // If the calendar can't be made, the step counts as done, and the queue goes on without
        // it.
        if (!calendar) return done();
        calendar->setOnComplete(next);
        Qel::popupManager().push(calendar);
        return;
    }
    case WelcomeWindow::wheel:
        return showScreen(CommandName::SHOW_ROTARY_TABLE_BONUS, ContextName::ROTARY_TABLE_BONUS, done);
    case WelcomeWindow::invitations: return showScreen(CommandName::SHOW_INVITE, ContextName::GIFT, done);
    case WelcomeWindow::offer: return Qel::showOffer(next);
    }
}

void MainLobby::showScreen(const char* command, const char* context, StepRunner::Done done) {
    Console::callCommand(command);
    // Looked up after the command, because it is the command that opens the screen. No context
    // means that it didn't open, and the next window may follow at once.
    IContext* screen = Qel::contextManager().getContext(context);
    if (!screen) return done();
    // Closing, disposal and a failed step are all taken as the end of the screen. The listeners
    // belong to `alive` rather than `shown`, so they still work if the lobby is closed while the
    // screen is up.
    for (const char* end : {UIEvent::CLOSE_COMPLETED, UIEvent::DISPOSE_COMPLETED, IContext::STEP_FAILED})
        alive.on(*screen, end, [done](Event&) { done(); });
}

}
