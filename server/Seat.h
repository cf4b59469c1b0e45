#pragma once
#include "datas/PayTableData.h"
#include "server/Tables.h"
#include "simulation/OfflineSpins.h"
#include "utils/BingoHandler.h"

namespace dunmire::server {

/// A player at a machine: what is laid out for it once, and the source of its windows.
class Seat {
public:
    Seat(Tables& tables, Random& random, int machineId)
        : rules(tables, random), machine(make<SlotSetting>(rules, machineId)), evaluator(*machine) {
        spins.setSlotSetting(machine, [this] { return isFreeSpin; });
        spins.playLive();
        spins.setDebugData(&evaluator, 0);
    }
    Seat(const Seat&) = delete;

    /// Strips for the next window, one a reel; none for the machine's own.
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
    bool isFreeSpin = false; ///< the next one

private:
    Value _reels;
};

}
