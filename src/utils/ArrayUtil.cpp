/*
 * Adds up, converts, cuts and shuffles lists of loosely typed values; the shuffle works on a
 * vector copied from the list, so the caller's list keeps its order.
 */
#include "utils/ArrayUtil.h"

#include "base/Loose.h"

namespace dunmire::ArrayUtil {

static std::vector<Value> itemsOf(const Value& list) { return {list.items().begin(), list.items().end()}; }

double sum(const Value& list) {
    double total = 0;
    for (const Value& item : list.items()) total += toNumber(item);
    return total;
}

std::vector<int> integers(const Value& list) {
    std::vector<int> numbers;
    for (const Value& item : list.items()) numbers.push_back(int(item.integer()));
    return numbers;
}

Value spliceRandom(Value& list, Random& random, size_t count) {
    Value run = Value::list();
    size_t first = random.index(list.size());
    for (; count > 0 && first < list.size(); --count) {
        run.push(list[first]);
        // Removal moves the next element to this index, so first stays as it is.
        list.removeAt(first);
    }
    return run;
}

Value shuffle(const Value& list, Random& random) { return Value::list(shuffle(itemsOf(list), random)); }

}
