/*
 * Sorts the items together with their texts, then refills the list and leaves out an item if its
 * successor repeats it.
 */
#include "orvo/utils/unique_array.h"

#include "base/Loose.h"

namespace dunmire {

void unique_array(Value& list) {
    struct Item {
        std::string text;
        Value value;
    };
    std::vector<Item> items;
    for (const Value& value : list.items()) items.push_back({toText(value), value});
    std::stable_sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        // Nones go last, apart from values with the same text.
        return a.value.isNone() != b.value.isNone() ? b.value.isNone() : a.text < b.text;
    });
    list.clear();
    for (size_t i = 0; i < items.size(); ++i) {
        const Value& value = items[i].value;
        // Plain values are compared by text alone, whatever their kinds; the last of them stays.
        bool repeated = i + 1 < items.size() && items[i + 1].text == items[i].text &&
                        // lists and objects are only equal if they are identical, even if their texts are equal
                        (value.same(items[i + 1].value) || (value.kind() < Value::Kind::list));
        if (!repeated && truthy(value)) list.push(value);
    }
}

}
