#include "views/scene/contexts/casino/slots/games/BetLadder.h"

#include <algorithm>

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
        if (bet > SMALLEST && std::find(ladder.begin(), ladder.end(), bet) == ladder.end())
            ladder.push_back(bet);
    }
    return ladder;
}

std::vector<int64_t> questBetLadder(int64_t maxBet) {
    std::vector<int64_t> ladder;
    for (double ratio : QUEST_BET_RATIO) ladder.push_back(std::max(SMALLEST, int64_t(ratio * double(maxBet))));
    return ladder;
}

int nextBetStep(const std::vector<int64_t>& ladder, int present, int wanted, int64_t bet) {
    int count = int(ladder.size());
    if (count == 0) return 0;
    present = std::clamp(present, 0, count - 1);
    if (wanted > 0 && ladder[size_t(present)] > bet) {
        auto above = std::find_if(ladder.begin(), ladder.end(), [&](int64_t step) { return step > bet; });
        return above == ladder.end() ? present : int(above - ladder.begin());
    }
    if (wanted < 0) return count - 1;
    return wanted >= count ? 0 : wanted;
}

}
