/*
 * Splits the server's list into levels at its zeros and lays the numbers of each level on cells of
 * its five spins at random. The list {10, 20, 0, 30} gives a passed level with two cards and a
 * failed one with 30.
 */
#include "views/scene/contexts/casino/slots/online/games/jack_ripper/CluePlan.h"

#include "utils/ArrayUtil.h"

namespace dunmire {

static CluePlan::Level planLevel(std::vector<double> values, bool isPassed, Random& random) {
    // Room for 75 cards, so a 76th number is added to the first card.
    constexpr size_t ROOM = CluePlan::SPINS * CluePlan::CELLS;
    // numbers without a free cell are added to other cards
    for (size_t i = ROOM; i < values.size(); ++i) values[i % ROOM] += values[i];
    values.resize(std::min(values.size(), ROOM));
    // A failed level gets one to four clues, never the five that would pass it.
    const size_t clues = isPassed ? CluePlan::CLUES : 1 + random.index(CluePlan::CLUES - 1);
    std::vector<CluePlan::Card> cards;
    for (double value : values) cards.push_back({value, cards.size() < clues});

    // The cards are copied before the shuffle, which keeps them in list order.
    CluePlan::Level level{.cards = cards, .isPassed = isPassed};
    cards = ArrayUtil::shuffle(std::move(cards), random);
    std::vector<size_t> free(ROOM);
    for (size_t slot = 0; slot < ROOM; ++slot) free[slot] = slot;
    free = ArrayUtil::shuffle(std::move(free), random);
    // A used cell leaves the free list, so no card covers another.
    auto lay = [&](size_t slot, const CluePlan::Card& card) {
        level.spins[slot / CluePlan::CELLS][slot % CluePlan::CELLS] = card;
        std::erase(free, slot);
    };
    // every spin turns over at least one card
    for (size_t spin = 0; spin < CluePlan::SPINS && !cards.empty(); ++spin) {
        lay(spin * CluePlan::CELLS + random.index(CluePlan::CELLS), cards.back());
        cards.pop_back();
    }
    for (const auto& card : cards) lay(free.back(), card);
    return level;
}

CluePlan planClues(const std::vector<double>& list, Random& random) {
    CluePlan plan;
    std::vector<double> level;
    for (double value : list) {
        if (value > 0) {
            level.push_back(value);
        } else if (plan.levels.size() < CluePlan::LEVELS) {
            plan.levels.push_back(planLevel(std::exchange(level, {}), true, random));
        }
    }
    // A list that ends early adds a failed level, so the plan has at least one. Numbers after a
    // third passed level form the jackpot.
    if (plan.levels.size() < CluePlan::LEVELS)
        plan.levels.push_back(planLevel(level, false, random));
    else
        for (double value : level) plan.jackpot += value;
    return plan;
}

}
