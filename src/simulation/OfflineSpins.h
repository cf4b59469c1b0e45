#pragma once
#include "simulation/FreeSpinSession.h"
#include "simulation/TestBonusGameResult.h"
#include "simulation/TestDefaultSpinResult.h"
#include "utils/BingoHandler.h"

namespace dunmire {

/// The coins of all line and table wins, at a bet per line. Free spins and bonus games are paid as they are
/// played, a jackpot has an amount of its own.
double lineWins(const BingoHandler::Wins& wins, double bet);

/// Plays the server's part for one player's spins: draws a window, evaluates it and makes the whole reply,
/// with jackpot, free spins, bonus values and quest. What runs over several spins lasts as long as this does,
/// also from machine to machine.
class OfflineSpins {
public:
    using Values = TestBonusGameResult::Values;

    OfflineSpins();
    ~OfflineSpins();
    OfflineSpins(const OfflineSpins&) = delete;

    /// The player enters a machine. Its screen knows whether free spins are on; without one, these answers do.
    void setSlotSetting(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin = {});
    /// The machine opens: the jackpot starts below its next hit. Without an evaluator one is made.
    void setDebugData(BingoHandler* bingoHandler, double maxbet);
    /// The local server counts the free spins itself, and tells how many are left before the next answer.
    void setFreeSpins(int scatter);
    /// See TestDefaultSpinResult::Mode.
    void setTestMode(int mode);
    /// For the live server: no show of what the machine has at the beginning, and free spins win further ones.
    void playLive();
    /// The player leaves the machine.
    void clear();

    /// Takes the data of a spin command and returns {"error": 0, "data": reply}. Replies carry "test", which
    /// makes the client treat them as its own. None outside a machine.
    Value getDebugData(const Value& data);
    /// Of several machines on one bet.
    Value getVipDebugResult(const Value& data);

    /// Null outside a machine.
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
    Ref<BingoHandler> _bingoHandler;
    Ref<TestDefaultSpinResult> _testSpinResult;
    Ref<TestBonusGameResult> _testBonusGameResult;

    // in hundredths of a coin
    double _jackpot = 0;
    double _jackpotHit = 0; ///< what the next jackpot win pays; 0 when not drawn yet
    int _jackpotIndex = 0;  ///< the collection item that goes with it
    Value _jackpots;        ///< of the room

    FreeSpinSession _freeSpins;
    int _progress = 90, _prize = 0, _questIndex = 3;
};

}
