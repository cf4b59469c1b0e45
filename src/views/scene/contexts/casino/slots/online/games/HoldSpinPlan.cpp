/*
 * Decides before the show which coin lands in which cell and in which respin, so that the reels
 * only have to play a finished plan. planHoldSpin() hands the numbers to a Planner, which gives
 * each a random free cell and deals them out in one of three ways: by a drawn hand per respin, by
 * shares fixed in advance, or by a chance for each hidden coin. planShares() splits a total into
 * random parts, and planCoinSides() fills a whole board with coins of two sides, planning
 * backwards from the last respin. The methods of HoldSpinPlan rework a finished plan: they add
 * extras, swap cells, or change how many rows end up full.
 */
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"

#include "base/Random.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <numeric>

namespace dunmire {

namespace {

constexpr int COLUMNS = 5;

/// A random number from 0 to 1, most often near the middle.
double bell(Random& random) {
    // The weights cut the range into eight equal parts, and the draw is even within a part. They
    // add up to 1000, with 682 on the two middle parts, so about two results in three lie between
    // 0.375 and 0.625.
    constexpr std::array<double, 8> WEIGHTS{2, 21, 136, 341, 341, 136, 21, 2};
    const size_t place = NumberUtil::getRandIndexByWeight(std::span<const double>(WEIGHTS), random);
    return (double(place) + random.next()) / double(WEIGHTS.size());
}

int nearest(double value) { return int(std::floor(value + 0.5)); }

/// Spreads the coins about evenly over the spins.
std::vector<int> evenShares(int coins, int spins, Random& random) {
    std::vector<int> shares;
    for (int left = spins; left > 1; --left) {
        // A share is at most twice the whole-number average: 15 coins in 5 spins average 3, so the
        // first draw gives 0 to 6, and a bell of 0.5 gives 3. As at least two spins are left here,
        // a share can't exceed the coins that remain.
        shares.push_back(nearest(bell(random) * (coins / left) * 2));
        coins -= shares.back();
    }
    shares.push_back(coins);
    return ArrayUtil::shuffle(std::move(shares), random);
}

/// Each spin gets about half of the coins that are left; then the shares are shuffled.
std::vector<int> halvedShares(int coins, int spins, Random& random) {
    std::vector<int> shares;
    for (int left = spins; left > 1; --left) {
        // bell() / 2 lies between 0 and a half, most often near a quarter: with 16 coins left, a
        // bell of 0.5 gives 4. What remains after the draws goes to one spin as a whole, and the
        // shuffle hides which.
        shares.push_back(nearest(bell(random) * coins / 2));
        coins -= shares.back();
    }
    shares.push_back(coins);
    return ArrayUtil::shuffle(std::move(shares), random);
}

/// In each spin every free cell has the same chance of a coin; the last spin gets the coins that are left.
std::vector<int> fairShares(int coins, int spins, Random& random) {
    std::vector<int> shares;
    int free = 15;
    for (int left = spins - 1; left >= 0; --left) {
        int landed = 0;
        for (int cell = 0; cell < free && coins > 0; ++cell) {
            // `left` counts the spins after this one. With 8 coins, 15 free cells and 4 spins to
            // follow, a cell's chance is 8 / 15 / 4, about 0.13. In the last spin nothing is
            // drawn, and coins land without a miss.
            if (left > 0 && !random.chance(double(coins) / free / left)) continue;
            ++landed;
            --coins;
            --free;
        }
        // The loop can end before the coins do, because `free` falls while `cell` rises: 8 coins
        // for 9 free cells stop after 5, and the other 3 are added here. These shares aren't
        // shuffled, since each was drawn for its own spin.
        if (left == 0) landed += std::exchange(coins, 0);
        shares.push_back(landed);
    }
    return shares;
}

/// Each spin gets a random part of the coins that are left; then the shares are shuffled.
std::vector<int> anyShares(int coins, int spins, Random& random) {
    std::vector<int> shares;
    for (int left = spins; left > 1; --left) {
        // The index is below the number of coins, so a draw leaves at least one coin for the spins
        // that follow.
        shares.push_back(int(random.index(size_t(coins))));
        coins -= shares.back();
    }
    shares.push_back(coins);
    return ArrayUtil::shuffle(std::move(shares), random);
}

}

const HoldSpinRules HoldSpinRules::SHARK{.chance = 0.3};
const HoldSpinRules HoldSpinRules::SAMURAI_OF_GHOST{.chance = 0.2};
const HoldSpinRules HoldSpinRules::DOOR_OF_HELL{
    .hand =
        [](const Moment& now, Random& random) {
            // A hand of 0 to 4 coins, raised to at least 1 when a coin is due. With a patience of
            // 1, that is after a single respin without a coin or an extra.
            return std::max(int(random.index(size_t(std::min(5, now.coins)))), int(now.isDue));
        },
    .patience = 1};
const HoldSpinRules HoldSpinRules::NIGHT_OF_ZOMBIE{.hand = [](const Moment& now, Random& random) {
    int count = random.chance(0.7) ? int(random.index(size_t(now.free))) : 0;
    if (!count && now.isDue) count = 1 + int(random.index(size_t(now.free)));
    return std::min(count, 5);
}};
const HoldSpinRules HoldSpinRules::WAX_MUSEUM{.spins = 5, .shares = evenShares};
const HoldSpinRules HoldSpinRules::MAGIC_LAMP{.cells = 30, .spins = 5, .shares = halvedShares};

const HoldSpinRules HoldSpinRules::CHRISTMAS2019{.spins = 5, .shares = fairShares};
const HoldSpinRules HoldSpinRules::ALICE{.shares = anyShares, .endsWithCoin = true};
const HoldSpinRules HoldSpinRules::OZ{.cells = 36, .shares = anyShares, .endsWithCoin = true};

namespace {

class Planner {
public:
    Planner(std::vector<double> values, const HoldSpinRules& rules, Random& random, HoldSpinWishes wishes)
        : _rules(rules), _random(random), _wishes(std::move(wishes)), _values(std::move(values)) {
        // Chosen cells stay out of the random ones, so that an ordinary number can't land there.
        for (int cell = 0; cell < rules.cells; ++cell) {
            if (!std::ranges::count(_wishes.chosen, cell)) _free.push_back(cell);
        }
        _free = ArrayUtil::shuffle(std::move(_free), random);
        // numbers without a free cell land on a chosen cell, or are added to another coin
        std::vector<double>& waiting = _wishes.forChosen;
        // The sum of the numbers is kept as long as there is a free cell. With 15 cells, one of
        // them chosen, and 16 numbers, 14 have a free cell, number 14 waits for the chosen cell,
        // and number 15 is added to number 15 % 14 = 1.
        for (size_t i = _free.size(); i < _values.size(); ++i) {
            if (waiting.size() < _wishes.chosen.size())
                waiting.push_back(_values[i]);
            else if (!_free.empty())
                _values[i % _free.size()] += _values[i];
        }
        _values.resize(std::min(_values.size(), _free.size()));
        _plan.cells = rules.cells;
    }

    HoldSpinPlan byChance() {
        // a number of 0 takes up a cell, but no coin appears there
        std::vector<HoldSpinPlan::Coin> hidden;
        for (size_t i = 0; i < _values.size(); ++i) {
            if (_values[i] > 0) hidden.push_back({_free[i], _values[i]});
        }
        // A value of 0 marks a chosen cell here; it gets its number only when it lands. Sorting by
        // cell also puts the coins of each spin in that order, since the pass below keeps it.
        for (int cell : _wishes.chosen) hidden.push_back({cell, 0});
        std::ranges::sort(hidden, {}, &HoldSpinPlan::Coin::cell);
        size_t next = 0; // index in forChosen
        int left = _rules.spins, landed = 0;
        while (left > 0 && landed < _rules.cells) {
            HoldSpinPlan::Spin spin{.left = --left};
            std::erase_if(hidden, [&](HoldSpinPlan::Coin coin) {
                // In the last respin the first coin that can land does so without a draw. That
                // sets `left` back, so the coins after it in the same pass depend on chance again.
                // The game therefore can't run out of respins while a coin with a number is
                // hidden.
                if (left > 0 && !_random.chance(_rules.chance)) return false;
                if (coin.value == 0) {
                    // A chosen cell for which no number waits stays hidden, and doesn't prolong
                    // the game.
                    if (next == _wishes.forChosen.size()) return false;
                    coin.value = _wishes.forChosen[next++];
                }
                left = _rules.spins;
                spin.coins.push_back(coin);
                return true;
            });
            landed += int(spin.coins.size());
            _plan.spins.push_back(std::move(spin));
        }
        return std::move(_plan);
    }

    HoldSpinPlan byHand() {
        int extras = _wishes.extras;
        int left = _rules.spins, quiet = 0;
        while (!_values.empty() || extras > 0) {
            // `quiet` counts the respins in a row that brought neither coin nor extra; once it
            // reaches the patience, the hand is told that a coin is due.
            const int coins = int(_values.size()), free = int(_free.size());
            int count = std::min(
                coins, _rules.hand({.coins = coins, .free = free, .isDue = quiet >= _rules.patience}, _random));
            if (extras > 0 && count == free) --count; // leave a cell for the extra
            HoldSpinPlan::Spin& spin = land(count, --left);
            quiet = count > 0 ? 0 : quiet + 1;
            // With a patience of 1, the second quiet respin in a row gets an extra for certain;
            // otherwise the chance is 0.7. addExtras() doesn't lengthen the list of spins, so the
            // reference `spin` stays valid.
            if (extras > 0 && (quiet > _rules.patience || _random.chance(0.7))) {
                _plan.addExtras(_plan.spins.size() - 1, 1, _random);
                --extras;
                quiet = 0;
            }
            if (!spin.coins.empty() || !spin.extras.empty()) left = _rules.spins;
        }
        while (left > 0 && !_free.empty()) land(0, --left);
        return std::move(_plan);
    }

    HoldSpinPlan byShares() {
        // If coins fill the board, keep one for the last spin, or no reel would turn in it. With fairShares all
        // reels turn in every spin.
        const bool isFull = _values.size() == _free.size() && _rules.shares != fairShares;
        // 15 numbers for 15 free cells: 14 are shared out, and the last spin gets one on top of
        // its share.
        const int kept = !_values.empty() && (isFull || _rules.endsWithCoin) ? 1 : 0;
        std::vector<int> shares = _rules.shares(int(_values.size()) - kept, _rules.spins, _random);
        shares.back() += kept;
        // land() takes numbers from the end, so the reversal makes them land in the order of the
        // list.
        std::ranges::reverse(_values);
        for (size_t i = 0; i < shares.size(); ++i) land(shares[i], _rules.spins - 1 - int(i));
        return std::move(_plan);
    }

private:
    /// Adds a spin with the next coins from the end of the list, sorted by cell, because reels stop in that
    /// order.
    HoldSpinPlan::Spin& land(int count, int left) {
        // `count` must not exceed the free cells or the numbers left. The cells are already in
        // random order, so the last ones are a random pick. The returned reference holds until the
        // next spin is added.
        std::vector<int> cells(_free.end() - count, _free.end());
        _free.resize(_free.size() - size_t(count));
        std::ranges::sort(cells);
        HoldSpinPlan::Spin& spin = _plan.spins.emplace_back(HoldSpinPlan::Spin{.left = left});
        for (int cell : cells) {
            spin.coins.push_back({cell, _values.back()});
            _values.pop_back();
        }
        return spin;
    }

    const HoldSpinRules& _rules;
    Random& _random;
    HoldSpinWishes _wishes;
    std::vector<double> _values;
    std::vector<int> _free; ///< cells without a coin, in random order
    HoldSpinPlan _plan;
};

}

HoldSpinPlan planHoldSpin(std::vector<double> values, const HoldSpinRules& rules, Random& random,
                          HoldSpinWishes wishes) {
    Planner planner(std::move(values), rules, random, std::move(wishes));
    // A rule set with a hand uses it even if it has shares too; one with neither goes by chance.
    if (rules.hand) return planner.byHand();
    return rules.shares ? planner.byShares() : planner.byChance();
}

std::vector<int> planShares(int total, const Shares& rules, Random& random) {
    constexpr std::array<double, 6> WEIGHTS{7, 13, 17, 16, 14, 10};
    // The limit makes a solution certain: a total of at most spins * most also keeps `sure` from
    // exceeding `most`, so the range drawn below is never negative.
    total = std::clamp(total, 0, rules.spins * rules.most);
    auto draw = [&] { return int(NumberUtil::getRandIndexByWeight(std::span<const double>(WEIGHTS), random)); };
    int sure = draw(); // minimum for each spin
    if (total < rules.spins * sure) sure = draw();
    // If two draws ask for too much, half the average is the minimum: a total of 12 in 5 spins
    // gives 12 / 10 = 1, and the other 7 are dealt out at random.
    if (total < rules.spins * sure) sure = total / (2 * rules.spins);
    const int most = rules.most - sure;
    while (true) {
        int left = total - rules.spins * sure;
        std::vector<int> shares;
        for (int spin = 1; spin < rules.spins; ++spin) {
            shares.push_back(std::min(left, int(random.index(size_t(most + 1)))));
            left -= shares.back();
        }
        if (left > most) continue; // the last spin can't take the rest: draw again
        shares.push_back(left);
        for (int& share : shares) share += sure;
        return ArrayUtil::shuffle(std::move(shares), random);
    }
}

HoldSpinPlan planCoinSides(const std::vector<double>& prizes, const CoinSides& rules, Random& random) {
    // FEWEST is the number of respins that a plan must have; after PATIENCE planned respins, the next fills the
    // board.
    constexpr int FEWEST = 3, PATIENCE = 5;
    int tries = 100; // limit, because a small board without prizes always fills up in fewer than FEWEST respins
    // Sides are numbered 1 and 2, and 0 is a cell without a coin, so 3 minus one side is the
    // other.
    const int other = 3 - rules.mine;
    std::vector<std::vector<int>> rows;
    std::vector<bool> filled;
    int empty = rules.cells, mine = 0;
    while (empty > 0) {
        if (rows.empty()) {
            filled.assign(size_t(rules.cells), false);
            // `mine` is the number of prizes that still need a cell. It never exceeds `empty`:
            // when the two are equal, a cell gets a prize or stays open, but not the other side.
            mine = std::min(int(prizes.size()), rules.cells);
        }
        const int number = int(rows.size()) + 1;
        // At most this many coins land in one respin, 6 on a board of 15. A respin past PATIENCE
        // ignores the limit.
        int quota = rules.cells / 3 + 1;
        std::vector<int>& row = rows.emplace_back(size_t(rules.cells), 0);
        for (size_t cell = 0; cell < row.size(); ++cell) {
            if (filled[cell]) continue;
            int side = 0;
            if (number > PATIENCE)
                side = mine > 0 ? rules.mine : other;
            else if (quota == 0)
                side = 0;
            else if (empty == mine)
                side = random.next() > 0.5 ? rules.mine : 0;
            else
                side = mine > 0 && !rules.strip.empty() ? rules.strip[random.index(rules.strip.size())] : other;
            if (!side) continue;
            row[cell] = side;
            filled[cell] = true;
            --empty;
            --quota;
            mine -= side == rules.mine;
        }
        if (empty == 0 && number < FEWEST && --tries > 0) {
            // The cleared list makes the next pass reset `filled` and `mine` too.
            rows.clear();
            empty = rules.cells;
        }
    }
    // the respin that was planned last comes first in the game
    HoldSpinPlan plan{.cells = rules.cells};
    size_t next = 0;
    // The loop ends with the respin that fills the board, so planned rows without a coin that
    // would follow it are dropped. Prizes are handed out in the order of the game, by cell within
    // a respin; coins of the other side are worth 0.
    for (int landed = 0; landed < rules.cells; rows.pop_back()) {
        HoldSpinPlan::Spin& spin = plan.spins.emplace_back();
        for (int cell = 0; cell < rules.cells; ++cell) {
            const int side = rows.back()[size_t(cell)];
            if (!side) continue;
            spin.coins.push_back({cell, side == rules.mine ? prizes[next++] : 0});
            ++landed;
        }
    }
    return plan;
}

std::vector<HoldSpinPlan::Coin> HoldSpinPlan::board() const {
    std::vector<Coin> all;
    for (const Spin& spin : spins) all.insert(all.end(), spin.coins.begin(), spin.coins.end());
    std::ranges::sort(all, {}, &Coin::cell);
    return all;
}

void HoldSpinPlan::addExtras(size_t spin, int count, Random& random) {
    // Cells are taken by coins up to and including this spin, not by earlier extras, which don't
    // stay. If fewer cells are free than `count`, the spin gets fewer extras; a negative count
    // gives none.
    std::vector<bool> taken(size_t(cells), false);
    for (size_t i = 0; i <= spin; ++i) {
        for (const Coin& coin : spins[i].coins) taken[size_t(coin.cell)] = true;
    }
    std::vector<int> free;
    for (int cell = 0; cell < cells; ++cell) {
        if (!taken[size_t(cell)]) free.push_back(cell);
    }
    free = ArrayUtil::shuffle(std::move(free), random);
    free.resize(std::min(free.size(), size_t(std::max(count, 0))));
    spins[spin].extras = free;
}

void HoldSpinPlan::spreadExtras(std::vector<int> counts, Random& random) {
    // Going backwards lets a spin pass on what doesn't fit to the one before, where no more cells
    // are taken. With counts {1, 3} and one free cell in spin 1, one extra stays there and spin 0
    // is asked for 1 + 2 = 3.
    for (size_t spin = counts.size(); spin-- > 0;) {
        addExtras(spin, counts[spin], random);
        if (spin > 0) counts[spin - 1] += counts[spin] - int(spins[spin].extras.size());
    }
}

void HoldSpinPlan::swap(int a, int b) {
    // The two cells trade places in the whole plan, so each coin keeps its value and its spin. The
    // coins are sorted again, because their order follows the cells.
    auto other = [&](int& cell) { cell = cell == a ? b : cell == b ? a : cell; };
    for (Spin& spin : spins) {
        for (Coin& coin : spin.coins) other(coin.cell);
        for (int& cell : spin.extras) other(cell);
        std::ranges::sort(spin.coins, {}, &Coin::cell);
    }
}

void HoldSpinPlan::fillRows(int wanted, Random& random) {
    std::vector<bool> has(size_t(cells), false);
    for (const Coin& coin : board()) has[size_t(coin.cell)] = true;
    auto blanks = [&](int row) {
        return COLUMNS - int(std::count(has.begin() + row * COLUMNS, has.begin() + (row + 1) * COLUMNS, true));
    };
    // `has` must change along with the plan, since blanks() and the searches below read it.
    auto exchange = [&](int a, int b) {
        swap(a, b);
        const bool kept = has[size_t(a)];
        has[size_t(a)] = has[size_t(b)];
        has[size_t(b)] = kept;
    };
    std::vector<int> open, full;
    for (int row = 0; row < cells / COLUMNS; ++row) (blanks(row) ? open : full).push_back(row);
    int count = int(full.size());

    auto cellsOf = [&](const std::vector<int>& rows, auto suits) {
        std::vector<int> found;
        for (int row : rows) {
            for (int cell = row * COLUMNS; cell < (row + 1) * COLUMNS; ++cell) {
                if (suits(cell)) found.push_back(cell);
            }
        }
        return found;
    };
    for (; count < wanted && !open.empty(); ++count) {
        // The row leaves `open` before it is filled, so the coins come from other open rows, and
        // rows that are already full stay whole.
        const int row = ArrayUtil::spliceRandom(open, random)[0];
        for (int cell = row * COLUMNS; cell < (row + 1) * COLUMNS; ++cell) {
            if (has[size_t(cell)]) continue;
            const auto coins = cellsOf(open, [&](int from) { return has[size_t(from)]; });
            if (coins.empty()) return; // too few coins for another full row
            exchange(cell, coins[random.index(coins.size())]);
        }
    }
    for (; count > wanted && !full.empty(); --count) {
        const int row = ArrayUtil::spliceRandom(full, random)[0];
        // A row that takes a coin needs two gaps, or it would become full itself. Rows with 5, 5
        // and 3 coins turn into 4, 5 and 4 for one full row; for none, the next step finds no room
        // and stops.
        const auto room = cellsOf(open, [&](int to) { return !has[size_t(to)] && blanks(to / COLUMNS) > 1; });
        if (room.empty()) return; // too many coins: no other row can take one and keep a gap
        exchange(row * COLUMNS + int(random.index(COLUMNS)), room[random.index(room.size())]);
        open.push_back(row);
    }
}

}
