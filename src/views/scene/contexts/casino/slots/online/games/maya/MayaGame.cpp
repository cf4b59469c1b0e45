/*
 * Plays a coin bonus in which the player's choice of a side changes only which symbol pays, while
 * the win comes from the list of values. choose() sets `_mine`, on which the plan, the symbols and
 * the counters depend, so it has to come before the spins. As reels come to rest, the two counters
 * grow; multiply() then lets them run down again to show the factor. onComplete() pays the sum of
 * the values and opens either the usual popup or one that adds up the multiplied coins.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "definition/SNSId.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "scene/Texture.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

/// Adds up the win, with a flash from each coin to the total.
class MayaBonusGameClearingPopup : public FeatureGameClearingPopUp {
public:
    struct Entry {
        // The amount with the factor already applied.
        double coin;
        Point position; ///< in the stage's space
    };
    explicit MayaBonusGameClearingPopup(std::vector<Entry> entries)
        : FeatureGameClearingPopUp("ui_bonus_clearing", SNSId::BONUS), _entries(std::move(entries)) {
        useMask = false;
    }
    void playEffect() override {
        Ref<Sprite> flash = Qel::uiManager()->createInstance<Sprite>("ui_slot", "lightningEffect");
        root()->add(flash);
        SymbolAddScoreEffect::Setup setup{
            .effectObject = flash, .scoreText = Ref(coinText()), .sound = "maya_bonus_lightning"};
        // Flashes end in the middle of the coin text, measured in the popup's own space.
        if (const TextField* text = coinText()) {
            const Rect place = text->bounds(root());
            setup.totalPoint = {place.x + place.width / 2, place.y + place.height / 2};
        }
        for (const Entry& entry : _entries) {
            setup.scoreDataList.push_back(
                make<SymbolPointAndScoreData>(root()->globalToLocal(entry.position), entry.coin));
        }
        // The popup holds the tally, and the tally holds this callback. A Ref to the popup in here
        // would close that circle, so a plain `this` is used.
        setup.onComplete = [this, flash] {
            flash->dispose();
            setCoin(totalWin());
            win_onComplete();
        };
        _tally = make<SymbolAddScoreEffect>(std::move(setup));
        _tally->play();
    }

protected:
    void onClose() override {
        // Lets go of the tally before the base class closes the popup.
        _tally = nullptr;
        FeatureGameClearingPopUp::onClose();
    }

private:
    std::vector<Entry> _entries;
    Ref<SymbolAddScoreEffect> _tally;
};

/// Heads or tails: the player chooses a side, and only coins with that side pay. In the end each coin of the
/// other side takes away one of the player's; the coins that remain are the factor for the win.
class MayaGame : public HoldSpinGame {
    using HoldSpinGame::HoldSpinGame;

    std::vector<int> strip() const override {
        std::vector<int> symbols;
        for (const Value& symbol : _payouts["reels"].items()) symbols.push_back(int(symbol.integer()));
        return symbols;
    }
    int boardPlace() const override { return 1; }
    // The sides are 1 and 2, so `3 - _mine` is the other one. A coin without a positive value
    // belongs to the other side.
    int symbolOf(const Coin& coin) const override { return coin.value > 0 ? _mine : 3 - _mine; }
    // Later reels stop 0.08 seconds apart: `turning` 0 gives 2.08 seconds, 4 gives 2.4.
    Halt halt(int turning, int) const override { return {.after = 2 + 0.08 * (turning + 1)}; }

    void dress(const Cell& cell) override {
        // Symbols of the other side get 0, which hides their text. The player's side shows the
        // planned value or, with no coin behind it, a made-up one.
        const double value = cell.id != _mine ? 0 : cell.coin ? cell.coin->value : decoy();
        writeAmount(cell.symbol, amount(value));
    }
    static void writeAmount(Sprite& symbol, double coins) {
        auto* text = dynamic_cast<TextField*>(symbol.child(size_t(1)));
        if (!text) return;
        text->setVisible(coins > 0);
        text->setText(NumberUtil::toShortString(coins, {.divisor = 9, .fixed = 2, .useRound = false}));
    }
    void reel_onRested(int cell, int symbol) override {
        HoldSpinGame::reel_onRested(cell, symbol);
        // Symbol 0 is an empty cell and counts for neither side.
        if (symbol) count(symbol == _mine ? _myCount : _otherCount, 1);
    }
    // `side` must be one of the two counters. Both texts are written each time, so a change by 0
    // merely refreshes them.
    void count(int& side, int by) {
        side += by;
        write("myText", std::to_string(_myCount));
        write("otherText", std::to_string(_otherCount));
    }

    void open(const Value& args) override {
        HoldSpinGame::open(args);
        Qel::contextManager().open(ContextName::BACKGROUND);
    }
    void test(std::function<void()>) override { picks().playAlone(shown); }

    Script play() override {
        _myCount = _otherCount = 0;
        count(_myCount, 0);
        for (const char* name : {"mySymbol", "otherSymbol"}) part(name).setAlpha(0);
        show({"optionGroup"});
        part("optionGroup").setAlpha(1);
        co_await choose();

        std::vector<double> prizes = values();
        // The last value is no coin but what the factor adds to the win. It is taken off the list
        // so that it doesn't land on the board.
        const double more = prizes.empty() ? 0 : prizes.back();
        if (!prizes.empty()) prizes.pop_back();
        const double sum = ArrayUtil::sum(prizes);
        // With coins of 100 in total and a last value of 200, the factor is 200 / 100 + 1 = 3, and
        // 3 times 100 is again the sum of the whole list. Without coins or extra value it stays 1,
        // which skips multiply().
        _multiplier = more > 0 && sum > 0 ? int(more / sum) + 1 : 1;
        _plan = planCoinSides(prizes, {.cells = reelCount(), .mine = _mine, .strip = strip()}, Qel::random());
        for (size_t i = 0; i < _plan.spins.size(); ++i) {
            // No pause before the first spin.
            co_await seconds(i ? 2 : 0);
            co_await respin(_plan.spins[i]);
        }
        co_await seconds(2.5);
        if (_multiplier > 1) co_await multiply();
    }

    Script choose() {
        Ref<DisplayObject> picked =
            co_await picks().among(static_cast<Sprite&>(part("optionGroup")), "coinButton");
        sound("bonus_pick");
        // The side is read from the end of the button's name; a name that doesn't end with "2"
        // means side 1.
        _mine = picked->name().ends_with("2") ? 2 : 1;
        for (auto [name, side] : {std::pair("mySymbol", _mine), std::pair("otherSymbol", 3 - _mine)}) {
            if (auto* image = dynamic_cast<Image*>(find(name))) image->setTexture(texture(side));
            fade(name, 1, 1);
        }
        fade("optionGroup", 0, 1);
        // The group may be hidden only after its fade of one second.
        co_await seconds(1);
        show({"optionGroup"}, false);
    }
    static Ref<Texture> texture(int side) {
        return Assets::getTexture(side == 1 ? "bonus::coin3" : "bonus::coin4");
    }

    // --- the factor: the player's coins less those of the other side

    Script multiply() {
        Ref<DisplayObject> panel = Qel::uiManager()->createInstance("ui_bonus_multiplier");
        Ref<Sprite> its(dynamic_cast<Sprite*>(panel.get()));
        root()->add(panel);
        for (auto [name, side] : {std::pair("mySymbol", _mine), std::pair("otherSymbol", 3 - _mine)}) {
            if (auto* image = its->child<Image>(name)) image->setTexture(texture(side));
        }
        // Shared by both flights: with 5 coins against 2 the text climbs to 5 and then falls to 3.
        int left = 0;
        Ref<TextField> text(its->child<TextField>("multiplierText"));
        text->setText("0");
        co_await fly("mySymbol", _myCount, 1, text, &left);
        co_await fly("otherSymbol", _otherCount, -1, text, &left);
        co_await seconds(1.3);
        panel->dispose();

        auto window = make<PopUpCommand>("ui_bonus_score");
        // The window stores this callback, so a Ref to itself would keep it alive for good; hence
        // the plain pointer. The timer inside takes a Ref, because the window must last until it
        // fires.
        window->setOnOpen([this, window = window.get()] {
            startActions(window->root());
            auto* group = window->find<Sprite>("multiplier");
            if (auto* number = group ? group->child<TextField>("text") : nullptr)
                number->setText(std::to_string(_multiplier));
            shown.after(2.5, [window = Ref(window)] { window->complete(); });
        });
        co_await announce(window);
        sound("bonus_score_add");
        // Only the board's texts change here: a coin of 50 with factor 3 counts up to 150. The win
        // itself is worked out in onComplete().
        for (const Coin& coin : _plan.board()) {
            if (coin.value <= 0) continue;
            Ref<Sprite> symbol(shownSymbol(coin.cell));
            const double coins = amount(coin.value);
            shown.tween(coins, coins * _multiplier, [symbol](double value) { writeAmount(*symbol, value); },
                        {.seconds = 1});
        }
        co_await seconds(2.5);
    }

    /// Coins fly to the factor's text and change it. The caller must wait for the end, because `left` has to
    /// live until then.
    Script fly(const char* from, int coins, int by, Ref<TextField> text, int* left) {
        const Rect start = part(from).bounds(root()), end = text->bounds(root());
        // Refers to a member and not to a local, so the delayed lambdas may capture it by
        // reference.
        int& count = by > 0 ? _myCount : _otherCount;
        for (int i = 0; i < coins; ++i) {
            // Coins leave 0.1 seconds apart.
            shown.after(0.01 + 0.1 * i, [=, this, &count] {
                auto coin = make<Image>(texture(by > 0 ? _mine : 3 - _mine));
                coin->setWidth(start.width);
                coin->setHeight(start.height);
                coin->setPosition(start.x, start.y);
                root()->add(coin);
                sound(by > 0 ? "bonus_coin_add" : "bonus_coin_reduce");
                // The local `count` hides the method, hence `this->`. Each coin that leaves lowers
                // the counter on its side.
                this->count(count, -1);
                // The flight ends with the coin centred on the text: for a text at x 100 with
                // width 60 and a coin of width 20, at 120. Easing x and y differently makes the
                // path a curve.
                shown.tween(coin.get(), {{"x", end.x + (end.width - start.width) / 2}},
                            {.seconds = 0.7, .ease = ease::out});
                shown.tween(coin.get(), {{"y", end.y + (end.height - start.height) / 2}},
                            {.seconds = 0.7, .ease = ease::in, .onComplete = [=] {
                                 *left += by;
                                 text->setText(std::to_string(*left));
                                 coin->dispose();
                             }});
            });
        }
        // Must outlast the last landing, which writes through `left`. With 5 coins the last one
        // lands after 1.11 seconds and the wait is 2.21.
        co_await seconds(0.01 + 0.1 * coins + 0.7 + 1);
    }

    void onComplete() override {
        if (!result()) return;
        // The sum includes the last value, so the factor is already in it and must not be applied
        // again. Truncating matches the whole number given to setScore().
        const double sum = ArrayUtil::sum(values()), win = amount(std::trunc(sum));
        setScore(int(sum));
        result()->setWin(win);
        if (_multiplier == 1) return createDefaultBonusPopup();
        std::vector<MayaBonusGameClearingPopup::Entry> entries;
        for (const Coin& coin : _plan.board()) {
            // Positions are passed in the stage's space, because the popup converts them into its
            // own.
            if (coin.value > 0)
                entries.push_back(
                    {amount(coin.value) * _multiplier, root()->localToGlobal(middleOf(coin.cell))});
        }
        auto window = make<MayaBonusGameClearingPopup>(std::move(entries));
        window->addWinCoin(win);
        // The Ref keeps the game alive until the popup has reported back.
        window->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
        Qel::popupManager().push(window);
    }

    // `_mine` is 1 or 2; a `_multiplier` of 1 means that there is no factor to show.
    int _mine = 1, _multiplier = 1, _myCount = 0, _otherCount = 0;
};

template Ref<Object> makeTheme<MayaGame>(const Value&);

}
