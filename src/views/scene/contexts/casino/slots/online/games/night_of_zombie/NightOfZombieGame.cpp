/*
 * Plays a hold and spin round in which hearts raise a factor and coins are then counted into a
 * total. play() splits the payout into coins and a number of hearts, has a plan made from them and
 * shows it spin by spin. Hearts go through raise(), which increases _multiplier. At the end
 * count() sends the coins of the plan's board to the total through fly() and multiplies the sum
 * once, so it must run after the last heart has landed.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

namespace dunmire {

/// Some cells show hearts instead of coins. Each heart raises a factor, by which all coins are multiplied in
/// the end.
class NightOfZombieGame : public HoldSpinGame {
    using HoldSpinGame::HoldSpinGame;
    static constexpr int MAX_SPIN_COUNT = 3, SCORE_SYMBOL_ID = 8, MULTIPLIER_SYMBOL_ID = 9;

    // Repeats make a symbol more frequent on the strip: of 23 places, 8 takes six, 9 takes three
    // and each plain symbol two.
    std::vector<int> strip() const override {
        return {1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 8, 8, 8, 8, 9, 9, 9};
    }
    int blank() const override { return 1 + int(Qel::random().index(6)); }
    int extra() const override { return MULTIPLIER_SYMBOL_ID; }
    // The negative id keeps coins apart from the plain symbols: a coin of 25 becomes -25, which
    // dress() neither greys out nor takes for a frame number.
    int symbolOf(const Coin& coin) const override { return -int(coin.value); }
    Halt halt(int, int cell) const override { return {.after = 1 + 0.3 * cell}; }

    // A real coin shows its own value. A coin symbol without a coin behind it gets a random one
    // from the scores, just for show, and other symbols get 0. Only ids 1 to 7 are greyed, so
    // coins and hearts stand out.
    void dress(const Cell& cell) override {
        const Value scores = _payouts["scores"];
        const bool isCoin = cell.coin || cell.id == SCORE_SYMBOL_ID;
        const double value = cell.coin ? cell.coin->value
                             : isCoin  ? NumberUtil::getRandElement(scores, Qel::random())
                                       : 0;
        paint(cell.symbol, {.frame = isCoin ? SCORE_SYMBOL_ID : cell.id,
                            .tint = cell.id > 0 && cell.id < SCORE_SYMBOL_ID ? 0x888888u : 0xFFFFFFu,
                            .value = value});
    }

    TextField* totalText() const override { return dynamic_cast<TextField*>(find("totalWin/winText")); }

    void setMultiplier(int value) {
        _multiplier = value;
        part("multiplierSymbol").setScale(0.73f + 0.07f * float(value));
        write("multiplierText", fmt::format("x{}", value));
    }

    Script play() override {
        show({"totalWin"}, false);
        show({"spin"});
        part("spin").setAlpha(1);
        part("multiplierText").setAlpha(1);
        part("multiplierText").setScale(1);
        write("spin/leftSpinsText", std::to_string(MAX_SPIN_COUNT));
        setMultiplier(1);
        co_await announceStart(MAX_SPIN_COUNT);

        // the list's last number is what the factor adds to the coins
        std::vector<double> coins = values();
        // With 10, 20, 30 and a last number of 120, the coins sum to 60 and 120 / 60 asks for 2
        // hearts. The factor then goes from 1 to 3, and 60 * 3 equals 60 + 120. A sum of 0 would
        // divide by zero, so it asks for none.
        const double more = coins.empty() ? 0 : coins.back();
        if (!coins.empty()) coins.pop_back();
        const double sum = ArrayUtil::sum(coins);
        _plan = planHoldSpin(coins, HoldSpinRules::NIGHT_OF_ZOMBIE, Qel::random(),
                             {.extras = sum > 0 ? int(more / sum) : 0});
        // The loop walks over a copy because it is suspended between spins, and its references
        // must stay valid whatever happens to _plan.
        for (const HoldSpinPlan::Spin& spin : std::vector(_plan.spins)) {
            co_await respin(spin, "spin/leftSpinsText");
            if (!spin.coins.empty() || !spin.extras.empty())
                write("spin/leftSpinsText", std::to_string(MAX_SPIN_COUNT));
            if (spin.extras.empty()) {
                co_await seconds(0.3);
                continue;
            }
            // The hearts fly at the same time. The pulse ends after 0.4 + 0.3 + 0.3 seconds, which
            // is the wait of 1 second below.
            for (int cell : spin.extras) shown.run(raise(cell));
            pulse("multiplierText", 0.4);
            co_await seconds(1);
        }
        co_await count();
    }

    // Both tweens are queued at once, and the second is delayed until the first has ended. With a
    // delay of 0.4 the part grows until 0.7 and is back at scale 1 at 1.0.
    void pulse(const char* way, double delay, double largest = 1.3, double seconds = 0.3) {
        shown.tween(&part(way), {{"scale", largest}}, {.seconds = seconds, .ease = ease::in, .delay = delay});
        shown.tween(&part(way), {{"scale", 1}},
                    {.seconds = seconds, .ease = ease::out, .delay = delay + seconds});
    }

    /// Takes the symbol off a cell, as a copy that can fly away.
    Ref<DisplayObject> take(int cell, int frame, double value) {
        // The cell's corner is converted to the root's space, and the pivot is added because a
        // position refers to the pivot, not the corner. The symbol in the cell is hidden, not
        // removed.
        Ref<DisplayObject> symbol = put("bonus_symbol");
        const Point place = root()->globalToLocal(reel(cell).localToGlobal({0, 0}));
        symbol->setPosition(place.x + symbol->pivotX(), place.y + symbol->pivotY());
        auto& its = static_cast<Sprite&>(*symbol);
        paint(its, {.frame = frame, .value = value});
        if (auto* clip = its.child<Clip>("symbol")) clip->pause();
        if (Sprite* left = shownSymbol(cell)) left->setVisible(false);
        return symbol;
    }

    Script raise(int cell) {
        Ref<DisplayObject> heart = take(cell, MULTIPLIER_SYMBOL_ID, 0);
        shown.tween(heart.get(), {{"x", 480}}, {.seconds = 0.5, .ease = ease::in});
        co_await tween(heart, {{"y", 110}}, {.seconds = 0.5});
        // The factor is read after the flight, so hearts in the air together each add 1 to the
        // latest value.
        setMultiplier(_multiplier + 1);
        heart->dispose();
    }

    Script count() {
        show({"totalWin"});
        part("totalWin").setAlpha(0);
        fade("totalWin", 1, 0.3);
        fade("spin", 0, 0.3);
        setTotal(0);
        const auto coins = _plan.board();
        for (size_t i = 0; i < coins.size(); ++i) shown.run(fly(coins[i], 0.4 * double(i)));
        // Coin i starts after 0.4 * i seconds and is added 0.4 later. With 5 coins the last one
        // counts at 2.0 and is disposed at 2.3, before this wait ends at 3.0. A shorter wait could
        // multiply an unfinished total.
        co_await seconds(0.4 * double(coins.size()) + 1);

        shown.tween(&part("multiplierText"), {{"scale", 1.3}}, {.seconds = 0.4, .ease = ease::in});
        fade("multiplierText", 0, 0.3, 0.3);
        pulse("totalWin/winText", 0.5, 1.5, 0.5);
        co_await seconds(1.5);
        setTotal(total() * _multiplier);
        co_await seconds(0.5);
    }

    Script fly(Coin coin, double wait) {
        // The copy is taken before the wait, so it stands in for the cell's symbol until its turn
        // comes.
        Ref<DisplayObject> symbol = take(coin.cell, SCORE_SYMBOL_ID, coin.value);
        co_await seconds(wait);
        const Rect place = part("totalWin/winText").bounds(root());
        shown.tween(symbol.get(), {{"x", place.x + place.width / 2}, {"y", place.y + place.height / 2}},
                    {.seconds = 0.4});
        shown.tween(symbol.get(), {{"alpha", 0}, {"scale", 0}}, {.seconds = 0.6, .ease = ease::in});
        co_await seconds(0.3);
        sound("select");
        co_await seconds(0.1);
        pulse("totalWin/winText", 0, 1.3, 0.2);
        setTotal(total() + amount(coin.value));
        co_await seconds(0.3);
        symbol->dispose();
    }

    void onComplete() override {
        sound("clear_popup");
        HoldSpinGame::onComplete();
    }

    int _multiplier = 1;
};

template Ref<Object> makeTheme<NightOfZombieGame>(const Value&);

}
