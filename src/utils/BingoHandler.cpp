/*
 * Finds the wins and near wins in the window of symbols that a spin leaves on the reels. The
 * constructor turns the pay table and the table "bingo_lines" into payouts, lines, symbol groups
 * and an ordered list of tests, which the other methods only read. A check first converts the
 * icons into a Grid, then runs the tests for table wins, then looks at lines, or at ways if the
 * machine has no lines. Near wins use the same grid and, for lines, the same search with another
 * minimum length.
 */
#include "utils/BingoHandler.h"

#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "definition/Base.h"

#include <stdexcept>

namespace dunmire {

/// What each symbol does on a line, for a given list of wild symbols.
struct BingoHandler::Roles {
    // Bits, because roles combine: a symbol of the type NORMAL that is also in the list of wilds
    // has 1 + 2 = 3.
    static constexpr uint8_t WILD = 1, NORMAL = 2, PAYS = 4;
    std::vector<uint8_t> bySymbol;

    Roles(const PayTableData& payTable, const std::vector<int>& wilds) {
        int symbols = int(payTable.allSymbolType().size());
        // Symbols count from 1, the table's positions from 0. Entry 0 stays without roles, so a
        // blank cell neither matches a wild nor pays.
        bySymbol.resize(symbols + 1);
        for (int symbol = 1; symbol <= symbols; ++symbol) {
            int type = payTable.symbolType(symbol - 1);
            bool wild = std::ranges::count(wilds, symbol) > 0;
            bool byTable = symbol == payTable.bonusId() || symbol == payTable.luckyId() ||
                           symbol == payTable.scatterId() || symbol == payTable.specialTableId();
            bySymbol[symbol] = uint8_t((wild ? WILD : 0) | (type == PayTableData::NORMAL ? NORMAL : 0) |
                                       (type > 0 && !wild && !byTable ? PAYS : 0));
        }
    }
    uint8_t operator[](int symbol) const {
        // A negative symbol becomes a huge size_t, so it fails the bound check like one that is
        // too large.
        return size_t(symbol) < bySymbol.size() ? bySymbol[symbol] : uint8_t(0);
    }
};

/// A group of symbols. The group's symbol wins if a line contains only members of the group.
struct BingoHandler::AnyLink {
    int symbol;
    std::vector<int> members;
};

/// An entry of "special_bingo_condition".
struct BingoHandler::Condition {
    enum Kind { COUNT = 1, PATTERN = 2, WILD_ON_LINE = 3 };
    int kind = 0;
    int symbol = 0;
    int type = 0;        ///< type of the condition's wins
    int count = 0;       ///< COUNT: least number of symbols; WILD_ON_LINE: greatest number of wins
    int chanceCount = 0; ///< near win: COUNT: number of symbols, see Count; PATTERN: number of columns
    int endColumn = 0;
    std::vector<int> pattern; ///< a symbol for each cell; 0: any symbol
    std::optional<Roles> roles;
};

struct BingoHandler::Test {
    std::string key;
    int type;   ///< type of the win; 0: a condition
    int symbol; ///< the symbol, or the position of the condition
};

/// A window with blank cells added, so that it has at least as many cells as the machine.
struct BingoHandler::Grid {
    std::vector<int> symbols;
    std::vector<double> factors; ///< factor of each cell; empty if the machine has no factors
    size_t received;             ///< number of cells before blank ones were added

    Window window() const { return Window(symbols).first(received); }
};

/// A run of matching symbols along a line.
struct BingoHandler::Run {
    int symbol = 0;
    int end = 0, count = 0;
    int64_t factor = 1;

    // Multiplies the run's factor by that of the cell. Cells without a factor hold 0, which is
    // skipped because it would turn the whole product into 0.
    void visit(const Grid& grid, int cell) {
        if (grid.factors.empty()) return;
        double with = grid.factors[cell];
        if (with != 0) factor = Value(double(factor) * with).wide();
    }
};

static std::vector<int> integers(const Value& list) {
    std::vector<int> numbers;
    for (const Value& item : list.items()) numbers.push_back(toInt32(item));
    return numbers;
}

BingoHandler::BingoHandler(SlotSetting& setting)
    : _payTable(&setting.payTable()), _lines(setting.lines()), _cols(setting.cols()), _rows(setting.rows()),
      _mode(setting.mode()), _runsMayRestart(_lines == Base::LINE_20 && _payTable->id() == 1),
      _rules{.conditions = _payTable->special_bingo_condition(), .rows = _rows, .cols = _cols},
      _factors(setting.bonusPayout()["multiplier"]),
      _roles(std::make_unique<Roles>(*_payTable, _payTable->wildIdList())) {
    Value payouts = setting.payouts();
    for (const Value& row : payouts.items()) {
        auto& entries = _payouts.emplace_back();
        for (const Value& entry : row.items()) entries.push_back(Value(toNumber(entry)).wide());
    }

    // The three numbers are joined without a separator: 20 lines, 5 columns and 3 rows give
    // "2053".
    std::string key = fmt::format("{}{}{}", _lines, _cols, _rows);
    Value lines = setting.services().getDataRow("bingo_lines", key)["bingo_lines"];
    if (!lines.isList()) throw std::runtime_error("table \"bingo_lines\" has no list in row " + key);
    for (const Value& line : lines.items()) {
        auto& cells = _bingoLines.emplace_back(integers(line));
        // Later code uses these cells as indexes without another check, relying on a Grid having
        // at least _cols * _rows cells.
        if (std::ranges::any_of(cells, [this](int cell) { return cell < 0 || cell >= _cols * _rows; }))
            throw std::runtime_error("table \"bingo_lines\" has a cell outside the window in row " + key);
    }

    for (int position : _payTable->anyLinkIds()) {
        // The remainder of the type is the group's index in anyLink(); an index beyond that list
        // is skipped.
        size_t group = size_t(_payTable->symbolType(position) % PayTableData::ANY_LINK);
        if (group < _payTable->anyLink().size())
            _anyLinks.push_back({.symbol = position + 1, .members = _payTable->anyLink()[group]});
    }

    // a later test for the same symbol replaces the earlier one
    auto add = [this](std::string of, int type, int symbol) {
        // A replacement takes the old test's place, so the first use of a key decides the order
        // and the last one decides what is tested.
        auto same = std::ranges::find(_tests, of, &Test::key);
        Test test{.key = std::move(of), .type = type, .symbol = symbol};
        if (same == _tests.end())
            _tests.push_back(std::move(test));
        else
            *same = std::move(test);
    };
    auto addSymbol = [&](int type, int symbol) {
        if (symbol) add(std::to_string(symbol), type, symbol);
    };
    // The order of these steps matters, because a check that is not full stops at the first test
    // that wins: jackpots, bonus, the conditions, then lucky.
    addSymbol(BingoData::TYPE_JP, _payTable->jackpotId());
    addSymbol(BingoData::TYPE_VIPJP, _payTable->vipJackpotId());
    if (!_payTable->hasBonusCondition()) addSymbol(BingoData::TYPE_BONUS1, _payTable->bonusId());
    for (const auto& [of, row] : _rules.conditions.entries()) {
        // The position is taken before the condition is appended, so it is the index of the new
        // element. Type 0 makes test() read the number as this position and not as a symbol.
        add(of, 0, int(_conditions.size()));
        auto& condition = _conditions.emplace_back();
        condition.symbol = of == "bonus" ? _payTable->bonusId() : toInt32(of);
        condition.kind = toInt32(row[0]);
        if (condition.kind == Condition::WILD_ON_LINE) {
            condition.type = toInt32(row[1]);
            // At least 1, because the search stops once it has added this many wins; with 0 it
            // would stop after the first line that holds the symbol, even without a win.
            condition.count = std::max(1, toInt32(row[2]));
            condition.roles.emplace(*_payTable, std::vector{condition.symbol});
            continue;
        }
        condition.count = _rules.needed(of);
        condition.pattern = integers(row[1]);
        condition.type = toInt32(row[2]);
        condition.endColumn = toInt32(row[3]);
        // Without a fifth entry, 6 needed symbols on 3 rows give 3. For 0 or less, countChance
        // falls back to _rows - 1 and patternChance to 1.
        condition.chanceCount = row.size() > 4 ? toInt32(row[4]) : condition.count - _rows;
    }
    addSymbol(BingoData::TYPE_LUCKY, _payTable->luckyId());
}

// Defined here because Roles is incomplete in the header, and deleting it through _roles needs the
// complete type.
BingoHandler::~BingoHandler() = default;

// Returns 0 for anything outside the table. Symbol 0 and negative entries wrap round to huge
// indexes, so callers may pass a count that is too small: 2 symbols on 3 rows ask for entry -1 and
// get 0.
int64_t BingoHandler::payout(int symbol, int entry) const {
    size_t row = size_t(symbol) - 1;
    return row < _payouts.size() && size_t(entry) < _payouts[row].size() ? _payouts[row][entry] : 0;
}

int BingoHandler::jackpotCount() const {
    return _rules.neededForJackpot(payout(_payTable->jackpotId(), _cols - _rows) > 0);
}

std::vector<int> BingoHandler::iconId2symbolId(Window icons) const {
    std::vector<int> symbols(icons.begin(), icons.end());
    if (_payTable->hasIcons()) {
        for (int& symbol : symbols) symbol = _payTable->symbolOfIcon(symbol);
    }
    return symbols;
}

BingoHandler::Grid BingoHandler::grid(Window icons) const {
    Grid grid{.symbols = iconId2symbolId(icons), .received = icons.size()};
    // A short window is filled up with symbol 0, so that lines and column loops can index every
    // cell of the machine.
    grid.symbols.resize(std::max(icons.size(), size_t(_cols * _rows)));
    if (_factors.empty()) return grid;
    grid.factors.resize(grid.symbols.size());
    for (const auto& [key, factor] : _factors.entries()) {
        int symbol = toInt32(key);
        for (size_t cell = 0; cell < grid.symbols.size(); ++cell) {
            if (grid.symbols[cell] == symbol) grid.factors[cell] = toNumber(factor);
        }
    }
    return grid;
}

// Returns the cells of sampleId, or nothing if there are fewer than baseCount. With a baseCount of
// 0 or less the result is a list that may be empty, so callers must test the optional and not the
// size.
std::optional<std::vector<int>> BingoHandler::checkIconId(Window window, int sampleId, int baseCount) {
    if (std::ranges::count(window, sampleId) < baseCount) return {};
    std::vector<int> cells;
    for (size_t cell = 0; cell < window.size(); ++cell) {
        if (window[cell] == sampleId) cells.push_back(int(cell));
    }
    return cells;
}

// --- the whole result of a spin

Ref<SpinResult> BingoHandler::createSpinResult(int64_t bet, int line, Value result, bool isScatterMode) const {
    if (!result["result"].isList()) throw std::runtime_error("the answer to a spin has no list \"result\"");
    auto spin = make<SpinResult>(bet, line, std::move(result));
    // The reels are read from the spin, because the answer has been moved into it. The full check
    // lets line wins stand beside table wins.
    spin->setBingo(checkBingo(line, spin->reels(), {.isScatterMode = isScatterMode, .isFullCheck = true}));
    return spin;
}

BingoHandler::Wins BingoHandler::checkBingo(int line, Window icons, BingoCheck check) const {
    Grid grid = this->grid(icons);
    Wins wins;
    // table wins (jackpot, bonus, lucky) require that all lines are played
    if (line == _lines) wins = tableWins(line, grid, check);
    if (wins.empty() || check.isFullCheck) addLineWins(line, grid, wins);
    return wins;
}

// Unlike checkBingo, this does not ask whether all lines are played; a caller that needs this rule
// must apply it.
BingoHandler::Wins BingoHandler::checkTableBingo(int line, Window icons, BingoCheck check) const {
    return tableWins(line, grid(icons), check);
}

bool BingoHandler::hasTableBingo(const Wins& wins) {
    return std::ranges::any_of(wins, [](const auto& win) { return win->type != BingoData::TYPE_LINE; });
}

// --- table wins

BingoHandler::Wins BingoHandler::tableWins(int line, const Grid& grid, BingoCheck check) const {
    Wins wins;
    for (const Test& test : _tests) {
        this->test(test, line, grid, wins);
        // One test can add several wins, so even the short check may return more than one. It
        // reaches the scatter below only if no test has won.
        if (!check.isFullCheck && !wins.empty()) return wins;
    }
    if (int scatter = _payTable->scatterId()) {
        int base = _payTable->scatter_mode_base();
        // In scatter mode a base above 0 replaces the usual minimum of _rows: with 3 rows and a
        // base of 2, two scatters win in that mode only.
        auto cells = checkIconId(grid.window(), scatter, check.isScatterMode && base > 0 ? base : _rows);
        if (cells) {
            int64_t spins = payout(scatter, int(cells->size()) - base);
            wins.push_back(make<BingoData>(Win{BingoData::TYPE_SCATTER, scatter, std::move(*cells), spins}));
        }
    }
    return wins;
}

void BingoHandler::test(const Test& test, int line, const Grid& grid, Wins& wins) const {
    int type = test.type, symbol = test.symbol;
    if (type == 0) return testCondition(_conditions[symbol], line, grid, wins);
    if (type == BingoData::TYPE_VIPJP && _mode != SlotSetting::VIP_ROOM)
        return testVipJackpot(symbol, grid, wins);

    const int least = type == BingoData::TYPE_JP ? jackpotCount() : _rules.needed(test.key);
    auto cells = checkIconId(grid.window(), symbol, least);
    if (!cells) return;
    bool pays = type == BingoData::TYPE_LUCKY || type == BingoData::TYPE_VIPJP;
    // Jackpot and bonus wins keep the amount 0 here. For the others, 4 symbols on 3 rows use entry
    // 1. The size must be read before the cells are moved into the win.
    int64_t amount = pays ? payout(symbol, int(cells->size()) - _rows) : 0;
    wins.push_back(make<BingoData>(Win{type, symbol, std::move(*cells), amount}));
}

/// On single machines the VIP jackpot requires a complete payline, whether or not the line is played.
void BingoHandler::testVipJackpot(int symbol, const Grid& grid, Wins& wins) const {
    // Too few symbols end the search early. Otherwise the first complete line in the table's order
    // gives the only win.
    if (!checkIconId(grid.window(), symbol, _rows)) return;
    for (const auto& line : _bingoLines) {
        if (std::ranges::all_of(line, [&](int cell) { return grid.symbols[cell] == symbol; })) {
            int64_t pays = payout(symbol, int(line.size()) - _rows);
            wins.push_back(make<BingoData>(Win{BingoData::TYPE_VIPJP, symbol, line, pays}));
            return;
        }
    }
}

void BingoHandler::testCondition(const Condition& condition, int line, const Grid& grid, Wins& wins) const {
    int symbol = condition.symbol;
    if (condition.kind == Condition::COUNT) {
        auto cells = checkIconId(grid.window(), symbol, condition.count);
        if (!cells) return;
        // Here entry 0 belongs to the least number that wins, not to _rows: a condition of 6
        // symbols pays entry 1 for 7.
        int64_t pays = payout(symbol, int(cells->size()) - condition.count);
        wins.push_back(make<BingoData>(Win{condition.type, symbol, std::move(*cells), pays}));
    }

    if (condition.kind == Condition::PATTERN) {
        const auto& pattern = condition.pattern;
        // The size as received is compared, because the added blank cells would hide that a window
        // is too short.
        if (pattern.size() != grid.received) {
            throw std::runtime_error(fmt::format("checkBonusCondition error, result length not equal bonus "
                                                 "condition length, size must be {} not {}",
                                                 grid.received, pattern.size()));
        }
        std::vector<int> cells;
        for (size_t cell = 0; cell < pattern.size(); ++cell) {
            if (pattern[cell] == 0) continue;
            if (grid.symbols[cell] != pattern[cell]) return;
            cells.push_back(int(cell));
        }
        // The win gets the symbol of the first cell that the pattern fixes. A pattern of zeros
        // matches any window and gives symbol 0 without cells.
        int first = cells.empty() ? 0 : grid.symbols[cells.front()];
        wins.push_back(make<BingoData>(Win{condition.type, first, std::move(cells)}));
    }

    // a machine that pays ways has no lines
    if (condition.kind == Condition::WILD_ON_LINE && line != _payTable->fullLineCount()) {
        // Earlier tests may have left wins in the list; only those added from here on count
        // towards the condition's limit.
        size_t before = wins.size();
        int scatter = _payTable->scatterId();
        for (int i = 0; i < std::min(line, int(_bingoLines.size())); ++i) {
            const auto& cells = _bingoLines[i];
            if (std::ranges::none_of(cells, [&](int cell) { return grid.symbols[cell] == symbol; })) continue;
            if (auto win = lineWin(i, grid, *condition.roles, _rows)) {
                // The scatter type takes its amount from the scatter's payouts, by the length of
                // the run; other types keep the line's payout, which already contains the factor.
                int64_t pays = condition.type == BingoData::TYPE_SCATTER
                                   ? payout(scatter ? scatter : symbol, win->count() - _rows)
                                   : win->payout;
                wins.push_back(
                    make<BingoData>(Win{condition.type, symbol, win->winLine, pays, win->multiplier}));
            }
            if (wins.size() - before >= size_t(condition.count)) return;
        }
    }
}

// --- lines

void BingoHandler::addLineWins(int line, const Grid& grid, Wins& wins) const {
    if (line == _payTable->fullLineCount()) return addWays(grid, wins);
    for (int i = 0; i < std::min(line, int(_bingoLines.size())); ++i) {
        if (auto win = lineWin(i, grid, *_roles, _rows)) wins.push_back(std::move(win));
    }
}

// Follows the line from its first cell and counts matching symbols. At the end, end is the index
// after the last match, so the run begins at end - count. A run that opens with a wild takes the
// symbol of the first other cell: with 7 and 4 as normal symbols, wild, 7, wild, 7, 4 gives symbol
// 7, count 4 and end 4.
BingoHandler::Run BingoHandler::walk(std::span<const int> line, const Grid& grid, const Roles& roles,
                                     int minimum) const {
    Run run;
    if (line.empty()) return run;
    run.symbol = grid.symbols[line[0]];
    for (int length = int(line.size()); run.end < length; ++run.end) {
        int cell = line[run.end], symbol = grid.symbols[cell];
        run.visit(grid, cell); // the factor of the cell where the run ends counts as well
        if (symbol == 0) break;

        uint8_t now = roles[symbol], before = roles[run.symbol];
        // A wild neither stands in for a symbol without NORMAL nor continues its run; such a
        // symbol only follows itself.
        if (symbol == run.symbol || (before & Roles::WILD && now & (Roles::WILD | Roles::NORMAL)) ||
            (now & Roles::WILD && before & Roles::NORMAL))
            ++run.count;
        else if (_runsMayRestart && run.count < minimum && length - run.end >= minimum)
            run.count = 1; // if the run restarts on a wild, run.symbol remains the symbol before the wild
        else
            break;
        if (!(now & Roles::WILD)) run.symbol = symbol;
    }
    return run;
}

// Unlike walk, this never restarts, so end equals count and the run begins at index 0. Members and
// wilds may come in any order, and the run keeps the group's symbol.
BingoHandler::Run BingoHandler::walkAnyLink(std::span<const int> line, const Grid& grid, const Roles& roles,
                                            const AnyLink& link) const {
    Run run{.symbol = link.symbol};
    // the run is at most as long as the group
    for (int cell : line.first(std::min(line.size(), link.members.size()))) {
        int symbol = grid.symbols[cell];
        run.visit(grid, cell);
        if (!(roles[symbol] & Roles::WILD) && std::ranges::count(link.members, symbol) == 0) break;
        run.end = ++run.count;
    }
    return run;
}

// Tries the line's own symbols first, and the groups only while the run is shorter than minimum.
// The first group that reaches it is final, even if it turns out to pay nothing.
Ref<BingoLineData> BingoHandler::lineWin(int index, const Grid& grid, const Roles& roles, int minimum) const {
    std::span<const int> line = _bingoLines[index];
    Run run = walk(line, grid, roles, minimum);
    for (const AnyLink& link : _anyLinks) {
        if (run.count >= minimum) break;
        run = walkAnyLink(line, grid, roles, link);
    }
    // Wilds lack PAYS, so a line of wilds alone gives no win, however long the run.
    if (run.count < minimum || !(roles[run.symbol] & Roles::PAYS)) return {};
    // Four symbols on 3 rows use entry 1. If that pays 20 and the run has the factor 6, the win is
    // 120.
    int64_t pays = payout(run.symbol, run.count - _rows);
    if (pays == 0) return {};
    if (run.factor > 1) pays = Value(double(pays) * double(run.factor)).wide();

    int start = run.end - run.count;
    auto cells = line.subspan(size_t(start), size_t(run.count));
    return make<BingoLineData>(
        Win{BingoData::TYPE_LINE, run.symbol, {cells.begin(), cells.end()}, pays, run.factor},
        LinePlace{.lineIndex = index, .lineStart = start});
}

// --- ways: all paths of one symbol through neighbouring columns

void BingoHandler::addWays(const Grid& grid, Wins& wins) const {
    int wild = _payTable->wildId();
    auto symbolAt = [&](int row, int col) { return grid.symbols[row * _cols + col]; };
    auto isWild = [wild](int symbol) { return wild != 0 && symbol == wild; };
    auto isLineSymbol = [this](int symbol) { return std::ranges::count(_payTable->lineSymbols(), symbol) > 0; };

    // a way that begins with a wild can continue with any symbol of the columns up to the first one without a
    // wild
    std::vector<int> afterWild;
    // If column 1 holds a wild and the line symbol 4, and column 2 holds the line symbol 5 but no
    // wild, the list becomes 4, 5. Later columns are not read, because wilds alone cannot reach
    // them.
    bool isOpen = true;
    for (int col = 1; col < _cols && isOpen; ++col) {
        isOpen = false;
        for (int row = 0; row < _rows; ++row) {
            int symbol = symbolAt(row, col);
            isOpen |= isWild(symbol);
            if (isLineSymbol(symbol) && std::ranges::count(afterWild, symbol) == 0) afterWild.push_back(symbol);
        }
    }

    // steps: matching cells of each column; counts: their number; chosen: the cell on the present path
    std::vector<int> steps(_cols * _rows), counts(_cols), chosen(_cols);
    for (int start = 0; start < _rows; ++start) {
        int first = symbolAt(start, 0);
        std::span<const int> candidates = afterWild;
        // A first cell that is not wild fixes the symbol of its ways; if it is no line symbol, the
        // empty span skips this start. The span points at first, so it must not outlive this pass.
        if (!isWild(first))
            candidates = isLineSymbol(first) ? std::span<const int>(&first, 1) : std::span<const int>();

        for (int candidate : candidates) {
            int depth = 1;
            for (; depth < _cols; ++depth) {
                // Set back for each candidate, because counts and steps still hold the cells of
                // the previous one.
                int& count = counts[depth] = 0;
                for (int row = 0; row < _rows; ++row) {
                    int symbol = symbolAt(row, depth);
                    if (symbol == candidate || isWild(symbol))
                        steps[depth * _rows + count++] = row * _cols + depth;
                }
                if (count == 0) break;
            }
            // depth is now the number of neighbouring columns with a match, the first included.
            // Only ways of this full length are listed, and fewer than _rows columns give no win.
            if (depth < _rows) continue;

            int64_t pays = payout(candidate, depth - _rows);
            std::ranges::fill(chosen, 0);
            for (int col = depth; col > 0;) {
                // The fill matters only for index 0, the start cell in column 0; the loop sets the
                // others.
                std::vector<int> path(depth, start * _cols);
                for (int i = 1; i < depth; ++i) path[i] = steps[i * _rows + chosen[i]];
                wins.push_back(make<BingoLineData>(Win{BingoData::TYPE_LINE, candidate, std::move(path), pays},
                                                   LinePlace{}));
                // go on to the next path; the last column changes first
                for (col = depth - 1; col > 0 && ++chosen[col] == counts[col]; --col) chosen[col] = 0;
            }
        }
    }
}

// --- near wins

Ref<BingoChance> BingoHandler::checkBigBingoChance(int line, Window icons) const {
    Grid grid = this->grid(icons);
    // The first near win found is the result, so the order of the steps sets the priority. Unless
    // all lines are played, only lines are looked at.
    if (line == _lines) {
        if (auto chance = jackpotChance(grid)) return chance;
        for (const Condition& condition : _conditions) {
            Ref<BingoChance> chance;
            if (condition.kind == Condition::COUNT) {
                chance = countChance(grid, {.symbol = condition.symbol,
                                            .type = condition.type,
                                            .count = condition.chanceCount,
                                            .endColumn = condition.endColumn});
            } else if (condition.kind == Condition::PATTERN) {
                chance = patternChance(grid, condition);
            }
            if (chance) return chance;
        }
        // with a condition of its own, the bonus game needs more than three symbols
        const int bonus = _payTable->hasBonusCondition() ? 0 : _payTable->bonusId();
        for (Count wanted : {Count{bonus, BingoChance::BONUS}, Count{_payTable->luckyId(), BingoChance::LUCKY},
                             Count{_payTable->scatterId(), BingoChance::SCATTER}}) {
            // An id of 0 means no such symbol; searching for it would count blank cells, which
            // also hold 0.
            if (!wanted.symbol) continue;
            if (auto chance = countChance(grid, wanted)) return chance;
        }
    }
    return lineChance(line, grid);
}

/// On single machines one jackpot symbol less than needed holds the last reel back.
Ref<BingoChance> BingoHandler::jackpotChance(const Grid& grid) const {
    const int symbol = _payTable->jackpotId();
    if (!symbol || _mode >= SlotSetting::VIP_ROOM) return {};
    std::vector<int> cells;
    for (int cell = 0; cell < _cols * _rows; ++cell) {
        if (cell % _cols < _cols - 1 && grid.symbols[cell] == symbol) cells.push_back(cell);
    }
    // If the jackpot needs 5 symbols, 4 in the columns before the last are enough.
    if (int(cells.size()) < jackpotCount() - 1) return {};
    auto chance = make<BingoChance>(_cols - 1, BingoChance::JACKPOT, _cols);
    chance->bingoData.push_back(make<BingoData>(Win{BingoData::TYPE_JP, symbol, std::move(cells)}));
    return chance;
}

Ref<BingoChance> BingoHandler::countChance(const Grid& grid, Count wanted) const {
    // Without a number of its own, the search needs one symbol less than there are rows: 2 with 3
    // rows.
    size_t enough = size_t(wanted.count > 0 ? wanted.count : _rows - 1);
    std::vector<int> cells;
    // the last column is left out, because no reel turns after it
    for (int col = 0; col < _cols - 1; ++col) {
        for (int row = 0; row < _rows; ++row) {
            int cell = row * _cols + col;
            if (grid.symbols[cell] == wanted.symbol) cells.push_back(cell);
        }
        if (cells.size() < enough) continue;
        // Symbols add up from column to column, and the chance begins after the column that
        // reached the number: with 2 needed, one each in columns 0 and 2 gives 3. Whether later
        // columns complete the win makes no difference.
        auto chance = make<BingoChance>(col + 1, wanted.type, wanted.endColumn ? wanted.endColumn : _cols);
        int64_t pays = payout(wanted.symbol, int(cells.size()) - _rows);
        chance->bingoData.push_back(make<BingoData>(Win{wanted.type, wanted.symbol, std::move(cells), pays}));
        return chance;
    }
    return {};
}

Ref<BingoChance> BingoHandler::patternChance(const Grid& grid, const Condition& condition) const {
    const auto& pattern = condition.pattern;
    if (pattern.size() != size_t(_cols * _rows)) return {};
    std::vector<int> cells; // cells of the columns that match the pattern
    int col = 0;
    for (bool matches = true; col < _cols; ++col) {
        size_t before = cells.size();
        for (int cell = col; cell < _cols * _rows; cell += _cols) {
            if (pattern[cell] == 0) continue;
            matches &= grid.symbols[cell] == pattern[cell];
            cells.push_back(cell);
        }
        // A column counts only if all its fixed cells match, so the cells just added are dropped
        // again. A column of zeros matches anything.
        if (!matches) {
            cells.resize(before);
            break;
        }
    }
    const int enough = std::max(1, condition.chanceCount);
    if (col < enough) return {};
    // With a chanceCount of 2 and the first mismatch in column 3, the chance gets the columns 2
    // and 4.
    auto chance = make<BingoChance>(enough, condition.type, col + 1);
    chance->bingoData.push_back(make<BingoData>(Win{condition.type, 0, std::move(cells)}));
    return chance;
}

Ref<BingoChance> BingoHandler::lineChance(int line, const Grid& grid) const {
    if (_cols < 3) return {};
    Ref<BingoChance> chance;
    for (int i = 0; i < std::min(line, int(_bingoLines.size())); ++i) {
        // The minimum is one cell less than the width, 4 of 5, and lineWin also demands that this
        // run pays.
        auto near = lineWin(i, grid, *_roles, _cols - 1);
        // a group wins on so many lines that it would hold back most spins
        if (!near || _payTable->symbolType(near->winId - 1) >= PayTableData::ANY_LINK) continue;
        // leave out the last reel's cell, because that reel still turns
        if (near->lineStart + near->count() == _cols) near->winLine.pop_back();
        if (!chance) {
            // The first near line alone decides the type; later ones add only their weight and
            // data.
            bool isJackpot = near->winId == _payTable->jackpotId() || near->winId == _payTable->vipJackpotId();
            chance = make<BingoChance>(_cols - 1, isJackpot ? BingoChance::JACKPOT : BingoChance::LINE, _cols);
        }
        // With 3 rows, a count of 4 uses entry 2, which belongs to five symbols, so the weight
        // reflects what the completed line would pay.
        chance->weight += payout(near->winId, near->count() - 2) * near->multiplier;
        chance->bingoData.push_back(std::move(near));
    }
    return chance;
}

}
