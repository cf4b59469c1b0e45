#pragma once
#include <array>
#include <vector>

namespace dunmire {

class Random;

/// Where and when the cards of the server's list are turned over. A level lasts five spins; who finds five
/// clues in it goes on to the next, and behind the third waits a jackpot.
struct CluePlan {
    static constexpr int SPINS = 5, CELLS = 15, CLUES = 5, LEVELS = 3;
    struct Card {
        double value = 0; ///< 0: there is none
        bool hasClue = false;
    };
    using Window = std::array<Card, CELLS>; ///< row by row
    struct Level {
        std::array<Window, SPINS> spins = {};
        std::vector<Card> cards; ///< the same ones in the order of the list
        bool isPassed = false;
    };
    std::vector<Level> levels;
    double jackpot = 0;
};

/// A number that is not above 0 ends a level that has been passed.
CluePlan planClues(const std::vector<double>& list, Random& random);

}
