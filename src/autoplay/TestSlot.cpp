/*
 * Drives one machine through a chain of delayed steps: paytable, jackpot collections, spins, exit.
 * Each step schedules its successor with later(), while events from the bus, the popups and the
 * contexts move the chain on or replace the waiting step. _onSlotOpen holds the step to take when
 * the machine's screen opens, so a visit to another screen can resume at the right place. After
 * each roll the counters decide between another spin, a smaller number of machines and the exit;
 * the opened lobby then completes the test. TestSlots queues such tests for a hall.
 */
#include "autoplay/TestSlot.h"

#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "autoplay/TestRunner.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "definition/CommandName.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

namespace dunmire {

TestSlot::TestSlot(int slotId, int slotMode, SlotTest how)
    : _slotId(slotId), _slotMode(slotMode), _how(how), _listening(Qel::scheduler()) {}

std::string TestSlot::profilerLabel() const {
    // An unknown id gets an empty name, so the label still works: "SlotName = , SlotId = 229, Mode
    // = -1".
    bool known = Qel::services().slots().hasSlotById(_slotId);
    return fmt::format("SlotName = {}, SlotId = {}, Mode = {}",
                       known ? SlotSetting(Qel::services(), _slotId).name() : "", _slotId, _slotMode);
}

void TestSlot::later(double seconds, void (TestSlot::*next)()) {
    // Dropping the waiting step keeps two chains from running side by side. Calls made directly
    // with delayCall are not affected by this.
    clearDelayCall(_pending);
    _pending = delayCall([this, next] { (this->*next)(); }, seconds);
}

void TestSlot::test(std::function<void()> onComplete) {
    TestCase::test(std::move(onComplete));
    listen();
    // The listeners and this step have to be in place before loadSlot(), or an early OPEN_SLOT
    // would be missed. That event also replaces giveUp(), which is scheduled below.
    _onSlotOpen = &TestSlot::openPaytable;
    Qel::gameManager().loadSlot(_slotId, _slotMode);
    constexpr double PATIENCE = 60;
    later(PATIENCE, &TestSlot::giveUp);
}

/// Ends the test of this machine, because the server can refuse a machine that the lobby shows as open.
void TestSlot::giveUp() {
    if (Qel::slotGame()) return;
    Console::println(profilerLabel() + " was not opened within 60 seconds", LogType::TEST);
    complete();
}

/// Free spins and bonus games are goals only for machines that have the symbols for them.
void TestSlot::setGoals() {
    auto setting = make<SlotSetting>(Qel::services(), _slotId);
    const PayTableData& symbols = setting->payTable();
    int mode = _how.mode;
    _spin = 0;
    // A counter that starts at 1 is already met. In FULL_TEST, a machine with a bonus symbol but
    // neither scatter nor lucky symbol starts with _bonus 0 and _freespin 1, so it needs a spin
    // and a bonus game. In FAST_TEST both start at 1 and one spin is enough.
    _bonus = symbols.bonusId() && (mode == TestRunner::FULL_TEST || mode == TestRunner::BONUS_TEST) ? 0 : 1;
    bool hasFreeSpins = symbols.scatterId() || symbols.luckyId();
    _freespin = hasFreeSpins && (mode == TestRunner::FULL_TEST || mode == TestRunner::FREE_SPIN_TEST) ? 0 : 1;
}

bool TestSlot::isDone() const {
    // These two modes look only at the number of rolls; bonus games and free spins neither end nor
    // prolong them.
    if (_how.mode == TestRunner::CUSTOM_TEST || _how.mode == TestRunner::SPIN_TEST) return _spinsLeft <= 0;
    return _spin > 0 && _bonus > 0 && _freespin > 0;
}

void TestSlot::listen() {
    EventDispatcher& bus = Qel::eventBus();
    // The target is looked up after the delay, not at the event, because it may have closed or
    // changed by then; a null result is skipped.
    auto play = [this](double seconds, std::function<ITest*()> find) {
        delayCall(
            [find] {
                if (ITest* next = find()) next->test();
            },
            seconds);
    };
    _listening.on(bus, SlotEvent::OPEN_SLOT, [this](Event&) {
        if (_onSlotOpen) later(2, _onSlotOpen);
    });
    _listening.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { ++_freespin; });
    _listening.on(bus, SlotEvent::ROLL_COMPLETE, [this](Event&) { bus_onRollComplete(); });
    // Ends this machine's test early, whatever its goals. TestRunner listens to the same event and
    // removes the machines that would follow.
    _listening.on(bus, SlotEvent::MONEY_NOT_ENOUGH, [this](Event&) { later(1, &TestSlot::tryFinish); });
    _listening.on(bus, SlotEvent::ENTER_BONUS_GAME, [this, play](Event&) {
        ++_bonus;
        // Without a step here, and with the waiting one cleared, neither a planned spin nor a
        // reopened machine screen interferes with the bonus game.
        _onSlotOpen = nullptr;
        clearDelayCall(_pending);
        play(2, [] { return Qel::contextManager().getContext<ITest>(ContextName::BONUS_GAME); });
    });
    // some bonus games on the machine's own reels dispatch only their end, so the end counts as well
    _listening.on(bus, SlotEvent::BONUS_COMPLETE, [this](Event&) { ++_bonus; });
    _listening.on(bus, SlotEvent::SHOW_BINGO_EFFECT, [play](Event& event) {
        // A weak reference, so the wait does not prolong the effect's life. The cast gives null
        // for an object that is no ITest, and nothing is played.
        WeakRef<Object> effect(event.data().handle<Object>());
        play(1, [effect] { return dynamic_cast<ITest*>(effect.get()); });
    });
    auto playPopups = [play] {
        for (PopUpManager* each : {&Qel::popupManager(), &Qel::systemPopupManager()})
            play(1, [each]() -> ITest* { return each->current(); });
    };
    for (PopUpManager* popups : {&Qel::popupManager(), &Qel::systemPopupManager()})
        _listening.on(*popups, UIEvent::OPEN_COMPLETED, [playPopups](Event&) { playPopups(); });
    playPopups(); // a window may be open already
    _listening.on(Qel::contextManager(), UIEvent::OPEN_COMPLETED,
                  [this](Event& event) { contexts_onOpened(event.data().text()); });
    _listening.on(Qel::contextManager(), UIEvent::DISPOSE_COMPLETED,
                  [](Event&) { Console::println("quest_onDisposed", LogType::TEST); });
}

void TestSlot::contexts_onOpened(const std::string& name) {
    ContextManager& contexts = Qel::contextManager();
    if (name == ContextName::PAYTABLE) {
        delayCall([&contexts] { contexts.close(ContextName::PAYTABLE); }, 2);
        // Replaces the 20-second fallback of openPaytable(), and comes one second after the
        // paytable is closed above.
        later(3, &TestSlot::visitCollections);
    } else if (name == ContextName::JACKPOT_COLLECTIONS) {
        delayCall(
            [&contexts] {
                auto* collections = contexts.getContext<Context>(ContextName::JACKPOT_COLLECTIONS);
                Sprite* root = collections ? collections->root() : nullptr;
                // The screen's own button is the preferred way back. Without it, the two calls
                // below close the collections and open the machine by hand.
                if (DisplayObject* button = root ? root->child("returnButton") : nullptr)
                    return button->dispatch(SceneEvent::TRIGGERED);
                contexts.close(ContextName::JACKPOT_COLLECTIONS);
                contexts.open(ContextName::SLOT_GAME);
            },
            2);
    } else if (name == ContextName::QUEST) {
        delayCall(
            [&contexts] {
                if (auto* quest = contexts.getContext<ITest>(ContextName::QUEST)) quest->test();
            },
            5);
    } else if (name == ContextName::LOBBY && _isLeaving) {
        later(1, &TestSlot::complete);
    }
}

void TestSlot::openPaytable() {
    if (ISlotGame* machine = Qel::slotGame()) machine->showPaytable();
    later(20, &TestSlot::visitCollections); // goes on in any case, because the paytable may not open
}

/// Opens the jackpot collections, which closes the machine for that time. Rooms have no collections.
void TestSlot::visitCollections() {
    if (Qel::services().slots().isType(_slotId, "vip")) return startSpinning();
    ISlotGame* machine = Qel::slotGame();
    if (machine && machine->isBusy()) return later(1, &TestSlot::visitCollections);
    // Set before the command, because the machine closes for the collections, and its next
    // OPEN_SLOT must lead to the spins and not to the paytable again.
    _onSlotOpen = &TestSlot::startSpinning;
    Console::callCommand(CommandName::SHOW_JACKPOT_COLLECTION);
}

void TestSlot::startSpinning() {
    _onSlotOpen = &TestSlot::openPaytable;
    SlotSetting* setting = Qel::gameManager().slotSetting();
    // Counts down from the largest number of machines: a room of 3 is tested with 3, then 2, then
    // 1. A missing setting or a value below 1 gives one machine.
    _machines = setting ? std::max(setting->slot(), 1) : 1;
    setGoals(); // not earlier, because the machine's tables are loaded with its screen
    Qel::conn().spinService().setTestMode(_how.mode);
    _spinsLeft = _how.spinCount;
    if (ISlotGame* machine = Qel::slotGame()) machine->setBet(_how.bet);
    later(2, &TestSlot::trySpin);
}

void TestSlot::trySpin() {
    clearDelayCall(_pending);
    ISlotGame* machine = Qel::slotGame();
    if (!machine) return later(1, &TestSlot::trySpin);
    if (_machines == 0) return later(1, &TestSlot::tryFinish);
    if (machine->slotCount() != _machines) {
        int count = machine->slotCount();
        // Moves one machine at a time towards the wanted number and comes back after 3 seconds.
        // From 1 to 3 this takes two rounds, by way of 2.
        machine->setSlotCount(count + (count < _machines ? 1 : -1));
        return later(3, &TestSlot::trySpin);
    }
    refuseAlert();
    if (machine->isBusy() || !machine->context().isOpened() || Qel::isCovered())
        return later(1, &TestSlot::trySpin);
    // Counted at the start of the spin, so the goal is already met when bus_onRollComplete() asks
    // isDone().
    ++_spin;
    machine->spin();
    // Stops the reels almost at once to shorten the test. The machine is fetched again because it
    // may have closed in the meantime.
    delayCall(
        [] {
            if (ISlotGame* turning = Qel::slotGame()) turning->stopForce();
        },
        0.01);
}

/// Answers a question of the game, such as whether the player likes it, with its last button. An alert with one
/// button reports an error, and stays.
void TestSlot::refuseAlert() {
    Alerts& alerts = *Qel::application().engine.platform().alerts;
    const Alert* alert = alerts.current();
    if (alert && alert->buttons.size() > 1) alerts.press(int(alert->buttons.size()) - 1);
}

void TestSlot::bus_onRollComplete() {
    --_spinsLeft;
    clearDelayCall(_pending);
    ISlotGame* machine = Qel::slotGame();
    // The roll has been counted, but no step is scheduled while the machine is busy; a later event
    // has to carry the test on.
    if (machine && machine->isBusy()) return;
    if (!isDone()) return later(1, &TestSlot::trySpin);
    if (--_machines <= 0) return later(1, &TestSlot::tryFinish);
    // The next number of machines starts with fresh counters and the full number of spins.
    setGoals();
    Qel::conn().spinService().setTestMode(_how.mode);
    _spinsLeft = _how.spinCount;
    later(3, &TestSlot::trySpin);
}

void TestSlot::tryFinish() {
    ISlotGame* machine = Qel::slotGame();
    if (!machine) return;
    if (machine->isBusy()) return later(1, &TestSlot::tryFinish);
    later(5, &TestSlot::leave);
}

void TestSlot::leave() {
    // Set before exitSlot(), so that the lobby is recognized even if it opens during that call.
    _isLeaving = true;
    if (ISlotGame* machine = Qel::slotGame()) machine->exitSlot();
}

void TestSlot::complete() {
    // Listening ends first, so that events of the next test cannot start steps of this one.
    _listening.end();
    TestCase::complete();
}

// --- a hall

void TestSlots::test(std::function<void()> onComplete) {
    // The list is built when the test starts, from the user data of that moment. A queue that
    // already has entries is kept as it is.
    if (_testArray.empty()) {
        auto machines = Qel::services().slots().getAllByType(_type);
        std::ranges::sort(machines, {}, [](const auto& machine) { return machine->name(); });
        for (const auto& machine : machines) {
            const bool open = machine->lobbyType() >= SlotSetting::HIDE &&
                              machine->lobbyType() <= SlotSetting::FEATURED &&
                              isOpen(tileState(*machine, _type, Qel::userData()));
            if (open && !_excluded.contains(machine->id()))
                addTest(make<TestSlot>(machine->id(), machine->mode(), _how));
        }
    }
    TestQueue::test(std::move(onComplete));
}

}
