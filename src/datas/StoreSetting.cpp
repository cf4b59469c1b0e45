/*
 * Reads products from the table "store" and wraps each row in a StoreSetting, whose accessors
 * convert a column when they are called. A lookup fetches the table anew; one that finds no row
 * gives a setting for which isExists() is false.
 */
#include "datas/StoreSetting.h"

#include "base/Loose.h"
#include "datas/GameServices.h"

#include <algorithm>

namespace dunmire {

std::vector<StoreSetting> StoreSetting::getAll(GameServices& services) {
    std::vector<StoreSetting> all;
    const Value table = services.getData("store");
    for (const auto& [id, row] : table.entries()) all.emplace_back(row);
    // Products with the same number keep the order of the table.
    std::ranges::stable_sort(all, {}, &StoreSetting::index);
    return all;
}

StoreSetting StoreSetting::getById(GameServices& services, std::string_view id) {
    const Value table = services.getData("store");
    return StoreSetting(table[id]);
}

StoreSetting StoreSetting::getByIndex(GameServices& services, int index) {
    const Value table = services.getData("store");
    // The number is a column, not the key, so this searches row by row; the first match wins.
    const auto row = std::ranges::find(table.entries(), index,
                                       [](const Value::Entry& entry) { return toInt32(entry.value["index"]); });
    return row == table.entries().end() ? StoreSetting() : StoreSetting(row->value);
}

int StoreSetting::index() const { return toInt32(_row["index"]); }
std::string StoreSetting::id() const { return isExists() ? toText(_row["id"]) : std::string(); }
int StoreSetting::type() const { return toInt32(_row["type"]); }
double StoreSetting::value() const { return toNumber(_row["value"]); }
double StoreSetting::free() const { return toNumber(_row["free"]); }
double StoreSetting::usd() const { return toNumber(_row["usd"]); }
int StoreSetting::vipPoints() const { return toInt32(_row["vip_points"]); }

}
