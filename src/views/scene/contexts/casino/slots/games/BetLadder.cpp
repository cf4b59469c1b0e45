/*
 * Computes lists of bets per line from a machine's highest bet, finds the next index in such a
 * list, and works out a stake from the player's coins. The online and quest ladders scale maxBet
 * by fixed ratios, while the room ladder walks down from maxBet and is turned round at the end.
 * Nothing is kept between calls, so the caller holds the ladder and the present index.
 */
#include "views/scene/contexts/casino/slots/games/BetLadder.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

namespace {

constexpr int64_t SMALLEST = 100;
constexpr double ONLINE_BET_RATIO[] = {0.0002, 0.001, 0.005, 0.01, 0.05, 0.1, 0.15, 0.2,
                                       0.25,   0.375, 0.5,   0.6,  0.7,  0.8, 0.9,  1};
constexpr double QUEST_BET_RATIO[] = {0.01, 0.1, 0.2, 0.3, 0.5, 0.75, 0.8, 1};

}

std::vector<int64_t> onlineBetLadder(int64_t maxBet) {
    std::vector<int64_t> ladder{SMALLEST};
    for (double ratio : ONLINE_BET_RATIO) {
        auto bet = int64_t(ratio * double(maxBet));
        // Low ratios of a small maxBet fall to 100 or below and are dropped, so the length varies:
        // 10,000 gives 100, 500, 1000 and so on.
        if (bet > SMALLEST && std::find(ladder.begin(), ladder.end(), bet) == ladder.end())
            ladder.push_back(bet);
    }
    return ladder;
}

std::vector<int64_t> questBetLadder(int64_t maxBet) {
    std::vector<int64_t> ladder;
    // Raised bets stay in as duplicates, so that an index belongs to the same ratio for every
    // maxBet: 1000 gives 100, 100, 200, 300 and so on.
    for (double ratio : QUEST_BET_RATIO) ladder.push_back(std::max(SMALLEST, int64_t(ratio * double(maxBet))));
    return ladder;
}

std::vector<int64_t> roomBetLadder(int64_t maxBet, int count, int64_t first) {
    constexpr int64_t LANDMARK = 100'000; ///< a round bet that players expect on the ladder
    if (maxBet <= SMALLEST) return {first};
    // Ends as the highest power of ten that is still below maxBet: 1000 for 2500, and also for
    // 10,000.
    int64_t power = 10;
    while (power * 10 < maxBet) power *= 10;

    std::vector<int64_t> ladder; // the highest first
    int64_t bet = maxBet;
    auto finish = [&] {
        ladder.push_back(first);
        std::ranges::reverse(ladder);
        return ladder;
    };
    // A maxBet between two powers' multiples is kept as the top step, then half a power is taken
    // off: 2500 goes on with 2000.
    if (maxBet % power != 0) {
        ladder.push_back(bet);
        bet -= power / 2;
    }
    while (bet > power) {
        ladder.push_back(bet);
        bet -= power;
        // Far from the bottom the steps are twice as wide: 10,000 leads to 8000, 6000, 5000, 4000.
        if (bet > 5 * power) bet -= power;
        if (bet <= SMALLEST) return finish();
    }
    ladder.push_back(bet);
    // One place is left for `first`, which finish() adds. Without max() a count of 0 would wrap
    // round to a huge size.
    const auto rest = size_t(std::max(count - 1, 0));
    for (int i = 0; ladder.size() < rest; ++i) {
        // Dividing by 2 and 5 in turn keeps round bets round: 1000, 500, 100.
        bet /= i % 2 ? 5 : 2;
        if (bet <= SMALLEST) return finish();
        ladder.push_back(bet);
    }
    if (ladder.size() > rest) ladder.resize(rest);
    const size_t steps = ladder.size();
    if (steps > 1 && ladder[steps - 2] > LANDMARK) {
        ladder[steps - 2] = LANDMARK;
        ladder[steps - 1] = LANDMARK / 2;
    } else if (steps > 0 && maxBet > LANDMARK && std::ranges::find(ladder, LANDMARK) == ladder.end()) {
        ladder.back() = LANDMARK;
    }
    return finish();
}

std::optional<Stake> affordableStake(const Purse& purse) {
    const double lines = purse.maxLines;
    if (purse.coins <= double(purse.minBet)) return {};
    if (purse.coins >= double(purse.maxBet) * lines) return Stake{purse.maxLines, purse.maxBet};
    if (lines * double(purse.minBet) > purse.coins) {
        constexpr int MOST = 20; // machines with more lines are always played on all of them
        if (purse.maxLines > MOST) return {};
        // At least one line results, because the coins exceed minBet here: 1050 coins at 100 a
        // line pay for 10 lines.
        return Stake{int(purse.coins / double(purse.minBet)), purse.minBet};
    }
    if (purse.maxBet <= purse.bet) return Stake{purse.maxLines, purse.bet};
    double base = double(purse.minBet), step = purse.steps["0"].get<double>("value");
    for (int row = 0;; ++row) {
        const Value its = purse.steps[std::to_string(row)];
        if (its.isNone() || purse.coins < its.get<double>("upto") * lines) break;
        base = its.get<double>("upto");
        step = its.get<double>("value");
    }
    // Rounds down to whole steps above `base`, which the coins already cover on all lines. With
    // 2700 coins a line, base 1000 and step 500, the bet is 2500.
    if (step > 0) base += std::floor((purse.coins / lines - base) / step) * step;
    return Stake{purse.maxLines, int64_t(base)};
}

int nextBetStep(const std::vector<int64_t>& ladder, int present, int wanted, int64_t bet) {
    int count = int(ladder.size());
    if (count == 0) return 0;
    present = std::clamp(present, 0, count - 1);
    // Looks for the first step above the machine's own bet: in 100, 500, 1000 a bet of 300 leads
    // from index 2 to index 1. A `wanted` of 0 or less skips this, so that wrapping still works.
    if (wanted > 0 && ladder[size_t(present)] > bet) {
        auto above = std::find_if(ladder.begin(), ladder.end(), [&](int64_t step) { return step > bet; });
        return above == ladder.end() ? present : int(above - ladder.begin());
    }
    if (wanted < 0) return count - 1;
    return wanted >= count ? 0 : wanted;
}

}
