#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

#include <array>

namespace dunmire {

class VipSlotGame;

/// The three jackpots over the machines of a VIP room, for three, four and five of its symbols on one machine.
/// Jackpots that the bet does not reach are grey. After a player has won one, the winner's name and the meter
/// are shown in turns for a minute.
///
/// Jackpots count from 0 here; their display objects are called "jackpot_x3" to "jackpot_x5".
class VipJackpotContext : public Context {
public:
    static constexpr size_t COUNT = 3;
    explicit VipJackpotContext(VipSlotGame& room);

    /// Takes the jackpots from the server's reply to entering the room or to a spin.
    void setJackpot(const Value& reply);
    double meter(size_t index) const { return _jackpots.at(index).meter; } ///< in hundredths of a coin

    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;

private:
    void room_onCountChange();
    void room_onBetChange();
    void setMeter(size_t index, double value);
    void countTo(size_t index, double value);
    void announce(size_t index, const Value& hitter);
    void writeHitter(size_t index);
    void takeTurns(size_t index);
    void show(size_t index, const char* name);
    Sprite* jackpot(size_t index) const;
    void removeDisplay();

    struct Jackpot {
        double meter = 0;
        Scope::Id counting = 0, announcing = 0;
        int turnsLeft = 0;
        std::string hitter = {}; ///< name of the winner that is shown
    };
    VipSlotGame& _room;
    std::array<Jackpot, COUNT> _jackpots;
    Ref<Sprite> _display; ///< the jackpots' display; each number of machines has its own
};

}
