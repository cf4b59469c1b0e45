#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace dunmire {

/// Sums, random picks and shuffles, for lists of Value and for vectors.
namespace ArrayUtil {

double sum(const Value& list);
template <typename T>
double sum(const std::vector<T>& list) {
    double total = 0;
    for (const T& item : list) total += double(item);
    return total;
}

std::vector<int> integers(const Value& list);

/// Removes consecutive elements from a random position on, and returns them. The result is shorter if the list
/// ends.
template <typename T>
std::vector<T> spliceRandom(std::vector<T>& list, Random& random, size_t count = 1) {
    auto first = list.begin() + std::ptrdiff_t(random.index(list.size()));
    auto last = first + std::ptrdiff_t(std::min(count, size_t(list.end() - first)));
    std::vector<T> run(std::make_move_iterator(first), std::make_move_iterator(last));
    list.erase(first, last);
    return run;
}
Value spliceRandom(Value& list, Random& random, size_t count = 1);

/// Shuffles the elements; all orders have the same probability. Move the list in if its old order is no longer
/// needed.
template <typename T>
std::vector<T> shuffle(std::vector<T> list, Random& random) {
    for (size_t left = list.size(); left > 1; --left) std::swap(list[left - 1], list[random.index(left)]);
    return list;
}
Value shuffle(const Value& list, Random& random);

}

}
