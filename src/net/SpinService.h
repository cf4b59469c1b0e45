#pragma once
#include "definition/CommandId.h"
#include "net/GameService.h"
#include "simulation/OfflineSpins.h"

namespace dunmire {

/// The spin command. Every answer is a "spin_result"; after 30 seconds without one, the service dispatches a
/// time-out.
///
/// The service also owns the generator of offline answers. Bonus games take values from it in online play too,
/// so every machine that the player enters must be set here.
class SpinService : public GameService, public OfflineSpins {
public:
    static constexpr int CMD_ID = CommandId::SPIN;
    static constexpr int TIMEOUT = CMD_ID * 1000 + TIMED_OUT; ///< error code of the service's own time-out

    explicit SpinService(ServiceSurroundings& surroundings);

    Service& send(double bet, int line, int slot = 1);
    /// Spins several machines at one bet, given as an index from 1 into the machine's bet_level.
    Service& sendVipSpin(int slotCount, int betLevel);
    Value getDebugData(const Value& data) override;
};

}
