/*
 * Turns a paytable row into lookups for symbols, icons and special types. The constructor does all
 * the parsing, and the methods then only search its results. Symbols are numbered from 1 in the
 * order of their types, so 0 can mean none.
 */
#include "datas/PayTableData.h"

#include "base/Loose.h"
#include "datas/GameServices.h"

#include <stdexcept>

namespace dunmire {

static int orDefault(int value, int fallback) { return value == 0 ? fallback : value; }

PayTableData::PayTableData(GameServices& services, int id) : _id(id) {
    _row = services.getDataRow("paytable_list", std::to_string(id));
    // A missing row has no list of types either, so this check covers both cases.
    if (!_row["symbol_type"].isList()) throw std::runtime_error(fmt::format("no paytable with id {}", id));
    for (const Value& type : _row["symbol_type"].items()) _types.push_back(type.integer());

    _cols = orDefault(_row.get<int>("cols"), 5);
    _rows = orDefault(_row.get<int>("rows"), 3);
    _spacing = _row.get<int>("spacing");
    // One factor of rows for each column: 3 rows and 5 columns multiply it by 243.
    for (int i = 0; i < _cols; ++i) _fullLines *= _rows;

    _jackpotId = firstOfType(JACKPOT);
    _bonusId = firstOfType(BONUS);
    _luckyId = firstOfType(LUCKY);
    _scatterId = firstOfType(SCATTER);
    _vipJackpotId = firstOfType(VIP_JP);
    _questId = firstOfType(QUEST_JP);
    _specialTableId = firstOfType(SPECIAL_TABLE);
    for (int i = 0; i < int(_types.size()); ++i) {
        if (_types[i] == WILD) _wildIds.push_back(i + 1);
        if (_types[i] == NORMAL) _lineSymbols.push_back(i + 1);
        if (_types[i] >= ANY_LINK) _anyLinkIds.push_back(i);
    }
    // The jackpot and quest symbols follow the normal ones in the list.
    if (_jackpotId) _lineSymbols.push_back(_jackpotId);
    if (_questId) _lineSymbols.push_back(_questId);

    for (const Value& group : _row["any_link"].items()) {
        auto& members = _anyLink.emplace_back();
        for (const Value& symbol : group.items()) members.push_back(symbol.integer());
    }

    _icons = _row["iconId2symbolId"];
    if (!_icons.isObject()) _icons = {};
    Value reverse = Value::object();
    for (const auto& [icon, symbol] : _icons.entries()) {
        int iconId = toInt32(icon);
        _iconToSymbol[iconId] = symbol.integer();
        // If several icons show the same symbol, the last entry read decides its icon.
        _symbolToIcon[symbol.integer()] = iconId;
        reverse.set(std::to_string(symbol.integer()), iconId);
    }
    // The reverse map goes into the shared row, where other readers of the table find it too.
    _row.set("symbolId2IconId", reverse);
}

int PayTableData::firstOfType(int type) const {
    auto found = std::ranges::find(_types, type);
    // The type at index 0 belongs to symbol 1.
    return found == _types.end() ? 0 : int(found - _types.begin()) + 1;
}

int PayTableData::symbolType(int position) const {
    // Positions count from 0 here, unlike symbol numbers.
    return position < 0 || position >= int(_types.size()) ? 0 : _types[position];
}

int PayTableData::symbolOfIcon(int icon) const {
    // Without an icon map, icons and symbols have the same numbers; with one, an unknown icon
    // gives 0.
    if (!hasIcons()) return icon;
    auto found = _iconToSymbol.find(icon);
    return found == _iconToSymbol.end() ? 0 : found->second;
}

int PayTableData::iconOfSymbol(int symbol) const {
    if (!hasIcons()) return symbol;
    auto found = _symbolToIcon.find(symbol);
    return found == _symbolToIcon.end() ? 0 : found->second;
}

Value PayTableData::special_bingo_condition() const {
    Value condition = _row["special_bingo_condition"];
    return condition.isObject() ? condition : Value();
}

bool PayTableData::hasBonusCondition() const {
    Value condition = special_bingo_condition();
    // The condition may be listed by name or by the bonus symbol's number. Without a bonus symbol
    // the number is not tried, so a key "0" cannot match.
    return condition.has("bonus") || (_bonusId && condition.has(std::to_string(_bonusId)));
}

}
