#pragma once
#include "base/Value.h"

#include <unordered_map>
#include <vector>

namespace dunmire {

class GameServices;

/// The symbols of a machine: a row of the table "paytable_list", and values derived from it.
///
/// Symbols count from 1, 0 is a blank cell. Lists hold the entry of symbol n at position n - 1. Reels and the
/// server's windows contain icons. Some machines map icons to symbols; several icons can mean one symbol.
class PayTableData : public Object {
public:
    static constexpr int NORMAL = 1, JACKPOT = 2, BONUS = 3, LUCKY = 4, SCATTER = 5, WILD = 6, VIP_JP = 7,
                         QUEST_JP = 8, SPECIAL_TABLE = 11;
    static constexpr int ANY_LINK = 100; ///< a symbol type from here on means: member of group (type - 100)

    /// Throws if the table has no such row.
    explicit PayTableData(GameServices& services, int id = 1);

    int id() const { return _id; }
    const std::vector<int>& allSymbolType() const { return _types; }
    int symbolType(int position) const; ///< by position, which is symbol - 1; 0 outside the list
    int cols() const { return _cols; }
    int rows() const { return _rows; }
    int spacing() const { return _spacing; }         ///< blank cells after each symbol of a generated strip
    int fullLineCount() const { return _fullLines; } ///< a machine with this many lines pays ways, not lines
    int bonus_effect() const { return _row.get<int>("bonus_effect"); }
    int scatter_mode_base() const { return _row.get<int>("scatter_mode_base"); }

    // --- the first symbol of each kind; 0 if the machine has none
    int jackpotId() const { return _jackpotId; }
    int bonusId() const { return _bonusId; }
    int luckyId() const { return _luckyId; }
    int scatterId() const { return _scatterId; }
    int vipJackpotId() const { return _vipJackpotId; }
    int questId() const { return _questId; }
    int specialTableId() const { return _specialTableId; }
    int wildId() const { return _wildIds.empty() ? 0 : _wildIds.front(); }
    const std::vector<int>& wildIdList() const { return _wildIds; }
    /// Symbols that pay on lines: the ordinary ones, then the jackpot symbol, then the quest jackpot symbol.
    const std::vector<int>& lineSymbols() const { return _lineSymbols; }
    /// Positions (symbol - 1) of all symbols that belong to a group.
    const std::vector<int>& anyLinkIds() const { return _anyLinkIds; }
    /// The symbols of each group.
    const std::vector<std::vector<int>>& anyLink() const { return _anyLink; }

    // --- icons
    bool hasIcons() const { return !_icons.isNone(); }
    int symbolOfIcon(int icon) const; ///< 0 if the map lacks the icon; without a map the icon is the symbol
    int iconOfSymbol(int symbol) const;
    Value iconId2symbolId() const { return _icons; }
    Value symbolId2IconId() const { return _row["symbolId2IconId"]; }
    Value iconId2EffectType() const { return _row["iconId2EffectType"]; }

    /// Special winning conditions: symbol, or "bonus" -> [kind, ...]. None if the machine has no such
    /// conditions.
    Value special_bingo_condition() const;
    bool hasBonusCondition() const;

    // --- fixed strips of icons, one list for each reel; none if the machine has no fixed strips
    Value reel_symbols() const { return _row["reel_symbols"]; }
    Value free_spin_reel_symbols() const { return _row["free_spin_reel_symbols"]; }
    bool isRealReel() const { return !reel_symbols().empty(); }

private:
    int firstOfType(int type) const;

    int _id;
    Value _row, _icons;
    std::vector<int> _types;
    int _cols, _rows, _spacing, _fullLines = 1;
    int _jackpotId, _bonusId, _luckyId, _scatterId, _vipJackpotId, _questId, _specialTableId;
    std::vector<int> _wildIds, _lineSymbols, _anyLinkIds;
    std::vector<std::vector<int>> _anyLink;
    std::unordered_map<int, int> _iconToSymbol, _symbolToIcon;
};

}
