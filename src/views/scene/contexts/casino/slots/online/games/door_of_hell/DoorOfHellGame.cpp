/*
 * Plays a hold-and-spin bonus on a board of five columns and three rows, then pays the jackpots
 * and the coins. The play script takes the jackpots off the end of the values, plans the spins up
 * front from the coins that remain, and runs them one after another through turn. The state of the
 * board lives in _filled, _expecting and _openRows, which must be reset before the first turn
 * because they are indexed by cell or row. Rows with one gap get a burning clip, and rows that
 * become full get a frame.
 */
#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

namespace dunmire {

/// Every full row of the board opens another door with a jackpot. The server puts the jackpots at the end of
/// its list, behind the coins.
class DoorOfHellGame : public HoldSpinGame {
public:
    DoorOfHellGame(std::string name, Value payouts, int index)
        : HoldSpinGame(std::move(name), std::move(payouts), index) {
        if (!backgroundContext()) addContext(ContextName::BACKGROUND, make<ScenesContext>("ui_background"));
    }

private:
    static constexpr int MAX_SPIN_COUNT = 3, COLUMNS = 5, ROWS = 3;
    static constexpr const char* JACKPOTS[] = {"minor", "major", "grand"};

    double jackpot(int index) const { return _payouts["jp"][index].number(); }

    /// A coin's id on the reels is its value.
    std::vector<int> strip() const override {
        const Value scores = _payouts["score"];
        // Zero stands for a blank. There is one more blank than there are coins: four scores give
        // 13 blanks and 12 coins, three of each score.
        std::vector<int> symbols(3 * scores.size() + 1, 0);
        for (const Value& score : scores.items()) symbols.insert(symbols.end(), 3, int(score.integer()));
        return symbols;
    }
    int symbolOf(const Coin& coin) const override { return int(coin.value); }
    /// All reels stop at about the same time, from the left.
    Halt halt(int, int cell) const override { return {.how = {.delay = 1 + cell / 2}}; }

    void dress(const Cell& cell) override {
        if (DisplayObject* frame = cell.symbol.child("frame")) frame->setVisible(false);
        // A cell without a coin falls back to its symbol id, which works because ids on the strip
        // are coin values.
        if (auto* text = cell.symbol.child<TextField>("scoreText"))
            text->setText(
                NumberUtil::toShortString(amount(cell.coin ? cell.coin->value : cell.id), {.divisor = 3}));
    }

    void rehearse(std::vector<double>& values) override {
        if (values.empty() || values.size() >= 13) return;
        const size_t jackpots = 1 + Qel::random().index(3);
        // The coin count fits the number of full rows on 15 cells: 13 coins leave two gaps, which
        // can spare one row, 14 leave one gap and two full rows, and 15 fill all three. The
        // jackpots follow in rising order, as play expects to find them.
        values.resize(12 + jackpots, values[0]);
        for (size_t i = 0; i < jackpots; ++i) values.push_back(jackpot(int(i)));
    }

    TextField* totalText() const override { return root()->child<TextField>("infoText"); }
    const char* sign() const override { return ""; }

    /// Copies a text that the machine's screen shows into the game.
    void copyText(const char* name, const Context* screen) {
        const auto* text = screen && screen->root() ? screen->root()->child<TextField>(name) : nullptr;
        if (text) write(name, text->text());
    }

    Script play() override {
        show({"bonus_spins"});
        show({"total_win"}, false);
        write("infoText", std::to_string(MAX_SPIN_COUNT));
        for (int i = 0; i < 3; ++i)
            write(std::string(JACKPOTS[i]) + "Text", NumberUtil::toCurrency(amount(jackpot(i))));
        if (SlotGame* its = machine()) {
            copyText("winText", its->foreground());
            copyText("jackpotText", its->getContext(ContextName::JACKPOT));
        }

        std::vector<double> coins = values();
        std::vector<int> won; // indexes of the jackpots, the largest first
        // Goes from the grand down because the jackpots stand in rising order at the end. With
        // minor and major last, the grand does not match, then major and minor are popped, and won
        // becomes {1, 0}.
        for (int i = 2; i >= 0; --i) {
            if (coins.empty() || coins.back() != jackpot(i)) continue;
            coins.pop_back();
            won.push_back(i);
        }
        const int jackpots = int(won.size());
        // Only coins may be left in the list here, since each value in it is planned as a coin on
        // the board. The jackpots enter the plan just as a number of rows to fill.
        _plan = planHoldSpin(coins, HoldSpinRules::DOOR_OF_HELL, Qel::random());
        _plan.fillRows(jackpots, Qel::random());
        _filled.assign(COLUMNS * ROWS, false);
        _expecting.assign(COLUMNS * ROWS, {});
        _openRows = {0, 1, 2};
        co_await announceStart(MAX_SPIN_COUNT);

        for (size_t i = 0; i < _plan.spins.size(); ++i) {
            // A turn without coins returns before its closing one-second wait, so a shorter pause
            // is made up here.
            if (i > 0 && _plan.spins[i - 1].coins.empty()) co_await seconds(0.5);
            co_await turn(_plan.spins[i], i > 0);
        }
        // A row that still lacks its last coin keeps its burning clip until now.
        for (auto& clip : _expecting) drop(clip);

        show({"bonus_spins"}, false);
        show({"total_win"});
        setTotal(0);
        for (int i : won) {
            co_await award({.window = "ui_bonus_jackpot",
                            .sound = i == 2 ? "door_of_hell_bonus_jp_grand" : "door_of_hell_bonus_jp",
                            .title = std::string(JACKPOTS[i]) + "Tittle",
                            .value = jackpot(i),
                            .count = {.seconds = 2}});
        }
        if (jackpots) co_await seconds(0.5);
        for (const auto& frame : std::exchange(_frames, {}))
            shown.tween(frame.get(), {{"alpha", 0}}, {.seconds = 0.3});
        co_await collect(_plan.board());
    }

    Script turn(HoldSpinPlan::Spin spin, bool canExpect) {
        // The first spin is excluded, so no cell burns before the player has seen a coin land.
        if (canExpect) expectLast();
        co_await respin(spin, "infoText");
        for (const Coin& coin : spin.coins) {
            _filled[size_t(coin.cell)] = true;
            drop(_expecting[size_t(coin.cell)]);
        }
        // Without a new coin the counter is not put back to the full number of spins.
        if (spin.coins.empty()) co_return;
        write("infoText", std::to_string(MAX_SPIN_COUNT));
        // Loops over a copy, because frameRow erases from _openRows.
        for (int row : std::vector(_openRows)) {
            if (blanks(row) == 0) frameRow(row);
        }
        co_await seconds(1);
    }

    int blanks(int row) const {
        // Cells run row by row, so row 1 covers cells 5 to 9.
        return int(std::count(_filled.begin() + row * COLUMNS, _filled.begin() + (row + 1) * COLUMNS, false));
    }

    /// Sets fire to the last empty cell of each row.
    void expectLast() {
        bool isNew = false;
        for (int cell = 0; cell < reelCount(); ++cell) {
            Ref<DisplayObject>& clip = _expecting[size_t(cell)];
            // A clip that already burns is kept, so neither its opening nor the sound is repeated
            // on later turns.
            if (clip || _filled[size_t(cell)] || blanks(cell / COLUMNS) != 1) continue;
            clip = put("bonus_symbolExpecting");
            clip->setPosition(board().x() + reel(cell).x() + 50, board().y() + reel(cell).y() + 50);
            clip->setScaleX(0);
            // Starts as a thin line that first widens for 0.3 seconds and then grows to its full
            // height.
            clip->setScaleY(0.1f);
            shown.tween(clip.get(), {{"scaleX", 0.74}}, {.seconds = 0.3});
            shown.tween(clip.get(), {{"scaleY", 0.74}}, {.seconds = 0.3, .delay = 0.3});
            isNew = true;
        }
        if (isNew) sound("bonus_expect");
    }
    static void drop(Ref<DisplayObject>& clip) {
        // The reference is emptied before the clip is disposed of, so expectLast sees the cell as
        // free and a second drop does nothing.
        if (clip) std::exchange(clip, {})->dispose();
    }

    void frameRow(int row) {
        // Counted before the row is erased: 3 means this is the first full row and gets the minor
        // frame, 2 the second and the major frame, and 1 the last, which gets none.
        const size_t open = _openRows.size();
        std::erase(_openRows, row);
        if (open < 2) return; // the board is full
        Ref<DisplayObject> frame = put(open == 3 ? "expecting_minor" : "expecting_major");
        frame->setPosition(480, float(290 + 105 * row));
        _frames.push_back(frame);
        auto* title = static_cast<Sprite&>(*frame).child("text");
        if (title) shown.tween(title, {{"alpha", 0}}, {.seconds = 0.5, .delay = 1});
    }

    std::vector<bool> _filled;
    std::vector<int> _openRows;
    std::vector<Ref<DisplayObject>> _expecting, _frames; ///< clips by cell; frames of the full rows
};

template Ref<Object> makeTheme<DoorOfHellGame>(const Value&);

}
