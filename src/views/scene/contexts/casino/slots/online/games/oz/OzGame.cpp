/*
 * Plays a round of held coins and then reveals the value they share. play() splits values() into
 * the number of symbols and the coins, opens the matching cells and runs the planned spins;
 * turnBigReel() then brings the last coin with its value, and showValues() lays the numbers over
 * the board. onComplete() counts what is left in values(), so it depends on play() having removed
 * the first entry. The overlay with the numbers stays until the end window is done.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

class OzBonusStartPopup : public FeatureGameStartingPopUp {
public:
    explicit OzBonusStartPopup(int spinCount) : FeatureGameStartingPopUp("ui_bonus_start", spinCount, 0) {}
};

class OzBonusEndPopup : public PrizePopUp {
public:
    // The product is formed as a double, so large bets do not overflow an int. Six coins worth 50
    // at a bet of 100 give 30000.
    OzBonusEndPopup(int coinCount, int score, int64_t bet)
        : PrizePopUp({.table = "ui_bonus_end", .win = double(coinCount) * score * double(bet)}),
          _coinCount(coinCount), _score(score) {}

protected:
    void onOpen() override {
        PrizePopUp::onOpen();
        write("countText", std::to_string(_coinCount));
        write("scoreText", std::to_string(_score));
    }

private:
    int _coinCount, _score;
};

/// Coins drop on a part of the board, which is larger if more bonus symbols have won the game. In the end a big
/// reel shows the value of each coin.
class OzGame : public HoldSpinGame {
    using HoldSpinGame::HoldSpinGame;
    static constexpr int BONUS_SPIN_COUNT = 3;

    /// About half of the symbols are empty.
    std::vector<int> strip() const override {
        std::vector<int> symbols;
        for (int i = 0; i < 20; ++i) symbols.push_back(Qel::random().next() > 0.5 ? 0 : 1);
        return symbols;
    }
    int boardPlace() const override {
        // The place is the mask's own index among the root's children, or -1 if there is no mask.
        const DisplayObject* mask = find("scoreMask");
        return mask ? root()->indexOf(mask) : -1;
    }
    // Each further turning reel stops 0.08 later: 2.08 for the first, 2.16 for the second.
    Halt halt(int turning, int) const override { return {.after = 2 + 0.08 * (turning + 1)}; }
    /// The coins' value is hidden until the end.
    void dress(const Cell& cell) override { keepSecret(cell.symbol, true); }
    static void keepSecret(const Sprite& symbol, bool isSecret) {
        if (DisplayObject* mark = symbol.child("secret")) mark->setVisible(isSecret);
    }
    void reel_onRested(int cell, int symbol) override {
        // Symbol 0 is an empty place, so the base class hears only of reels that rest on a coin.
        if (symbol) HoldSpinGame::reel_onRested(cell, symbol);
    }

    void onCreated() override {
        HoldSpinGame::onCreated();
        auto* holder = board().child<Sprite>("big");
        _bigReel = Ref(holder ? holder->child<Reel>("symbolBig") : nullptr);
        // The big reel is optional; without it turnBigReel() only fades the mask and returns.
        if (!_bigReel) return;
        // Every place of the reel holds the same coin, as the numbers on them are written by
        // bigReel_onChange().
        _bigReel->setReelSymbols(std::vector<int>(8, 1));
        _bigReel->on("change", this, &OzGame::bigReel_onChange);
    }
    void onClosed() override {
        _value = 0;
        HoldSpinGame::onClosed();
    }

    std::string bonusSymbol(int cell) const { return fmt::format("bonusSymbol{}", cell + 1); }

    Script play() override {
        // the list begins with the number of bonus symbols; then comes an equal number for each coin
        const int symbols = values().empty() ? 3 : int(values()[0]);
        // What remains is one entry for each coin. The list 3, 50, 50, 50, 50 gives three symbols,
        // four coins and a value of 50.
        if (!values().empty()) values().erase(values().begin());
        // With no coins the value is 0, and the plan below is made from an empty list instead of a
        // size of -1.
        const int coins = int(values().size());
        _value = coins ? values()[0] : 0;

        const Value range = _payouts[fmt::format("range{}", symbols)];
        std::vector<int> outside;
        for (int cell = 0; cell < reelCount(); ++cell) {
            // The range counts cells from 1 and includes both ends, so 6 to 10 opens the cells
            // with index 5 to 9.
            const bool isActive = cell + 1 >= int(range[0].integer()) && cell + 1 <= int(range[1].integer());
            reel(cell).setVisible(isActive);
            show({bonusSymbol(cell).c_str()}, false);
            if (isActive) continue;
            // A closed cell is passed to the plan as already chosen and is also held, so the plan
            // and the reels agree on which cells are out of play.
            outside.push_back(cell);
            hold(cell);
        }
        for (int line = 1; line <= 9; ++line)
            part(fmt::format("line{:02}_empty", line))
                .setVisible(std::abs(line - 5) <= std::clamp(symbols - 1, 2, 4));
        // turnBigReel() and showValues() fade these parts out, so another round has to bring them
        // back.
        part("scoreMask").setAlpha(0.8f);
        part("spinImage").setAlpha(1);
        part("countText").setAlpha(1);
        show({"coinImage"}, false);
        write("countText", std::to_string(BONUS_SPIN_COUNT));
        // one of the coins is on the big reel, not on the board
        _plan = planHoldSpin(std::vector<double>(size_t(std::max(coins - 1, 0)), 1), HoldSpinRules::OZ,
                             Qel::random(), {.chosen = outside});

        const Value counts = _payouts[fmt::format("count{}", symbols)];
        co_await announce(make<OzBonusStartPopup>(int(counts[int(counts.size()) - 1].integer())));
        co_await seconds(1);
        for (const HoldSpinPlan::Spin& spin : _plan.spins) {
            write("countText", std::to_string(spin.left));
            sound("bonus_spin");
            co_await respin(spin);
            co_await seconds(1);
        }
        co_await turnBigReel();
        co_await showValues(coins);
    }

    Script turnBigReel() {
        fade("scoreMask", 0, 1);
        co_await seconds(1);
        if (!_bigReel) co_return;
        _bigReel->play();
        sound("bonus_spin");
        co_await seconds(1);
        _bigReel->stop(std::array{1}, {.delay = 1 + int(Qel::random().index(4)), .slowFactor = 8});
        co_await event(*_bigReel, "complete");
        Qel::soundManager().play(SoundName::STOP);
        Ref<DisplayObject> frame = put("bonus_reel_frame_mc2");
        if (auto* clip = dynamic_cast<Clip*>(frame.get())) {
            // The frame plays once, and the wait lasts as long as the clip, so it is not removed
            // halfway.
            clip->setLoop(false);
            co_await seconds(clip->seconds());
        }
        frame->dispose();
    }

    void bigReel_onChange(Event& event) {
        const Value& step = event.data();
        auto* symbol = dynamic_cast<Sprite*>(step["symbol"].handle<DisplayObject>());
        // The number is expected as the symbol's second child; a symbol built otherwise is left as
        // it is.
        auto* text = symbol ? dynamic_cast<TextField*>(symbol->child(size_t(1))) : nullptr;
        if (!text) return;
        // Only the symbol that meets this test gets the coins' real value. The others show a value
        // drawn by weight, so the numbers that pass by say nothing about the result.
        const bool isLanding = step.get<int>("stopOffset") == -1 && step.get<int>("stopIndex") == 0;
        const Value weights = _payouts["multiplyProb"];
        const double value =
            isLanding
                ? _value
                : _payouts["multiply"][int(NumberUtil::getRandIndexByWeight(weights, Qel::random()))].number();
        // A value of 0, as in a round without coins, is not shown.
        text->setVisible(value > 0);
        text->setText(fmt::format("{:.0f}", value));
        // Both limits belong to the lower colour: 150 is still blue, 151 to 300 green, and 301
        // red.
        text->setColor(value <= 150 ? 0x19AFED : value <= 300 ? 0x99ED19 : 0xFB2828);
    }

    Script showValues(int coins) {
        // The plan leaves out the coin on the big reel, so this list is one shorter than the
        // number of coins.
        const auto landed = _plan.board();
        for (const Coin& coin : landed) {
            auto* clip = dynamic_cast<Clip*>(find(bonusSymbol(coin.cell)));
            if (!clip) continue;
            clip->setVisible(true);
            clip->setLoop(false);
            clip->setCurrentFrame(0);
            clip->play();
            Qel::scheduler().add(clip);
        }
        sound("bonus_coin");
        co_await seconds(2);

        Ref<Sprite> overlay = Qel::uiManager()->createInstance<Sprite>("ui_bonus_coins_score");
        root()->add(overlay);
        for (int cell = 0; cell < reelCount(); ++cell) {
            auto* text = overlay->child<TextField>(fmt::format("scoreText{}", cell + 1));
            if (!text) continue;
            // The texts count from 1 and the cells from 0; a text is visible only where a coin has
            // landed.
            text->setVisible(std::ranges::count(landed, cell, &Coin::cell) > 0);
            text->setText(fmt::format("{:.0f}", _value));
            if (const Sprite* symbol = shownSymbol(cell)) keepSecret(*symbol, false);
        }
        // The full number is written here, big reel included: with five coins, four lie on the
        // board and the text says 5.
        if (auto* text = overlay->child<TextField>("countText")) text->setText(std::to_string(coins));
        overlay->setAlpha(0);
        shown.tween(overlay.get(), {{"alpha", 1}}, {.seconds = 0.5});
        fade("spinImage", 0);
        fade("countText", 0);
        show({"coinImage"});
        part("coinImage").setAlpha(0);
        fade("coinImage", 1);
        co_await seconds(3);
        // Kept so that the numbers stay on screen behind the end window, whose callback disposes
        // of them.
        _overlay = overlay;
    }

    void onComplete() override {
        if (!result()) return;
        const int coins = int(values().size()), value = coins ? int(values()[0]) : 0;
        // The first entry stands for all, since the coins are worth the same: five coins of 50
        // make a score of 250.
        setScore(coins * value);
        const double win = amount(score());
        result()->setWin(win);
        auto window = make<OzBonusEndPopup>(coins, value, result()->bet());
        // The callback keeps the game alive while the window is open, and the bonus is reported as
        // complete only when the window is done.
        window->setOnComplete([self = Ref(this), win] {
            if (auto overlay = std::exchange(self->_overlay, {})) overlay->dispose();
            self->dispatchBonusCompleteEvent(win);
        });
        Qel::popupManager().push(window);
    }

    double _value = 0; ///< value of each coin, in bets
    Ref<Reel> _bigReel;
    Ref<Sprite> _overlay;
};

template Ref<Object> makeTheme<OzGame>(const Value&);

}
