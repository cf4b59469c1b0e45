#pragma once
#include "datas/PayTableData.h"
#include "server/Tables.h"
#include "simulation/OfflineSpins.h"
#include "utils/BingoHandler.h"

namespace dunmire::server {

/// A player's seat at a machine: the machine's tables, prepared once, and the generator of its windows.
class Seat {
public:
    Seat(Tables& tables, Random& random, int machineId)
        : rules(tables, random), machine(make<SlotSetting>(rules, machineId)), evaluator(*machine) {
        spins.setSlotSetting(machine, [this] { return isFreeSpin; });
        spins.playLive();
        spins.setDebugData(&evaluator, 0);
    }
    Seat(const Seat&) = delete;

    /// Sets the strips for the next window, one for each reel; none: the machine's own strips.
    void useReels(const Value& strips) {
        if (strips == _reels) return;
        _reels = strips;
        rules.eventBus().dispatch("slot_change_reels",
                                  strips.isNone() ? machine->payTable().reel_symbols() : strips);
    }

    Rules rules;
    Ref<SlotSetting> machine;
    BingoHandler evaluator;
    OfflineSpins spins;
    bool isFreeSpin = false; ///< true if the next spin is a free spin

private:
    Value _reels;
};

}
