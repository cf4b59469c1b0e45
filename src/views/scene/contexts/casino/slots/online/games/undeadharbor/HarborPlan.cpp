/*
 * Plans the order of signs so that the winner is completed by the last one and by no earlier one,
 * fills the closed barrels, and picks a number of windows for the free spins.
 */
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/HarborPlan.h"

#include "utils/ArrayUtil.h"

#include <algorithm>

namespace dunmire::HarborPlan {

std::vector<int> found(int winner, Random& random) {
    constexpr int MAJOR = 2, GRAND = 3;
    const int missed = winner == GRAND ? MAJOR : winner == MAJOR || random.chance(0.7) ? GRAND : MAJOR;
    std::vector<int> list, others;
    for (int prize = 0; prize < PRIZES; ++prize) {
        auto& to = prize == winner || prize == missed ? list : others;
        // One sign short of a win, so no prize can be complete before the winner is appended.
        to.insert(to.end(), size_t(NEEDED[prize] - 1), prize);
    }
    others = ArrayUtil::shuffle(std::move(others), random);
    others.resize(random.index(others.size()));
    list.insert(list.end(), others.begin(), others.end());
    list = ArrayUtil::shuffle(std::move(list), random);
    list.push_back(winner);
    return list;
}

std::vector<int> left(const std::vector<int>& found, int barrels, Random& random) {
    std::vector<int> list;
    for (int prize = 0; prize < PRIZES; ++prize) {
        const auto missing = barrels / PRIZES - std::ranges::count(found, prize);
        // Clamped at 0, since a negative count would become a huge size_t. With 20 barrels each
        // prize has 5 signs, so 3 found leave 2.
        list.insert(list.end(), size_t(std::max<ptrdiff_t>(missing, 0)), prize);
    }
    return ArrayUtil::shuffle(std::move(list), random);
}

int windows(int spins, const std::vector<int>& won, const std::vector<int>& windows) {
    for (size_t i = 0; i < std::min(won.size(), windows.size()); ++i) {
        if (won[i] == spins) return windows[i];
    }
    for (int count : windows) {
        // For 30 spins, 4 is passed over and 3 fits.
        if (count > 0 && spins % count == 0) return count;
    }
    return 1;
}

}
