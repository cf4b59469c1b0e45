/*
 * Plays a bonus on two sets of reels that lie over the same fifteen cells: one shows coins and
 * jackpots, the other marks the cells that are won. plan() mixes the won values with others that
 * are only shown, and play() spins first the values and then the marks to that plan. reveal()
 * lights the won cells, gives each won jackpot a popup and leaves the coins to collect(). Cells
 * are numbered row by row, five to a row.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpCommand.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/CoinGame.h"
#include "views/scene/contexts/casino/slots/online/games/GameReels.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

/// Shows a jackpot. The popup grows out of the cell that has won it, and moves to the total.
class ChurchJackpotPopup : public PopUpCommand {
public:
    struct Way {
        Point from, to;
    };
    ChurchJackpotPopup(int jackpot, double amount, Way way)
        : PopUpCommand("ui_bonus_jackpot"), _jackpot(jackpot), _amount(amount), _way(way) {
        useMask = true;
    }
    // Nothing to press here: play() completes the popup by itself.
    void test(std::function<void()>) override {}

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        startActions(root());
        shown.run(play());
    }
    void onClose() override {
        // The popup may close while the amount is still counting, before the timer in play() stops
        // the sound.
        Qel::soundManager().stop(SoundName::MONEY_ADD);
        PopUpCommand::onClose();
    }

private:
    void write(const std::string& name, double number) const {
        if (auto* text = find<TextField>(name)) text->setText(NumberUtil::toCurrency(number, ""));
    }
    Script play() {
        constexpr int GRAND = 2, SECONDS = 5;
        // The jackpot is used as an index, so it must be 0, 1 or 2.
        const std::string name = std::array{"minor", "major", "grand"}[size_t(_jackpot)];
        for (const std::string& shown : {"jackpot_" + name, name + "Text"}) part(shown).setVisible(true);
        write("countdownText", SECONDS);
        write(name + "Text", 0);
        // Starts at size zero on the winning cell, so that the first move makes the popup grow out
        // of it.
        root()->setScale(0);
        root()->setPosition(_way.from);
        co_await seconds(1);
        Qel::soundManager().play(_jackpot == GRAND ? "church_bonus_prize_grand" : "church_bonus_prize_jp");
        co_await move({480, 320}, 1, ease::in);
        Qel::soundManager().play(SoundName::MONEY_ADD);
        shown.after(2, [] { Qel::soundManager().stop(SoundName::MONEY_ADD); });
        // The amount counts for 2 seconds, as long as the sound, and is not awaited. The countdown
        // of 5 seconds below sets the length, so the full amount stands for about 3 seconds.
        shown.tween(0, _amount, [this, name](double coins) { write(name + "Text", std::round(coins)); },
                    {.seconds = 2});
        co_await tween(SECONDS, 0, [this](double left) { write("countdownText", std::trunc(left)); },
                       {.seconds = SECONDS});
        // Shrinks to nothing at the total; only then is the popup complete and the game goes on.
        co_await move(_way.to, 0, ease::out);
        complete();
    }
    ScheduledWait move(Point to, float scale, Ease how) {
        return tween(root(), {{"x", to.x}, {"y", to.y}, {"scaleX", scale}, {"scaleY", scale}},
                     {.seconds = 0.5, .ease = how});
    }

    const int _jackpot;
    const double _amount;
    const Way _way;
};

/// Fifteen cells show coins and jackpots. A second set of reels tells which of them are won.
class ChurchGame : public CoinGame {
    using CoinGame::CoinGame;
    static constexpr int CELLS = 15, COLUMNS = 5, FIRST_JACKPOT = 10, JACKPOTS = 3;

    // A cell that is not won is only there to be looked at, and reveal() passes over it.
    struct Cell {
        double value = 0;
        bool isWon = false;
    };
    double jackpot(int index) const { return _payouts["jpScore"][index].number(); }
    // Gives -1 for a plain coin, which the callers use to tell coins from jackpots.
    int jackpotOf(double value) const {
        for (int i = 0; i < JACKPOTS; ++i) {
            if (jackpot(i) == value) return i;
        }
        return -1;
    }
    /// The id of a coin on the reels: its place among the possible numbers.
    int idOf(double value) const {
        // Jackpots are tried first, so a number found in both lists counts as a jackpot. They have
        // the ids 10 to 12, and coins count from 1, so the score list may hold at most nine
        // numbers. A value in neither list, such as a sum made by plan(), gives 0.
        if (const int index = jackpotOf(value); index >= 0) return FIRST_JACKPOT + index;
        const Value scores = _payouts["score"];
        for (int i = 0; i < int(scores.size()); ++i) {
            if (scores[i].number() == value) return i + 1;
        }
        return 0;
    }

    void onCreated() override {
        CoinGame::onCreated();
        _scores.build("ui_slot", "bonsuReels", *root());
        _marks.build("ui_slot", "bonusFrameReels", *root());
        std::vector<int> ids;
        // Each strip holds every coin and jackpot four times, and each column shuffles its own
        // copy.
        for (int i = 0; i < int(_payouts["score"].size()); ++i) ids.insert(ids.end(), 4, i + 1);
        for (int i = 0; i < JACKPOTS; ++i) ids.insert(ids.end(), 4, FIRST_JACKPOT + i);
        for (int column = 0; column < COLUMNS; ++column) {
            _scores.reel(column).setReelSymbols(ArrayUtil::shuffle(ids, Qel::random()));
            _marks.reel(column).setReelSymbols({0, 1, 0, 1, 0, 0, 1, 1, 0, 1, 1, 1, 0, 0, 0, 1});
        }
        _scores.dress = [this](Sprite& symbol, int id, const Value&) { dress(symbol, id); };
        _marks.dress = [](Sprite& symbol, int id, const Value&) {
            symbol.setVisible(true);
            if (DisplayObject* mark = symbol.child("symbol")) mark->setVisible(id > 0);
            // The light stays hidden until light() shows it on a won cell.
            if (DisplayObject* light = symbol.child("effect")) light->setVisible(false);
        };
        _scores.onStop = _marks.onStop = [](int) { Qel::soundManager().play(SoundName::STOP); };
    }
    void onOpened() override {
        _scores.listen(shown);
        _marks.listen(shown);
        CoinGame::onOpened();
    }
    void onDisposed() override {
        _scores.dispose();
        _marks.dispose();
        CoinGame::onDisposed();
    }
    void rehearse(std::vector<double>& values) override {
        values.push_back(jackpot(int(Qel::random().index(JACKPOTS))));
    }
    const char* sign() const override { return ""; }

    void showAmount(Sprite& symbol, double value) const {
        auto* text = symbol.child<TextField>("scoreText");
        if (!text) return;
        text->setVisible(value > 0);
        text->setText(NumberUtil::toShortString(amount(value), {.divisor = 3}));
    }
    /// Shows a coin or jackpot. It is grey until it is won.
    void dress(Sprite& symbol, int id) {
        symbol.setVisible(true);
        const bool isJackpot = id >= FIRST_JACKPOT;
        if (auto* clip = symbol.child<Clip>("jpText")) {
            clip->setVisible(isJackpot);
            if (isJackpot) clip->setCurrentFrame(id - FIRST_JACKPOT);
        }
        // Id 1 is the first score, hence the - 1. Jackpots and id 0 pass 0, which hides the
        // amount.
        showAmount(symbol, isJackpot || id == 0 ? 0 : _payouts["score"][id - 1].number());
        // Symbols are dressed again and again, so the filter is made only if there is none.
        // light() removes it, and the next dressing brings it back.
        if (!symbol.filter()) {
            auto grey = make<ColorMatrixFilter>();
            grey->tint(0xFFFFFF);
            symbol.setFilter(grey);
        }
    }

    // --- the cells: coins that are won, and others that are only shown

    std::vector<Cell> plan() const {
        Random& random = Qel::random();
        std::vector<Cell> cells;
        std::vector<int> jackpots{0, 1, 2}; ///< jackpots that no cell shows yet
        std::vector<double> won = values();
        // With the jackpots in front, the values that find no cell of their own are added to a
        // coin, unless jackpots alone fill fourteen cells. Of sixteen values, the last two go into
        // the fourteenth cell.
        std::ranges::stable_partition(won, [this](double value) { return jackpotOf(value) >= 0; });
        for (double value : won) {
            // if all cells are taken, add the number to another coin
            if (int(cells.size()) == CELLS - 1)
                cells.back().value += value;
            else
                cells.push_back({value, true});
            // For a coin this looks for -1, which is not in the list, so nothing is erased.
            std::erase(jackpots, jackpotOf(value));
        }
        while (int(cells.size()) < CELLS - 1) {
            const double drawn = random.next() * 100;
            // One number is drawn for each cell, and the first jackpot left whose chance lies
            // above it is shown. With chances of 5, 3 and 1, a 2 takes jackpot 0; once that is
            // gone, a 2 takes jackpot 1. Each jackpot is thus shown here at most once, and not at
            // all if it is won.
            auto seen = std::ranges::find_if(
                jackpots, [&](int index) { return drawn < _payouts["jpAppeareProb"][index].number(); });
            cells.push_back({seen == jackpots.end() ? decoy() : jackpot(*seen)});
            // Erasing makes the iterator invalid, so it has to follow the line that reads it.
            if (seen != jackpots.end()) jackpots.erase(seen);
        }
        // the last cell is a jackpot if no other cell shows one
        cells.push_back({jackpots.size() < JACKPOTS ? decoy() : jackpot(jackpots[random.index(JACKPOTS)])});
        return ArrayUtil::shuffle(std::move(cells), random);
    }

    Script play() override {
        for (int i = 0; i < JACKPOTS; ++i)
            write(std::string(std::array{"minorText", "majorText", "grandText"}[size_t(i)]),
                  NumberUtil::toCurrency(amount(jackpot(i)), ""));
        const std::vector<Cell> cells = plan();
        std::vector<int> ids, marks;
        for (const Cell& cell : cells) {
            ids.push_back(idOf(cell.value));
            // The flag becomes 1 or 0, the two ids on the strips of the marks.
            marks.push_back(cell.isWon);
        }
        _scores.redress([this] {
            const int id = int(Qel::random().index(_payouts["score"].size() + JACKPOTS));
            // The first three numbers become the jackpots 10 to 12, and the rest become coins from
            // 1 up: 3 gives 1, and 7 gives 5.
            return id < JACKPOTS ? FIRST_JACKPOT + id : id - JACKPOTS + 1;
        });
        _scores.root()->setVisible(false);
        _marks.root()->setVisible(false);
        co_await announceStart(1);
        _scores.root()->setVisible(true);
        co_await seconds(1);
        Console::println("spinScoresReels");
        co_await _scores.spin(ids, {.after = 1, .step = 0.5});
        for (int cell = 0; cell < CELLS; ++cell) {
            // this number has no id on the reels, so write it into the symbol
            if (Sprite* symbol = ids[size_t(cell)] ? nullptr : _scores.symbol(cell))
                showAmount(*symbol, cells[size_t(cell)].value);
        }
        co_await seconds(1);
        _marks.root()->setVisible(true);
        // The marks turn only after the values have stopped, so all cells can be seen before it is
        // known which of them are won.
        co_await _marks.spin(marks, {.after = 1, .step = 0.5});
        co_await seconds(1);
        co_await reveal(cells);
    }

    Script reveal(std::vector<Cell> cells) {
        std::vector<Lying> coins, jackpots;
        int count = 0;
        for (int place = 0; place < CELLS; ++place) {
            // For place 4 this is 1 + 1 * 5 = 6, the second cell of the second column.
            const int cell = place / 3 + place % 3 * COLUMNS; // column by column
            if (!cells[size_t(cell)].isWon) continue;
            // The lights run side by side, each starting 0.3 seconds after the one before.
            shown.run(light(cell, 0.3 * count++));
            const double value = cells[size_t(cell)].value;
            (jackpotOf(value) < 0 ? coins : jackpots).push_back({middleOf(cell), value});
        }
        co_await seconds(0.3 * count);
        // The highest jackpot comes first; equal ones keep their order on the reels.
        std::ranges::stable_sort(jackpots, std::greater(), &Lying::value);
        const Rect place = totalText() ? totalText()->bounds(root()) : Rect{};
        for (const Lying& its : jackpots) {
            // The score rises before the popup, but the total on the screen only after it, when
            // the popup has shrunk into that text.
            setScore(score() + int(its.value));
            co_await announce(make<ChurchJackpotPopup>(
                jackpotOf(its.value), amount(its.value),
                ChurchJackpotPopup::Way{its.middle, {place.x + place.width / 2, place.y + place.height / 2}}));
            setTotal(amount(score()));
        }
        co_await seconds(1);
        // The jackpots are already in the score, so only the coins are handed on.
        co_await collect(coins);
    }

    Script light(int cell, double delay) {
        co_await seconds(delay);
        sound("bonus_select");
        // The references keep both symbols alive while the script waits for the tween.
        Ref<Sprite> symbol(_scores.symbol(cell)), mark(_marks.symbol(cell));
        if (DisplayObject* effect = mark ? mark->child("effect") : nullptr) {
            effect->setAlpha(0);
            effect->setScale(2);
            effect->setVisible(true);
            co_await tween(effect, {{"alpha", 0.8}, {"scaleX", 1}, {"scaleY", 1}}, {.seconds = 0.6});
            effect->setVisible(false);
        }
        // Without the filter the coin shows its own colours, which marks it as won.
        if (symbol) symbol->setFilter({});
    }
    // In the coordinates of root(), as the popup's starting point needs. A cell without a symbol
    // gives the point 0, 0.
    Point middleOf(int cell) const {
        const Sprite* symbol = _scores.symbol(cell);
        const Rect place = symbol ? symbol->bounds(root()) : Rect{};
        return {place.x + place.width / 2, place.y + place.height / 2};
    }

    void onComplete() override {
        sound("bonus_clear");
        CoinGame::onComplete();
    }

    // Both use the same cell numbers, so one number finds a value and its mark.
    GameReels _scores, _marks;
};

template Ref<Object> makeTheme<ChurchGame>(const Value&);

}
