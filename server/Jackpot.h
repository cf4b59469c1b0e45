#pragma once
#include "server/Casino.h"

namespace dunmire::server {

/// A jackpot that everybody's bets feed, in hundredths of a coin as the client knows it.
///
/// A spin wins it by a chance of share() x bet / jackpot. So every bet gets the same share back in the long run,
/// however large the jackpot is. It begins with a number of the bets that are usually played for it, and is
/// never less than that: who plays higher plays for more.
class Jackpot {
public:
    /// That a room of several machines has: for three, four and five symbols in a VIP room, elsewhere for each
    /// bet and number of machines.
    static int countOf(SlotSetting& room);

    /// The place is a machine's mode, or the jackpot's position in a room; both count from 1.
    Jackpot(Casino& casino, SlotSetting& machine, int place);
    /// Of a room, in the order of their places.
    static Value all(Casino& casino, SlotSetting& room);

    double amount() const { return _record.get<double>("jp"); }
    int item() const { return _record.get<int>("jp_id"); } ///< of the collection that goes with it
    double rise() const;  ///< every second, because the house's own guests play for it
    double share() const; ///< of the bets, which comes back as this jackpot
    void feed(double bet);
    bool isWonBy(double bet); ///< draws whether a spin for so many coins wins it
    double win();             ///< the coins that it pays; the next one begins

private:
    void start();
    void letGuestsPlay();
    double guestBets() const;
    double part() const; ///< of each bet that is played for this one
    double usualBet() const;
    double least() const;
    void put(double amount);

    Casino& _casino;
    SlotSetting& _machine;
    int _place;
    std::string _key;
    Value _record;
};

}
