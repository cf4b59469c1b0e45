#pragma once
#include "datas/PayTableData.h"
#include "server/Tables.h"
#include "simulation/Outcome.h"
#include "simulation/TestBonusGameResult.h"
#include "simulation/TestSpinResult.h"
#include "utils/BingoHandler.h"

namespace dunmire::server {

/// A player's seat at a machine: the machine's tables, prepared once, and the generator of its windows.
class Seat {
public:
    Seat(Tables& tables, Random& random, int machineId)
        : rules(tables, random), machine(make<SlotSetting>(rules, machineId)), evaluator(*machine),
          bonuses(machine), _windows(TestSpinResult::create(machine, [this] { return _isFreeSpin; })) {
        _windows->setMode(TestDefaultSpinResult::FAST_TEST); // no scripted windows
        _windows->keepScatters();
    }
    Seat(const Seat&) = delete;

    /// Draws a window for the spin, and finds its result.
    Ref<SpinResult> draw(const RuledSpin& spin) {
        // the free spins of some machines have strips of their own
        useReels(spin.freeSpins["reels"]);
        _isFreeSpin = spin.isFree();
        return outcomeOf(spin, _windows->nextResult(1)[0], evaluator, bonuses);
    }

    Rules rules;
    Ref<SlotSetting> machine;
    BingoHandler evaluator;
    TestBonusGameResult bonuses;

private:
    void useReels(const Value& strips) {
        if (strips == _reels) return;
        _reels = strips;
        rules.eventBus().dispatch("slot_change_reels",
                                  strips.isNone() ? machine->payTable().reel_symbols() : strips);
    }

    Ref<TestDefaultSpinResult> _windows;
    Value _reels;
    bool _isFreeSpin = false;
};

}
