/*
 * Runs a hold and spin round in which the values are known beforehand and only their places depend
 * on the player. play lets the player choose cells, splits the values into coins and jackpots, and
 * has planHoldSpin spread them over the spins, with the jackpots on the chosen cells. While the
 * reels spin, dress paints each passing or landed symbol and reel_onRested counts the jackpots
 * that have landed. At the end play awards the jackpots and then collects the coins. _chosen,
 * _jackpotsLeft and _expecting link these steps and must be reset before the choice.
 */
#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

namespace dunmire {

/// The player first chooses some cells. Jackpots can land only on these cells, and coins only on the others.
class SamuraiOfGhostGame : public HoldSpinGame {
public:
    SamuraiOfGhostGame(std::string name, Value payouts, int index)
        : HoldSpinGame(std::move(name), std::move(payouts), index) {
        if (!backgroundContext())
            addContext(ContextName::BACKGROUND, make<ScenesContext>("ui_slot", "background"));
    }
    void test(std::function<void()>) override { picks().playAlone(shown); }

private:
    static constexpr int SCORE_ID = 1000, COIN = 8, MAX_SPIN_COUNT = 3;
    static constexpr const char *MINOR = "minor", *MAJOR = "major", *GRAND = "grand";

    static const char* getJackpotName(int index) { return std::array{MINOR, MAJOR, GRAND}[size_t(index)]; }
    double jackpot(int index) const { return _payouts["jp"][index].number(); }
    // Compares exactly: only a value equal to an entry of the jp list is a jackpot, and -1 means
    // an ordinary coin.
    int jackpotOf(double value) const {
        for (int i = 0; i < 3; ++i) {
            if (jackpot(i) == value) return i;
        }
        return -1;
    }

    std::vector<int> strip() const override {
        return {1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8};
    }
    int blank() const override { return 1 + int(Qel::random().index(7)); }
    // A coin of 250 gets id 1250, while a jackpot gets the plain COIN id, by which reel_onRested
    // recognizes it.
    int symbolOf(const Coin& coin) const override {
        return jackpotOf(coin.value) < 0 ? SCORE_ID + int(coin.value) : COIN;
    }
    TextField* totalText() const override { return dynamic_cast<TextField*>(find("totalWinInfo/scoreText")); }

    void dress(const Cell& cell) override {
        const bool isCoin = cell.id >= COIN;
        // always show the number of a landed coin; passing numbers would distract from a jackpot to come
        const bool hidesNumber = isChosen(cell.index) && _jackpotsLeft > 0 && cell.id < SCORE_ID;
        if (!isCoin) return paint(cell.symbol, {.frame = cell.id, .tint = 0x888888});
        // A landed coin shows its own value, a passing one a random score.
        const double value = cell.id >= SCORE_ID && cell.coin
                                 ? cell.coin->value
                                 : NumberUtil::getRandElement(_payouts["score"], Qel::random());
        paint(cell.symbol, {.frame = COIN, .value = hidesNumber ? 0 : value});
    }

    void rehearse(std::vector<double>& values) override {
        values.clear();
        for (int i = 0; i < 5; ++i) values.push_back(decoy());
        // One of five equal cases: 0 adds no jackpot to the five decoys, 1 to 3 add a single one,
        // and 4 adds all three.
        const int drawn = int(Qel::random().next() * 5);
        if (drawn == 4)
            for (int i = 0; i < 3; ++i) values.push_back(jackpot(i));
        else if (drawn > 0)
            values.push_back(jackpot(drawn - 1));
    }

    Script play() override {
        const int symbols = result() && !result()->bingos().empty() ? result()->bingos()[0]->count() : 3;
        const Value grid = _payouts["grid"];
        // Three symbols take the first entry of the grid, four the second. The clamp holds counts
        // outside the list at its ends.
        const int choices = int(grid[std::clamp(symbols - 3, 0, int(grid.size()) - 1)].integer());
        for (int i = 0; i < 3; ++i)
            write(std::string(getJackpotName(i)) + "Text", NumberUtil::toCurrency(amount(jackpot(i))));
        show({"gridsInfo"});
        show({"spinInfo", "totalWinInfo"}, false);
        write("gridsInfo/text", std::to_string(choices));
        _chosen.clear();
        _jackpotsLeft = _landed = 0;
        // One empty place for each cell, so that a cell's number is also its index here.
        _expecting.assign(size_t(reelCount()), {});
        co_await announceStart(symbols);
        // With more choices than cells, choose would wait for a pick after the last button is
        // gone.
        co_await choose(std::min(choices, reelCount()));

        std::vector<double> coins, jackpots;
        for (double value : values()) (jackpotOf(value) < 0 ? coins : jackpots).push_back(value);
        // Has to be set before the first respin, because dress hides numbers by it and
        // reel_onRested counts it down.
        _jackpotsLeft = int(jackpots.size());
        _plan = planHoldSpin(coins, HoldSpinRules::SAMURAI_OF_GHOST, Qel::random(),
                             {.chosen = _chosen, .forChosen = jackpots});
        show({"gridsInfo"}, false);
        show({"spinInfo"});
        for (size_t i = 0; i < _plan.spins.size(); ++i) {
            if (i > 0) co_await seconds(0.5);
            co_await respin(_plan.spins[i], "spinInfo/text");
        }

        show({"spinInfo"}, false);
        show({"totalWinInfo"});
        setTotal(0);
        // a jackpot also wins all smaller ones
        for (int i = jackpots.empty() ? -1 : jackpotOf(jackpots.back()); i >= 0; --i) {
            // With the grand jackpot the loop runs from 2 to 0 and awards grand, major and minor.
            // In a test result, those that were not drawn are added to the values too.
            if (!std::ranges::count(jackpots, jackpot(i)) && result() && result()->isTest())
                values().push_back(jackpot(i));
            co_await award(
                {.window = std::string("ui_jackpot_") + getJackpotName(i),
                 .sound = i == 2 ? "samurai_of_ghost_bonus_jp_grand" : "samurai_of_ghost_bonus_jp_minor_major",
                 .value = jackpot(i)});
        }
        for (auto& clip : _expecting) drop(clip);
        std::vector<Coin> won = _plan.board();
        // The jackpots have just been awarded, so only coins may go on to collect, or they would
        // count twice.
        std::erase_if(won, [this](const Coin& coin) { return jackpotOf(coin.value) >= 0; });
        co_await collect(won);
    }

    bool isChosen(int cell) const { return std::ranges::count(_chosen, cell) > 0; }
    // Empties the reference before disposing of the clip, so dropping the same place again does
    // nothing.
    static void drop(Ref<DisplayObject>& clip) {
        if (clip) std::exchange(clip, {})->dispose();
    }

    // Covers the cells with coins and buttons and waits until the given number of cells is picked.
    Script choose(int count) {
        std::vector<Ref<DisplayObject>> buttons;
        for (int cell = 0; cell < reelCount(); ++cell) {
            std::vector<int> symbols = reel(cell).getSymbolFromReels();
            symbols[1] = COIN;
            reel(cell).setSymbolToReels(symbols);
            paint(*shownSymbol(cell), {.frame = COIN});
            Ref<DisplayObject> button = place("symbolButton", cell);
            button->setTouchable(true);
            buttons.push_back(button);
        }
        // Picked buttons leave this copy, so no cell can be chosen twice. The full list keeps its
        // order, because a button's index in it is its cell.
        auto free = buttons;
        while (int(_chosen.size()) < count) {
            Ref<DisplayObject> picked = co_await picks().among(free);
            sound("bonus_choose");
            std::erase(free, picked);
            const int cell = int(std::ranges::find(buttons, picked) - buttons.begin());
            _chosen.push_back(cell);
            _expecting[size_t(cell)] = place("expecting", cell);
        }
        for (auto& button : buttons) drop(button);
    }
    Ref<DisplayObject> place(const char* row, int cell) {
        Ref<DisplayObject> object = put(row);
        board().add(object);
        object->setPosition(reel(cell).x(), reel(cell).y());
        return object;
    }

    void reel_onRested(int cell, int symbol) override {
        HoldSpinGame::reel_onRested(cell, symbol);
        // Ordinary coins rest with ids from SCORE_ID on, so COIN here means a jackpot.
        if (symbol != COIN || _jackpotsLeft == 0) return;
        --_jackpotsLeft;
        drop(_expecting[size_t(cell)]);
        // There are only three names, and getJackpotName must not be asked for a fourth.
        if (_landed == 3) return;
        sound(_landed == 2 ? "bonus_choose_grand" : "bonus_choose_minor_major");
        // The label follows the number of landed jackpots, not the value: the first gets
        // minorExpecting, the second majorExpecting, the third grandExpecting.
        Ref<DisplayObject> label = place((std::string(getJackpotName(_landed++)) + "Expecting").c_str(), cell);
        const float half = reel(cell).width() / 2;
        label->setPosition(reel(cell).x() + half, reel(cell).y() + half);
        label->setPivot(75, 70);
        _expecting[size_t(cell)] = label;
    }

    std::vector<int> _chosen;
    int _jackpotsLeft = 0, _landed = 0;
    std::vector<Ref<DisplayObject>> _expecting; ///< clips over the chosen cells
};

template Ref<Object> makeTheme<SamuraiOfGhostGame>(const Value&);

}
