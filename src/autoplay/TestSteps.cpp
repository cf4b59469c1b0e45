/*
 * Holds the steps around the machines: signing in, leaving a machine and working through the first
 * windows. Each step starts in test() and reports its end through complete(), either after a fixed
 * delay or when an awaited event arrives. The two steps that listen to events end their Scope
 * before the base class completes them, so that later windows no longer reach them.
 */
#include "autoplay/TestSteps.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "resource/PreferencesSetting.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/LoginContext.h"

namespace dunmire {

// --- signing in

TestLogin::TestLogin(const Value& args) : _isSocial(args["login"].text() == "fb"), _waiting(Qel::scheduler()) {}

void TestLogin::test(std::function<void()> onComplete) {
    TestCase::test(std::move(onComplete));
    // With a remembered login mode there is no login window to wait for, so the step ends at once.
    if (Qel::preferences().loginMode() > 0) return complete();
    ContextManager& contexts = Qel::contextManager();
    // The end is the disposal of the login window, not the call that enters, so both ways of
    // signing in finish here.
    _waiting.on(contexts, UIEvent::DISPOSE_COMPLETED, [this](Event& event) {
        if (event.data().text() == ContextName::LOGIN) complete();
    });
    auto soon = [this] { delayCall([this] { tryLogin(); }, 2); };
    auto* login = contexts.getContext<LoginContext>(ContextName::LOGIN);
    // A window that is already open sends no further OPEN_COMPLETED, so the attempt is scheduled
    // directly; otherwise the listener below does it.
    if (login && login->isOpened()) return soon();
    _waiting.on(contexts, UIEvent::OPEN_COMPLETED, [soon](Event& event) {
        if (event.data().text() == ContextName::LOGIN) soon();
    });
}

void TestLogin::tryLogin() {
    auto* login = Qel::contextManager().getContext<LoginContext>(ContextName::LOGIN);
    if (!login) return;
    if (_isSocial)
        login->enterFacebook();
    else
        login->enterGuest();
}

void TestLogin::complete() {
    _waiting.end();
    TestCase::complete();
}

// --- leaving a machine

void TestExitSlot::test(std::function<void()> onComplete) {
    TestCase::test(std::move(onComplete));
    ISlotGame* machine = Qel::slotGame();
    if (machine) machine->exitSlot();
    // The end is timed, not tied to an event: 3 seconds for the machine to close, or 1 if none was
    // open.
    delayCall([this] { complete(); }, machine ? 3 : 1);
}

// --- the first windows

TestDailyBonus::TestDailyBonus() : _waiting(Qel::scheduler()) {}

void TestDailyBonus::test(std::function<void()> onComplete) {
    TestCase::test(std::move(onComplete));
    if (!Qel::userData().isFirstLogin()) {
        delayCall([this] { complete(); }, 5);
        return;
    }
    _waiting.on(Qel::contextManager(), UIEvent::CREATE_COMPLETED, [this](Event& event) {
        if (event.data().text() == ContextName::LOBBY) lobby_onCreated();
    });
}

void TestDailyBonus::lobby_onCreated() {
    ContextManager& contexts = Qel::contextManager();
    _waiting.on(contexts, UIEvent::OPEN_COMPLETED, [this](Event& event) {
        // The name is copied, because the delayed call runs after the event has been handled.
        std::string name = event.data().text();
        if (name != ContextName::LOBBY) delayCall([name] { Qel::contextManager().close(name); }, 2);
    });
    for (PopUpManager* popups : {&Qel::popupManager(), &Qel::systemPopupManager()})
        _waiting.on(*popups, UIEvent::OPEN_COMPLETED, [this, popups](Event&) { playPopup(*popups); });
    // A popup that opened before the listeners above were added would otherwise be left untested.
    if (Qel::popupManager().current()) playPopup(Qel::popupManager());
    _waiting.on(*contexts.getContext(ContextName::LOBBY), "firstWindowCompleted",
                [this](Event&) { delayCall([this] { complete(); }, 5); });
}

void TestDailyBonus::playPopup(PopUpManager& popups) {
    delayCall(
        [&popups] {
            // Plays whichever popup is current after the delay, and does nothing if it has closed.
            if (PopUpCommand* popup = popups.current()) popup->test();
        },
        2);
}

void TestDailyBonus::complete() {
    _waiting.end();
    TestCase::complete();
}

}
