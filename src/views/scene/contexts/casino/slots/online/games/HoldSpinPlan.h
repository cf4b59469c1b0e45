#pragma once
#include <vector>

namespace dunmire {

class Random;

/// In which respin each number of the server's list lands, and on which cell: a coin stays where it has landed.
/// All of it is decided before the first reel turns, the screen only shows it.
struct HoldSpinPlan {
    struct Coin {
        int cell = 0;
        double value = 0;
    };
    struct Spin {
        int left = 0;                 ///< respins after this one, should nothing land
        std::vector<Coin> coins = {}; ///< the new ones
        std::vector<int> extras = {}; ///< cells that show a key or the like, which does not stay
    };
    int cells = 15; ///< counted row by row
    std::vector<Spin> spins;

    std::vector<Coin> board() const; ///< how it ends, cell by cell
    /// Puts extras on cells without a coin, as far as there are any.
    void addExtras(size_t spin, int count, Random& random);
    /// So many in each spin. Those that find no room between the coins come earlier.
    void spreadExtras(std::vector<int> counts, Random& random);
    /// Moves coins to other cells until so many rows of five are full. None comes earlier or later.
    void fillRows(int wanted, Random& random);

private:
    void swap(int a, int b);
};

/// How a theme spreads the list. Three ways, of which it names one:
///   chance  each coin lies hidden under its cell, and may come up whenever that cell turns
///   hand    handfuls; like the first, it begins again with all respins whenever something has landed
///   shares  over a fixed number of spins
struct HoldSpinRules {
    int cells = 15, spins = 3;
    double chance = 0;
    struct Moment {
        int coins = 0, free = 0; ///< still to come; cells without a coin
        bool isDue = false;      ///< the player has waited long enough
    };
    int (*hand)(const Moment& now, Random& random) = nullptr;
    int patience = 2; ///< empty respins in a row, before a handful is due
    std::vector<int> (*shares)(int coins, int spins, Random& random) = nullptr;
    bool endsWithCoin = false; ///< one is kept for the last of them

    static const HoldSpinRules SHARK, DOOR_OF_HELL, NIGHT_OF_ZOMBIE, WAX_MUSEUM, MAGIC_LAMP, SAMURAI_OF_GHOST,
        OZ, ALICE, CHRISTMAS2019;
};

/// What a theme asks for besides.
struct HoldSpinWishes {
    int extras = 0; ///< one at a time, between the coins of a game that deals by the handful
    /// Where hidden coins are drawn by chance: cells that are kept free of them, and what lands there instead,
    /// in this order.
    std::vector<int> chosen = {};
    std::vector<double> forChosen = {};
};
HoldSpinPlan planHoldSpin(std::vector<double> values, const HoldSpinRules& rules, Random& random,
                          HoldSpinWishes wishes = {});

/// Every cell gets a coin of one of two sides, 1 and 2. Only those of one side have numbers.
struct CoinSides {
    int cells = 15, mine = 1;
    std::vector<int> strip; ///< what a cell may show: a side, or 0
};
HoldSpinPlan planCoinSides(const std::vector<double>& prizes, const CoinSides& rules, Random& random);

/// So many things over so many spins, none of which has room for more than so many.
struct Shares {
    int spins = 3, most = 15;
};
std::vector<int> planShares(int total, const Shares& rules, Random& random);

}
