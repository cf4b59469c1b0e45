#pragma once
#include "datas/BingoChance.h"
#include "datas/BingoLineData.h"
#include "datas/SpinResult.h"
#include "utils/SymbolRules.h"

#include <span>

namespace dunmire {

class PayTableData;
class SlotSetting;

struct BingoCheck {
    bool isScatterMode = false; ///< in free spins a smaller number of scatters can win
    bool isFullCheck = false;   ///< false: the table tests end after the first win
};

/// Finds the wins of a machine's windows, in this order: table wins (jackpot, bonus, conditions, lucky),
/// scatter wins, then wins on lines or ways.
///
/// The constructor reads the machine's tables once. Only the factors of symbols are read again for every
/// window, because themes change them during play. Apart from them, the same window always has the same wins.
class BingoHandler : public Object {
public:
    using Wins = SpinResult::Wins;
    /// Icons or symbols, row by row; 0 is a blank cell.
    using Window = std::span<const int>;

    /// Throws if the table "bingo_lines" has no row for the machine.
    explicit BingoHandler(SlotSetting& setting);
    ~BingoHandler() override;

    /// The server's answer with all its wins. Throws if the answer has no window.
    Ref<SpinResult> createSpinResult(int64_t bet, int line, Value result, bool isScatterMode = false) const;
    Wins checkBingo(int line, Window icons, BingoCheck check = {}) const;
    /// The table wins and scatter wins only.
    Wins checkTableBingo(int line, Window icons, BingoCheck check = {}) const;
    static bool hasTableBingo(const Wins& wins);
    /// The near win that makes the last reels turn longer, or null.
    Ref<BingoChance> checkBigBingoChance(int line, Window icons) const;

    std::vector<int> iconId2symbolId(Window icons) const;
    /// The cells that contain the symbol, or nothing if there are fewer than `baseCount`.
    static std::optional<std::vector<int>> checkIconId(Window window, int sampleId, int baseCount);

    const std::vector<std::vector<int>>& bingoLines() const { return _bingoLines; } ///< cells of each payline
    int lines() const { return _lines; }
    const PayTableData& paytableData() const { return *_payTable; }

private:
    struct Roles;
    struct AnyLink;
    struct Condition;
    struct Test;
    struct Grid;
    struct Run;

    Grid grid(Window icons) const;
    int64_t payout(int symbol, int entry) const;
    int jackpotCount() const; ///< number of jackpot symbols that win the jackpot

    Wins tableWins(int line, const Grid& grid, BingoCheck check) const;
    void test(const Test& test, int line, const Grid& grid, Wins& wins) const;
    void testCondition(const Condition& condition, int line, const Grid& grid, Wins& wins) const;
    void testVipJackpot(int symbol, const Grid& grid, Wins& wins) const;

    void addLineWins(int line, const Grid& grid, Wins& wins) const;
    void addWays(const Grid& grid, Wins& wins) const;
    Run walk(std::span<const int> line, const Grid& grid, const Roles& roles, int minimum) const;
    Run walkAnyLink(std::span<const int> line, const Grid& grid, const Roles& roles, const AnyLink& link) const;
    Ref<BingoLineData> lineWin(int index, const Grid& grid, const Roles& roles, int minimum) const;

    struct Count {
        int symbol, type;
        int count = 0;     ///< symbols that make a near win; 0: the number of rows minus 1
        int endColumn = 0; ///< 0: the last column
    };
    Ref<BingoChance> jackpotChance(const Grid& grid) const;
    Ref<BingoChance> countChance(const Grid& grid, Count wanted) const;
    Ref<BingoChance> patternChance(const Grid& grid, const Condition& condition) const;
    Ref<BingoChance> lineChance(int line, const Grid& grid) const;

    Ref<PayTableData> _payTable;
    int _lines, _cols, _rows, _mode;
    bool _runsMayRestart;
    SymbolRules _rules;
    Value _factors; ///< symbol -> factor; shared with the machine's settings
    std::vector<std::vector<int64_t>> _payouts;
    std::vector<std::vector<int>> _bingoLines;
    std::unique_ptr<Roles> _roles;
    std::vector<AnyLink> _anyLinks;
    std::vector<Condition> _conditions;
    std::vector<Test> _tests;
};

}
