#pragma once
#include "base/Value.h"

#include <unordered_map>
#include <vector>

namespace dunmire {

class GameServices;

/// What the symbols of a machine are: a row of the table "paytable_list", and what follows from it.
///
/// Symbols count from 1, 0 is a blank cell; lists hold the entry of symbol n at position n - 1. Reels and the
/// server's windows hold icons, which some machines map to symbols, several icons to one.
class PayTableData : public Object {
public:
    static constexpr int NORMAL = 1, JACKPOT = 2, BONUS = 3, LUCKY = 4, SCATTER = 5, WILD = 6, VIP_JP = 7,
                         QUEST_JP = 8, SPECIAL_TABLE = 11;
    static constexpr int ANY_LINK = 100; ///< from here on: a member of group (type - 100)

    /// Throws when the table has no such row.
    explicit PayTableData(GameServices& services, int id = 1);

    int id() const { return _id; }
    const std::vector<int>& allSymbolType() const { return _types; }
    int symbolType(int position) const; ///< by position, that is symbol - 1; 0 outside the list
    int cols() const { return _cols; }
    int rows() const { return _rows; }
    int spacing() const { return _spacing; }         ///< blanks after each symbol of a generated strip
    int fullLineCount() const { return _fullLines; } ///< a machine with so many lines pays ways
    int bonus_effect() const { return _row.get<int>("bonus_effect"); }
    int scatter_mode_base() const { return _row.get<int>("scatter_mode_base"); }

    // --- the first symbol of each kind, 0 for none
    int jackpotId() const { return _jackpotId; }
    int bonusId() const { return _bonusId; }
    int luckyId() const { return _luckyId; }
    int scatterId() const { return _scatterId; }
    int vipJackpotId() const { return _vipJackpotId; }
    int questId() const { return _questId; }
    int specialTableId() const { return _specialTableId; }
    int wildId() const { return _wildIds.empty() ? 0 : _wildIds.front(); }
    const std::vector<int>& wildIdList() const { return _wildIds; }
    /// Those that pay on lines: the ordinary ones, then the jackpot's, then the quest jackpot's.
    const std::vector<int>& lineSymbols() const { return _lineSymbols; }
    /// Positions (symbol - 1) of the members of any group.
    const std::vector<int>& anyLinkIds() const { return _anyLinkIds; }
    /// The symbols of each group.
    const std::vector<std::vector<int>>& anyLink() const { return _anyLink; }

    // --- icons
    bool hasIcons() const { return !_icons.isNone(); }
    int symbolOfIcon(int icon) const; ///< 0 when the map doesn't know the icon; without a map the icon itself
    int iconOfSymbol(int symbol) const;
    Value iconId2symbolId() const { return _icons; }
    Value symbolId2IconId() const { return _row["symbolId2IconId"]; }
    Value iconId2EffectType() const { return _row["iconId2EffectType"]; }

    /// Symbol, or "bonus" -> [kind, ...]; none when the machine has none.
    Value special_bingo_condition() const;
    bool hasBonusCondition() const;

    // --- fixed strips of icons, one list a reel; none when absent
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
