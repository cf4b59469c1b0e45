#pragma once
#include "simulation/FreeSpinSession.h"
#include "simulation/TestBonusGameResult.h"
#include "simulation/TestDefaultSpinResult.h"
#include "utils/BingoHandler.h"

namespace dunmire {

/// Answers one player's spins where there is no server: draws a window, finds its outcome, and adds jackpot,
/// free spins and quest. Jackpot and quest are kept when the player changes the machine.
class OfflineSpins {
public:
    using Values = TestBonusGameResult::Values;

    OfflineSpins();
    ~OfflineSpins();
    OfflineSpins(const OfflineSpins&) = delete;

    /// Sets the machine that the player enters. `isFreeSpin` asks the machine's screen; without it, this object
    /// counts the free spins.
    void setSlotSetting(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin = {});
    /// Sets the jackpot below its next win when the machine opens. Without a BingoHandler, one is created.
    void setDebugData(BingoHandler* bingoHandler, double maxbet);
    /// Sets the test mode, see TestDefaultSpinResult::Mode.
    void setTestMode(int mode);
    /// Call it when the player leaves the machine.
    void clear();

    /// Answers a spin command with {"error": 0, "data": ...}. The data contains "test", by which the client
    /// recognises generated answers. None if no machine is set.
    Value getDebugData(const Value& data);
    /// Answers a spin of several machines at one bet.
    Value getVipDebugResult(const Value& data);

    /// Null if no machine is set.
    TestBonusGameResult* testBonusGameResult() const { return _testBonusGameResult.get(); }
    Values getBonusArgs(int count) const;
    Values getBonusOtherArgs(int count, double myScore, int otherCount) const;

private:
    Random& random() const { return _setting->services().random(); }
    const BingoHandler& bingoHandler();
    Value getSlotDebugResult(const Value& data);
    void refreshJackpot();
    double getRandomJackpot();
    Value checkQuest();
    Value checkHorsemanQuest(Value& reply);

    Ref<SlotSetting> _setting;
    std::function<bool()> _isFreeSpin;
    Ref<BingoHandler> _bingoHandler;
    Ref<TestDefaultSpinResult> _testSpinResult;
    Ref<TestBonusGameResult> _testBonusGameResult;

    // in hundredths of a coin:
    double _jackpot = 0;
    double _jackpotHit = 0; ///< amount of the next jackpot win; 0: not drawn yet
    int _jackpotIndex = 0;  ///< the collection item that the jackpot win brings

    FreeSpinSession _freeSpins;
    Value _roomWilds; ///< for the next free spin of each of the room's machines
    struct Progress {
        int current = 90, prize = 0;
    };
    Progress _quest, _meter; ///< of all quest machines, and of the headless horseman
    int _questIndex = 3;
};

}
