#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace dunmire {

/// Sums and draws from lists; for the lists of data and for plain vectors.
namespace ArrayUtil {

double sum(const Value& list);
template <typename T>
double sum(const std::vector<T>& list) {
    double total = 0;
    for (const T& item : list) total += double(item);
    return total;
}

/// Takes a run of elements out, from a random place on; it is shorter where the list ends.
template <typename T>
std::vector<T> spliceRandom(std::vector<T>& list, Random& random, size_t count = 1) {
    auto first = list.begin() + std::ptrdiff_t(random.index(list.size()));
    auto last = first + std::ptrdiff_t(std::min(count, size_t(list.end() - first)));
    std::vector<T> run(std::make_move_iterator(first), std::make_move_iterator(last));
    list.erase(first, last);
    return run;
}
Value spliceRandom(Value& list, Random& random, size_t count = 1);

/// The elements in random order, every order equally likely. Move the list in where the old order can go.
template <typename T>
std::vector<T> shuffle(std::vector<T> list, Random& random) {
    for (size_t left = list.size(); left > 1; --left) std::swap(list[left - 1], list[random.index(left)]);
    return list;
}
Value shuffle(const Value& list, Random& random);

}

}
