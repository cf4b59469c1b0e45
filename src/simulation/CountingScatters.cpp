/*
 * Replaces each plain scatter in a drawn window by an icon id that carries its free spins, and
 * reads such windows back as a sum, as golden cells or as plain icons.
 */
#include "simulation/CountingScatters.h"

#include "base/Random.h"
#include "utils/NumberUtil.h"

namespace dunmire {

void CountingScatters::number(Value window, const Value& weights, double golden, Random& random) {
    for (size_t cell = 0; cell < window.size(); ++cell) {
        if (window[cell] != Value(SCATTER)) continue;
        const int kind = random.next() * 100 < golden ? SCATTER_GOLD_ID : SCATTER_ID;
        // With golden kind 30, index 2 gives 33, worth 3. Index 9 would give a last digit of 0, so
        // `weights` may have at most nine entries.
        window.set(cell, kind + 1 + int(NumberUtil::getRandIndexByWeight(weights, random)));
    }
}

int CountingScatters::worthOfAll(const Value& window) {
    int sum = 0;
    for (const Value& id : window.items()) sum += worth(int(id.integer()));
    return sum;
}

Value CountingScatters::golden(const Value& window) {
    Value cells = Value::list();
    for (size_t cell = 0; cell < window.size(); ++cell) {
        if (isGolden(int(window[cell].integer()))) cells.push(int(cell));
    }
    return cells;
}

Value CountingScatters::plain(const Value& window) {
    Value ids = Value::list();
    for (const Value& id : window.items()) ids.push(isOne(int(id.integer())) ? Value(SCATTER) : id);
    return ids;
}

}
