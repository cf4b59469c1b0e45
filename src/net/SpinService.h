#pragma once
#include "definition/CommandId.h"
#include "net/GameService.h"
#include "simulation/OfflineSpins.h"

namespace dunmire {

/// The spin. Every answer is a "spin_result"; when none comes within 30 seconds, the service gives one itself.
///
/// It also has what answers in place of the server when there is none. Bonus games ask that for values in live
/// play too, so every machine that is entered is made known to it.
class SpinService : public GameService, public OfflineSpins {
public:
    static constexpr int CMD_ID = CommandId::SPIN;
    static constexpr int TIMEOUT = 201200; ///< the error of its own answer

    explicit SpinService(ServiceSurroundings& surroundings);

    Service& send(double bet, int line, int slot = 1);
    /// Several machines on one bet, which is given by its place in the machine's bet_level, from 1.
    Service& sendVipSpin(int slotCount, int betLevel);
    Value getDebugData(const Value& data) override { return OfflineSpins::getDebugData(data); }
};

}
