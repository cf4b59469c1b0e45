/*
 * Produces windows of icons, first from an optional script and then at random. nextResult() keeps
 * the script and its position, plays one answer per call and replaces windows that don't fit the
 * machine. Random windows take one of two paths: with fixed base strips each reel stops at a
 * random place, and without them take() pops icons from a queue for each column, which draw()
 * refills. Paid and free spins have separate strips and queues.
 */
#include "simulation/TestDefaultSpinResult.h"

#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/PayTableData.h"
#include "datas/SymbolConfig.h"
#include "simulation/TestSpinResult.h"

namespace dunmire {

using Window = TestDefaultSpinResult::Window;
using Answer = TestDefaultSpinResult::Answer;

TestDefaultSpinResult::TestDefaultSpinResult(Ref<SlotSetting> setting)
    : _setting(std::move(setting)),
      _defaultReels(5, {1, 1, 1, 1, 1, 1, 1, 8, 2, 2, 2, 2, 3, 3, 3, 9, 4, 4, 5, 5, 6, 6, 10, 7, 7}) {
    setReels(payTable().reel_symbols(), payTable().free_spin_reel_symbols());
    _setting->services().eventBus().on("slot_change_reels", this, &TestDefaultSpinResult::bus_onChangeReels);
}

// An empty list stays as an empty strip, so that the strips after it keep their columns.
// getRealResult() and draw() look for another source when they meet one.
TestDefaultSpinResult::Strips TestDefaultSpinResult::strips(const Value& lists) {
    Strips strips;
    for (const Value& list : lists.items()) {
        auto& strip = strips.emplace_back();
        for (const Value& icon : list.items()) strip.push_back(toInt32(icon));
    }
    return strips;
}

void TestDefaultSpinResult::setReels(const Value& reelSymbols, const Value& freespinSymbols) {
    _reelSymbols = strips(reelSymbols);
    _freespinSymbols = strips(freespinSymbols);
}

// The free spin strips stay as they are. Once there are base strips, nextRandomResult() uses them
// instead of the queues.
void TestDefaultSpinResult::bus_onChangeReels(Event& event) { _reelSymbols = strips(event.data()); }

Answer TestDefaultSpinResult::nextResult(int slotCount) {
    // The script stays set after its last answer, so it doesn't start again. FAST_TEST and
    // FREE_SPIN_TEST have no script here and get random windows from the first spin. If
    // getFullTestResult() returns none, the next call asks again.
    if (!_script) {
        if (_mode == FULL_TEST || _mode == SPIN_TEST) _script = getFullTestResult(slotCount);
        if (_mode == BONUS_TEST) _script = each({getBonusResult(3)});
        if (_mode == CUSTOM_TEST) _script = getCustomTestResult(slotCount);
    }
    Answer answer;
    if (_script && _position < _script->size()) answer = (*_script)[_position++];
    // This also replaces the empty windows that the script methods get for a count or type without
    // a window.
    for (Window& window : answer)
        if (!fits(window)) window = nextRandomResult();
    // if a script for one machine is played by several, the other machines get random windows
    while (int(answer.size()) < slotCount) answer.push_back(nextRandomResult());
    return answer;
}

/// False if a scripted window contains unknown symbols or has another size than the machine's window.
bool TestDefaultSpinResult::fits(const Window& window) const {
    const int symbols = int(payTable().allSymbolType().size());
    // With 9 symbols, a scripted icon 10 makes the whole window random, unless the machine has its
    // own icons.
    const bool areKnown =
        payTable().hasIcons() || std::ranges::all_of(window, [symbols](int icon) { return icon <= symbols; });
    return areKnown && int(window.size()) == _setting->reelCount();
}

Window TestDefaultSpinResult::nextRandomResult() {
    // The base strips alone decide, even during free spins.
    return _reelSymbols.empty() ? getRandomResult(currentReels()) : getRealResult(currentReels());
}

// --- random windows

Window TestDefaultSpinResult::getRealResult(Reels reels) {
    const Strips* strips = _reelSymbols.empty() ? &_defaultReels : &_reelSymbols;
    // The free spin strips replace the whole set: a column that they lack gets a default reel
    // below, not its base strip. draw() differs, because it falls back to the base strip of the
    // same column.
    if (reels == Reels::FREE_SPIN && !_freespinSymbols.empty()) strips = &_freespinSymbols;
    int cols = _setting->cols(), rows = _setting->rows();
    Window window(cols * rows);
    for (int col = 0; col < cols; ++col) {
        const auto* strip = col < int(strips->size()) ? &(*strips)[col] : nullptr;
        if (!strip || strip->empty()) strip = &_defaultReels[col % _defaultReels.size()];
        size_t stop = random().index(strip->size());
        // The strip is a ring: with 25 icons and stop 24, three rows show the icons 24, 0 and 1.
        for (int row = 0; row < rows; ++row) window[row * cols + col] = (*strip)[(stop + row) % strip->size()];
    }
    return window;
}

Window TestDefaultSpinResult::getRandomResult(Reels reels) {
    // 0 means that the machine has neither symbol, which turns off the filter below.
    int scatter = iconOf(payTable().scatterId() ? payTable().scatterId() : payTable().luckyId());
    int cols = _setting->cols(), rows = _setting->rows();
    Window window(cols * rows);
    for (int col = 0; col < cols; ++col) {
        for (int row = 0; row < rows; ++row) {
            int icon = take(col, reels);
            // the limit is needed for strips that contain scatters only
            int tries = 0;
            // Rejected scatters are gone from the queue. After 999 redraws the cell becomes 0,
            // which ends the loop because `scatter` isn't 0 here.
            while (reels == Reels::FREE_SPIN && !_keepsScatters && scatter != 0 && icon == scatter)
                icon = ++tries < 1000 ? take(col, reels) : 0;
            window[row * cols + col] = icon;
        }
    }
    return window;
}

int TestDefaultSpinResult::take(int column, Reels reels) {
    Strips& queues = reels == Reels::FREE_SPIN ? _freespinQueues : _queues;
    // The resize comes before the reference to the queue, which it would make invalid.
    if (int(queues.size()) <= column) queues.resize(column + 1);
    auto& queue = queues[column];
    if (queue.empty()) queue = draw(column, reels, -1);
    int icon = queue.back();
    queue.pop_back();
    // Refills at once, while the last icon is still known, because createReelSymbols() receives
    // it. The very first fill has no icon before it and passes -1.
    if (queue.empty()) queue = draw(column, reels, icon);
    return icon;
}

/// Draws at least one icon. The last element is used first.
std::vector<int> TestDefaultSpinResult::draw(int column, Reels reels, int last) {
    auto stripOf = [column](const Strips& strips) -> const std::vector<int>* {
        return column < int(strips.size()) && !strips[column].empty() ? &strips[column] : nullptr;
    };
    // Sources in order of preference: the free spin strip, the base strip, the weights of the
    // symbol config, a default reel.
    const auto* strip = reels == Reels::FREE_SPIN ? stripOf(_freespinSymbols) : nullptr;
    if (!strip) strip = stripOf(_reelSymbols);
    SymbolConfig* config = _setting->symbolConfig();
    std::vector<int> icons;
    if (!strip && config) {
        icons = config->createReelSymbols(column, 30 + int(random().index(25)), last);
    } else {
        if (!strip) strip = &_defaultReels[column % _defaultReels.size()];
        // Keeps the three icons inside the strip: 25 icons allow the stops 0 to 22. Strips of up
        // to three icons start at 0, and shorter ones repeat through the modulo.
        size_t stop = random().index(strip->size() > 2 ? strip->size() - 2 : 1);
        for (size_t i = 0; i < 3; ++i) icons.push_back((*strip)[(stop + i) % strip->size()]);
    }
    std::ranges::reverse(icons);
    return icons;
}

// --- scripted windows

int TestDefaultSpinResult::iconOf(int symbol) const {
    // 0 stands for no symbol and 1 is the substitute in rareIcons(), so both pass unchanged.
    return symbol > 1 ? payTable().iconOfSymbol(symbol) : symbol;
}

TestDefaultSpinResult::RareIcons TestDefaultSpinResult::rareIcons() const {
    // Lucky symbols come first here, whereas the filter in getRandomResult() prefers scatters.
    const int lucky = payTable().luckyId() ? payTable().luckyId() : payTable().scatterId();
    return {.jackpot = iconOf(std::max(payTable().jackpotId(), 1)),
            .bonus = iconOf(std::max(payTable().bonusId(), 1)),
            .lucky = iconOf(std::max(lucky, 1))};
}

Window TestDefaultSpinResult::getResultByType(int type, Reels reels) {
    // With base strips the type has no effect; without them `reels` has none.
    return _reelSymbols.empty() ? window(type) : getRealResult(reels);
}

/// A scripted window, cut to the machine's size. The originals have five reels and three rows.
Window TestDefaultSpinResult::window(int type) const {
    Window whole = wholeWindow(type);
    int cols = _setting->cols(), rows = _setting->rows();
    // An empty window must return here, because the loop below reads its cells.
    if (whole.empty() || (cols == 5 && rows == 3)) return whole;
    Window window;
    // Rows and columns beyond the original repeat it. With six columns, cell 11 is row 1, column
    // 5, and takes cell 5 of the original.
    for (int cell = 0; cell < cols * rows; ++cell)
        window.push_back(whole[cell / cols % 3 * 5 + cell % cols % 5]);
    return window;
}

Window TestDefaultSpinResult::wholeWindow(int type) const {
    if (type >= TestSpinResult::WIN_ICON1x3 && type <= TestSpinResult::WIN_ICON10x5) {
        // The types run by icon, then by count. WIN_ICON7x4 is 19 after WIN_ICON1x3: 19 / 3 + 1 =
        // 7 and 19 % 3 + 3 = 4. `row` is the index of the row's first cell, so 5 is the middle
        // row.
        int icon = (type - TestSpinResult::WIN_ICON1x3) / 3 + 1;
        int count = (type - TestSpinResult::WIN_ICON1x3) % 3 + 3, row = icon <= 6 ? 0 : 5;
        Window window{1, 2, 5, 3, 1, 0, 0, 0, 3, 2, 5, 2, 3, 4, 5};
        if (icon <= 6) window = {0, 0, 0, 3, 2, 6, 7, 8, 9, 2, 1, 2, 3, 4, 5};
        if (icon == 1) window[6] = 2, window[10] = 5;
        if (icon == 5) window[14] = 1;
        // put another symbol after the line win, or a matching one could extend it
        if (count < 5 && window[row + count] == icon) window[row + count] = 4;
        // For WIN_ICON3x3 the top row 0 0 0 3 2 has become 0 0 0 4 2, and now turns into 3 3 3 4
        // 2.
        std::fill_n(window.begin() + row, count, icon);
        return window;
    }

    const auto [J, B, L] = rareIcons();
    // The type is the index, so the rows must keep the order of the enum in TestSpinResult, from
    // NO_WIN to WIN_SCATTER5. A new value before WIN_ICON1x3 needs a row at the same place.
    const std::array<int, 15> windows[] = {
        {1, 2, 3, 4, 5, 1, 2, 3, 4, 5, 1, 2, 3, 4, 5},  //
        {J, J, J, J, J, 6, 1, 2, 1, 6, 1, 2, 3, 4, 5},  //
        {L, 2, 3, 4, 5, 6, 1, 8, L, L, 1, 2, 3, 4, 5},  //
        {L, 2, 3, 4, 5, 6, 1, 8, L, L, 1, L, 3, 4, 5},  //
        {L, 2, L, 4, 5, 6, 1, 8, L, L, 1, 2, L, 4, 5},  //
        {L, 2, L, 4, 5, 6, L, 8, L, L, 1, 2, L, 4, 5},  //
        {L, 2, L, 4, 5, 1, L, 8, L, L, 1, L, L, 4, 5},  //
        {B, B, B, 4, 5, 6, 1, 8, 3, 1, 1, 2, 3, 4, 5},  //
        {B, B, B, B, 5, 6, 1, 8, 3, 1, 1, 2, 3, 4, 5},  //
        {B, B, B, B, B, 6, 1, 8, 3, 1, 1, 2, 3, 4, 5},  //
        {B, B, B, B, B, B, 3, 8, 3, 10, 1, 2, 3, 4, 5}, //
        {B, B, B, B, B, B, B, 8, 1, 1, 1, 2, 3, 4, 5},  //
        {1, 1, 1, 2, 5, 6, 1, 1, 9, 1, 1, 2, 3, 4, 5},  //
        {3, 3, 3, 3, 5, 6, 1, 1, 9, 1, 1, 2, 3, 4, 5},  //
        {J, J, J, J, 1, 6, 1, 1, 9, 1, 1, 2, 3, 4, 5},  //
        {L, L, 2, 2, 2, 1, 1, 2, 2, 2, 1, 1, 3, 4, 5},  //
        {L, L, L, 2, 2, 6, 2, 1, 1, 1, 5, 2, 3, 4, 5},  //
        {L, L, L, L, 2, 6, 2, 1, 1, 1, 5, 2, 3, 4, 5},  //
        {L, L, L, L, L, 6, 2, 1, 1, 1, 5, 2, 3, 4, 5},  //
    };
    if (type < 0 || type >= int(std::size(windows))) return {};
    return {windows[type].begin(), windows[type].end()};
}

Window TestDefaultSpinResult::getJackpotResult() { return window(TestSpinResult::WIN_JACKPOT); }
Window TestDefaultSpinResult::getEmptyResult() { return window(TestSpinResult::NO_WIN); }

Window TestDefaultSpinResult::getBonusResult(int bonusCount) {
    if (bonusCount < 3 || bonusCount > 7) return {};
    // Relies on consecutive values in the enum: a count of 6 gives WIN_BONUS_6.
    return window(TestSpinResult::WIN_BONUS_3 + bonusCount - 3);
}

Window TestDefaultSpinResult::getLuckyResult(int luckyCount) {
    if (luckyCount < 2 || luckyCount > 5) return {};
    // Uses the WIN_SCATTER types, whose symbols lie side by side from the left of the top row, not
    // the WIN_LUCKY types.
    return window(TestSpinResult::WIN_SCATTER2 + luckyCount - 2);
}

// --- scripts

auto TestDefaultSpinResult::each(std::vector<Window> windows) -> Script {
    Script script;
    for (Window& window : windows) script.push_back({std::move(window)});
    return script;
}

auto TestDefaultSpinResult::getResultArray(std::initializer_list<int> types) -> Script {
    Script script;
    for (int type : types) script.push_back({getResultByType(type)});
    return script;
}

auto TestDefaultSpinResult::getFullTestResult(int) -> std::optional<Script> {
    // A machine without these features gets an empty script, which counts as played, so random
    // windows follow at once.
    std::vector<Window> windows;
    if (payTable().jackpotId()) windows.push_back(getJackpotResult());
    if (!_setting->bonusClass().empty()) windows.push_back(getBonusResult(6));
    if (hasFreeSpins()) windows.push_back(getLuckyResult(3));
    return each(std::move(windows));
}

auto TestDefaultSpinResult::getFastTestResult(int) -> Script {
    return getResultArray({TestSpinResult::NO_WIN});
}

auto TestDefaultSpinResult::getBonusTestResult(int) -> Script {
    return getResultArray({TestSpinResult::WIN_BONUS_3, TestSpinResult::WIN_BONUS_4,
                           TestSpinResult::WIN_BONUS_5, TestSpinResult::WIN_BONUS_6,
                           TestSpinResult::WIN_BONUS_7});
}

auto TestDefaultSpinResult::getCustomTestResult(int) -> Script { return each({nextRandomResult()}); }

}
