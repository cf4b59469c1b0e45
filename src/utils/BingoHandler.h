#pragma once
#include "datas/BingoChance.h"
#include "datas/BingoLineData.h"
#include "datas/SpinResult.h"

#include <span>

namespace dunmire {

class PayTableData;
class SlotSetting;

struct BingoCheck {
    bool isScatterMode = false; ///< during free spins fewer scatters may do
    bool isFullCheck = false;   ///< else the first table test that finds something ends it
};

/// Finds the wins of a machine's windows: first those of the table (jackpot, bonus, conditions, lucky), then
/// the scatter, then lines or ways.
///
/// The machine's tables are laid out for this once, when it is made. Only the factors of its symbols are read
/// anew for every window: themes change them during play. The same window always gives the same wins.
class BingoHandler : public Object {
public:
    using Wins = SpinResult::Wins;
    /// Icons or symbols, row by row; 0 is a blank cell.
    using Window = std::span<const int>;

    /// Throws when the machine has no row in "bingo_lines".
    explicit BingoHandler(SlotSetting& setting);
    ~BingoHandler() override;

    /// A reply with all its wins. Throws when it has no window.
    Ref<SpinResult> createSpinResult(int64_t bet, int line, Value result, bool isScatterMode = false) const;
    Wins checkBingo(int line, Window icons, BingoCheck check = {}) const;
    /// The wins of the table and the scatter alone.
    Wins checkTableBingo(int line, Window icons, BingoCheck check = {}) const;
    static bool hasTableBingo(const Wins& wins);
    /// What is nearly won, and so makes the last reels run on; or null.
    Ref<BingoChance> checkBigBingoChance(int line, Window icons) const;

    std::vector<int> iconId2symbolId(Window icons) const;
    /// The cells that hold the symbol, or nothing when there are fewer than that.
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
        int count = 0;     ///< so many make a chance; 0: one fewer than the window has rows
        int endColumn = 0; ///< 0: the last
    };
    Ref<BingoChance> countChance(const Grid& grid, Count wanted) const;
    Ref<BingoChance> patternChance(const Grid& grid, const Condition& condition) const;
    Ref<BingoChance> lineChance(int line, const Grid& grid) const;

    Ref<PayTableData> _payTable;
    int _lines, _cols, _rows, _mode;
    bool _runsMayRestart;
    Value _factors; ///< the machine's own object, symbol -> factor
    std::vector<std::vector<int64_t>> _payouts;
    std::vector<std::vector<int>> _bingoLines;
    std::unique_ptr<Roles> _roles;
    std::vector<AnyLink> _anyLinks;
    std::vector<Condition> _conditions;
    std::vector<Test> _tests;
};

}
