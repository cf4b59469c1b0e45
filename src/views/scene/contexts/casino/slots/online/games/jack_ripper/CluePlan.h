#pragma once
#include <array>
#include <vector>

namespace dunmire {

class Random;

/// In which spin each card of the server's list is turned over, and on which cell. A level lasts five spins.
/// Five clues in it lead to the next level; a jackpot follows the third.
struct CluePlan {
    static constexpr int SPINS = 5, CELLS = 15, CLUES = 5, LEVELS = 3;
    struct Card {
        double value = 0; ///< 0 if the cell has no card
        bool hasClue = false;
    };
    using Window = std::array<Card, CELLS>; ///< cells, row by row
    struct Level {
        std::array<Window, SPINS> spins = {};
        std::vector<Card> cards; ///< all cards of `spins`, in the order of the list
        bool isPassed = false;
    };
    std::vector<Level> levels;
    double jackpot = 0;
};

/// `list` is the server's. A number of 0 or less ends a level that the player passes.
CluePlan planClues(const std::vector<double>& list, Random& random);

}
