/*
 * Serves a machine's configuration from its row in the slot lists. SlotCatalogue merges four
 * tables into rows by id on first use; a SlotSetting takes its row from there and settles the path
 * of its files at once, but builds pay table and symbol configuration only when asked. Setters
 * write into the row itself, not into the setting.
 */
#include "datas/SlotSetting.h"

#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/PayTableData.h"
#include "datas/SymbolConfig.h"
#include "definition/Base.h"

#include <stdexcept>

namespace dunmire {

static bool holds(const Value& list, int id) {
    return std::ranges::any_of(list.items(), [id](const Value& item) { return item == Value(id); });
}

SlotSetting::SlotSetting(GameServices& services, int id) : _services(services) {
    if (id == 0) return;
    _row = services.slots().row(id);
    if (_row.isNone()) throw std::runtime_error(fmt::format("not found slot id in slotlist: {}", id));

    Value resources = services.slots().resources();
    _persistentPath = resources["persistentPath"].text();
    // The local list takes precedence over "slotList"; an id in neither gets the "default" path.
    // File names are appended directly, hence the slash check.
    if (holds(resources["localList"], id)) {
        _path = services.packageUrl();
        if (!_path.ends_with('/')) _path += '/';
    } else {
        _path = resources[holds(resources["slotList"], id) ? "slotPath" : "default"].text();
    }
}

SlotSetting::~SlotSetting() = default;

void SlotSetting::setLobbyType(int value) {
    // Saves the table's value before the first overwrite only. With type 1, setting 4 and then 6
    // leaves tableType() at 1.
    if (!_row.has(TABLE_TYPE)) _row.set(TABLE_TYPE, lobbyType());
    _row.set("type", value);
}

int SlotSetting::slot() const {
    int count = _row.get<int>("slot");
    return count == 0 ? 1 : count;
}

Value SlotSetting::bonusPayout() {
    Value own = _row["bonus_payout"];
    // Payouts are stored by position, so bonus symbol 3 reads entry 2.
    return own.isNone() ? payouts()[payTable().bonusId() - 1] : own;
}

Value SlotSetting::scatterPayout() {
    Value list = payouts()[payTable().scatterId() - 1];
    return list.isList() ? list : Value();
}

Value SlotSetting::winWeight() const {
    Value list = _row["win_weight"];
    return list.isList() ? list : Value();
}

Value SlotSetting::quest() const {
    Value list = _row["quest"];
    return list.isList() ? list : Value::list();
}

Value SlotSetting::jp_modes() const {
    Value list = _row["jp_modes"];
    return list.isNone() ? Value::list() : list;
}

int SlotSetting::nextSlot() const {
    // If several machines name this one as parent, the first in lobby order wins.
    for (const auto& other : _services.slots().getAll())
        if (other->parentSlot() == id()) return other->id();
    return 0;
}

bool SlotSetting::flag(std::string_view column) {
    // A missing flag is written to the row as true, so reading it changes the row, and both
    // isLock() and unlocked() start as true without a column.
    if (!_row.has(column) || _row[column].isNone()) _row.set(column, true);
    return truthy(_row[column]);
}

std::string SlotSetting::address(std::string_view column) const {
    const std::string& file = _row[column].text();
    // An empty name stays empty instead of becoming the bare directory, so callers can still tell
    // that there is no file.
    return file.empty() ? file : _path + file;
}

std::string SlotSetting::jackpotIconImage() const {
    return fmt::format("{}image/slot/symbol/jackpot_{}.png", _path, id());
}

Value SlotSetting::getJackpotCollection(int jackpotId) const {
    return _services.getDataRow("jackpot_item", std::to_string(jackpotId));
}

std::string SlotSetting::getJackpotCollectionImage(int jackpotId) const {
    std::string file = getJackpotCollection(jackpotId)["image"].text();
    return file.empty() ? file : _path + file;
}

PayTableData& SlotSetting::payTable() {
    if (!_payTable) {
        // Without a pay table number the machine uses row 1. The result is kept, so a later change
        // of the column has no effect on this setting.
        int id = _row.get<int>("paytable");
        _payTable = make<PayTableData>(_services, id == 0 ? 1 : id);
    }
    return *_payTable;
}

int SlotSetting::cols() { return payTable().cols(); }
int SlotSetting::rows() { return payTable().rows(); }
int SlotSetting::fullLineCount() { return payTable().fullLineCount(); }

SymbolConfig* SlotSetting::symbolConfig() {
    if (_symbolConfig) return _symbolConfig.get();
    // The first table with a row for the machine wins. A failed search is not remembered, so the
    // next call looks again.
    for (const char* table : {"symbolConfig", "symbolConfig_quest", "symbolConfig_vip"}) {
        Value row = _services.getData(table)[std::to_string(id())];
        if (row.isNone()) continue;
        _symbolConfig = make<SymbolConfig>(row, payTable().spacing(), _services.random());
        break;
    }
    return _symbolConfig.get();
}

std::string SlotSetting::className(std::string_view column) const {
    const std::string& name = _row[column].text();
    return !name.empty() && _services.hasClass(name) ? name : std::string();
}

std::string SlotSetting::getSoundIcon(int symbol) const { return sound(names::symbolSound(symbol)); }

// --- SlotCatalogue

void SlotCatalogue::merge() {
    // Empty rows mean that nothing was loaded yet, so a call made too early is repeated later;
    // once filled, the map stays as it is.
    if (!_rows.empty()) return;
    for (const char* type : {"online", "quest", "vip", "classic"}) {
        Value table = _services.getData(fmt::format("slotlist_{}", type));
        // An id found in two tables keeps the later row, for example that of "classic" over
        // "online".
        for (const auto& [key, row] : table.entries()) _rows[row.get<int>("id")] = row;
    }
    _resources = _services.getDataRow("slot_resource", Base::GAME_TYPE);
}

Value SlotCatalogue::row(int id) {
    merge();
    auto found = _rows.find(id);
    return found == _rows.end() ? Value() : found->second;
}

Value SlotCatalogue::resources() {
    merge();
    return _resources;
}

static void sortByIndex(std::vector<Ref<SlotSetting>>& settings) {
    // The sort is not stable; the id as second key gives machines with equal index a fixed order.
    std::ranges::sort(settings, {},
                      [](const auto& setting) { return std::pair(setting->index(), setting->id()); });
}

const std::vector<Ref<SlotSetting>>& SlotCatalogue::getAll() {
    merge();
    if (_sorted.empty()) {
        // The constructor asks the catalogue for its row again, but merge() returns at once when
        // rows exist, so the map does not change during the loop.
        for (const auto& [id, row] : _rows) _sorted.push_back(make<SlotSetting>(_services, id));
        sortByIndex(_sorted);
    }
    return _sorted;
}

// Creates new settings on each call, so their pay tables are not shared with those of getAll().
std::vector<Ref<SlotSetting>> SlotCatalogue::getAllByType(std::string_view type) {
    std::vector<Ref<SlotSetting>> settings;
    Value table = _services.getData(fmt::format("slotlist_{}", type));
    for (const auto& [key, row] : table.entries())
        settings.push_back(make<SlotSetting>(_services, row.get<int>("id")));
    sortByIndex(settings);
    return settings;
}

bool SlotCatalogue::isType(int id, std::string_view type) {
    // Compares the table's key, whereas merge() and getAllByType() go by the "id" column.
    return _services.getData(fmt::format("slotlist_{}", type)).has(std::to_string(id));
}

}
