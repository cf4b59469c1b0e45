#pragma once
#include <vector>

namespace dunmire {

class Random;

/// In which respin each number of the server's list lands, and on which cell: a coin stays where it has landed.
/// The whole plan is made before the first reel turns; the screen only shows it.
struct HoldSpinPlan {
    struct Coin {
        int cell = 0;
        double value = 0;
    };
    struct Spin {
        int left = 0;                 ///< respins after this one if nothing lands in it
        std::vector<Coin> coins = {}; ///< coins that land in this spin
        std::vector<int> extras = {}; ///< cells that show a key or the like, which does not stay
    };
    int cells = 15; ///< cells of the board, counted row by row
    std::vector<Spin> spins;

    std::vector<Coin> board() const; ///< all coins at the end, by cell
    /// Puts up to `count` extras on random cells that have no coin yet.
    void addExtras(size_t spin, int count, Random& random);
    /// Adds counts[i] extras to spin i. Extras without a free cell move to the spin before.
    void spreadExtras(std::vector<int> counts, Random& random);
    /// Moves coins to other cells until `wanted` rows of five are full. Each coin still lands in the same spin.
    void fillRows(int wanted, Random& random);

private:
    void swap(int a, int b);
};

/// How a theme spreads the server's list over the respins, by one of three members:
///   chance  each coin lies hidden under its cell, and may appear whenever that cell turns
///   hand    coins come in handfuls. As with `chance`, all respins begin anew whenever something has landed
///   shares  coins are spread over a fixed number of spins
struct HoldSpinRules {
    int cells = 15, spins = 3;
    double chance = 0;
    struct Moment {
        int coins = 0, free = 0; ///< coins still to come; cells without a coin
        bool isDue = false;      ///< there were `patience` empty respins in a row
    };
    int (*hand)(const Moment& now, Random& random) = nullptr;
    int patience = 2; ///< empty respins in a row until a handful is due
    std::vector<int> (*shares)(int coins, int spins, Random& random) = nullptr;
    bool endsWithCoin = false; ///< one coin is kept for the last spin

    static const HoldSpinRules SHARK, DOOR_OF_HELL, NIGHT_OF_ZOMBIE, WAX_MUSEUM, MAGIC_LAMP, SAMURAI_OF_GHOST,
        OZ, ALICE, CHRISTMAS2019;
};

/// Wishes of a theme for one plan.
struct HoldSpinWishes {
    int extras = 0; ///< keys and the like, one at a time; only with `hand`
    /// Only with `chance`: cells that get no coin from the list, and the numbers that land there instead, in
    /// this order.
    std::vector<int> chosen = {};
    std::vector<double> forChosen = {};
};
HoldSpinPlan planHoldSpin(std::vector<double> values, const HoldSpinRules& rules, Random& random,
                          HoldSpinWishes wishes = {});

/// Every cell gets a coin that shows side 1 or 2. Only coins with side `mine` have a prize.
struct CoinSides {
    int cells = 15, mine = 1;
    std::vector<int> strip; ///< sides to draw from for a cell: 1, 2, or 0 for no coin yet
};
HoldSpinPlan planCoinSides(const std::vector<double>& prizes, const CoinSides& rules, Random& random);

/// Limits for planShares(), which spreads a total over `spins` spins with at most `most` in each.
struct Shares {
    int spins = 3, most = 15;
};
std::vector<int> planShares(int total, const Shares& rules, Random& random);

}
