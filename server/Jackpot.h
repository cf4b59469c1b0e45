#pragma once
#include "server/Casino.h"

namespace dunmire::server {

/// A jackpot that grows with all players' bets. Amounts are in hundredths of a coin, as in the client.
///
/// The probability that a spin wins it is share() x bet / jackpot, so that in the long run every bet returns
/// the same part, whatever the size of the jackpot. A new jackpot starts at a multiple of the average bet on
/// the machine, in whatever mode, and is never below that, so higher bets lead to higher jackpots.
class Jackpot {
public:
    /// Number of jackpots of a room. A VIP room has three, for three, four and five symbols; other rooms have
    /// one for each combination of bet level and number of machines.
    static int countOf(SlotSetting& room);
    /// Name of a jackpot's record. In halls it contains the bet, so that a jackpot keeps its bet when levels
    /// change.
    static std::string keyOf(SlotSetting& machine, int place);

    /// `place` is the mode on single machines, and the jackpot's number in rooms; both count from 1.
    Jackpot(Casino& casino, SlotSetting& machine, int place);
    /// All jackpots of a room, in the order of their places.
    static Value all(Casino& casino, SlotSetting& room);

    double amount() const { return _record.get<double>("jp"); }
    int item() const { return _record.get<int>("jp_id"); } ///< collection item that the winner gets
    double rise() const;  ///< growth per second by the bets of invented players
    double share() const; ///< part of all bets that this jackpot returns
    void feed(double bet);
    bool isWonBy(double bet); ///< draws whether a spin at this total bet wins the jackpot
    double win();             ///< returns the coins of the jackpot and starts a new one

private:
    void start();
    void takeOlderRecords();
    void letGuestsPlay();
    double guestBets() const;
    double part() const; ///< part of a bet that counts for this jackpot
    double usualBet() const;
    double least() const;
    void put(double amount);

    Casino& _casino;
    SlotSetting& _machine;
    int _place;
    std::string _key, _usualKey; ///< of the records of the jackpot and of the average bet
    Value _record;
    double _usual; ///< the average bet
};

}
