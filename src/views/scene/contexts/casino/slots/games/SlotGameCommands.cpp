// Console commands that play a machine's bonus game without the server.

#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

namespace {

/// A window that wins the bonus game, and how long the server's list would be at least and at most.
struct TestBonus {
    // Id 0 stands for every machine, so such a row must be the last one.
    int slotId;
    std::vector<int> window;
    int least, most;
};
const TestBonus TEST_BONUSES[] = {
    {229, {5, 9, 9, 9, 5, 2, 9, 9, 9, 1, 2, 3, 1, 2, 3}, 6, 6},
    {233, {4, 9, 9, 8, 9, 8, 5, 9, 9, 9, 9, 4, 7, 9, 3}, 8, 8},
    {244, {5, 2, 3, 1, 5, 2, 3, 8, 4, 9, 9, 9, 9, 9, 9}, 3, 5},
    {249, {5, 2, 3, 1, 5, 2, 3, 8, 4, 9, 9, 9, 9, 9, 9}, 10, 24},
    {0, {5, 2, 3, 1, 5, 2, 3, 8, 4, 1, 2, 3, 9, 9, 9}, 3, 5}, // any other machine
};

// Takes the first row that fits: machine 244 gets the third row, a machine without a row of its
// own the one with id 0.
const TestBonus& testBonus(int slotId) {
    for (const TestBonus& bonus : TEST_BONUSES) {
        if (bonus.slotId == slotId || bonus.slotId == 0) return bonus;
    }
    // Reached only if the table has no row with id 0.
    return *std::rbegin(TEST_BONUSES);
}

template <typename T>
Value toList(const std::vector<T>& items) {
    return Value::list(std::vector<Value>(items.begin(), items.end()));
}

}

// Both commands capture this screen, so they are registered with its `alive` scope.
void SlotGame::registerBonusCommands() {
    Console::serve(alive, "bonus", [this] { playTestBonus(); });
    Console::serve(alive, "testbonus", [this] {
        driveTestBonus();
        playTestBonus();
    });
}

// Builds a result from the table's window and hands it to enterBonusGame(), so the bonus game then
// runs and pays like one that was won by a spin.
void SlotGame::playTestBonus() {
    if (isBusy()) return Console::println("the machine is busy", LogType::WARNING);
    SpinService& simulation = Qel::conn().spinService();
    const TestBonus& bonus = testBonus(_setting->id());
    Value reply =
        simulation.getDebugData(Value::object({{"line", line()}, {"bet", bet()}, {"slot", 1}}))["data"];
    // The table's window replaces the one in the debug reply, because a random window would rarely
    // win the bonus game.
    reply.set("result", toList(bonus.window));
    reply.set("test", 1);
    reply.set("win", 0);
    auto result = _bingoHandler->createSpinResult(int64_t(bet()), line(), reply);
    // No stake is taken for this round, so it earns no experience either.
    result->exp = 0;
    // The length is drawn between the row's bounds, 3 to 5 for machine 244; equal bounds, as 6 and
    // 6 for 229, fix it.
    result->setBonus(toList(simulation.getBonusArgs(int(Qel::random().range(bonus.least, bonus.most)))));
    enterBonusGame(result);
}

/// Lets the bonus game and all popups play by themselves until the bonus game has ended.
void SlotGame::driveTestBonus() {
    // Ends an earlier drive first, or a repeated command would handle each event twice.
    _testBonus.end();
    // Takes a function instead of a pointer, because the target is looked up a second later, when
    // another one may be current or none.
    auto playSoon = [this](std::function<ITest*()> find) {
        _testBonus.after(1, [find] {
            if (ITest* next = find()) next->test();
        });
    };
    EventDispatcher& bus = Qel::eventBus();
    _testBonus.on(bus, SlotEvent::ENTER_BONUS_GAME, [playSoon](Event&) {
        playSoon([] { return Qel::contextManager().getContext<ITest>(ContextName::BONUS_GAME); });
    });
    // An opening in either manager triggers the current popup of both.
    for (PopUpManager* popups : {&Qel::popupManager(), &Qel::systemPopupManager()}) {
        _testBonus.on(*popups, UIEvent::OPEN_COMPLETED, [playSoon](Event&) {
            for (PopUpManager* each : {&Qel::popupManager(), &Qel::systemPopupManager()})
                playSoon([each]() -> ITest* { return each->current(); });
        });
    }
    // Once the bonus game has ended, popups wait for the player again.
    _testBonus.on(bus, SlotEvent::BONUS_COMPLETE, [this](Event&) { _testBonus.end(); });
}

}
