/*
 * Plays a bonus in which coins collect on a board over several spins, and adds jackpots on top.
 * The list of values determines everything: a sixteenth value is the grand jackpot and not a coin,
 * so it is split off before the spins are planned and announced after them. At the end a beam
 * collects the coins one after another, and a coin worth a mini or major jackpot pauses its beam
 * until a popup has closed. The popup counts up its prize and completes by itself.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

/// A popup that counts up a jackpot, and closes by itself.
class WaxMuseumBonusJackpotPopup : public PopUpCommand {
public:
    // Also the index into the names and colours of the popup and into the jackpot scores of the
    // payouts, so the orders must agree.
    enum Type { mini, major, grand };
    WaxMuseumBonusJackpotPopup(int type, double prize)
        : PopUpCommand("ui_bonus_jackpot"), _type(type), _prize(prize) {
        useMask = true;
    }
    void test(std::function<void()>) override {}

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        startActions(root());
        static constexpr const char* NAMES[] = {"mini", "major", "grand"};
        static constexpr uint32_t COLORS[] = {0x4CF0EB, 0xA8F03B, 0xFD2400};
        part(NAMES[_type]).setVisible(true);
        part(std::string(NAMES[_type]) + "_bg").setVisible(true);
        auto* text = find<TextField>("coinText");
        if (text) text->setColor(COLORS[_type]);
        Qel::soundManager().play(SoundName::MONEY_ADD);
        // Counts for 3 seconds and completes 2 seconds later, so an undisturbed popup lasts about
        // 5 seconds. Both happen even if the text field is missing.
        shown.tween(0, _prize,
                    [text](double coins) {
                        if (text) text->setText(NumberUtil::toCurrency(std::round(coins)));
                    },
                    {.seconds = 3, .onComplete = [this] {
                         Qel::soundManager().stop(SoundName::MONEY_ADD);
                         shown.after(2, [this] { complete(); });
                     }});
    }
    void onClose() override {
        // The popup can be closed while it still counts, and then the sound has not been stopped
        // yet.
        Qel::soundManager().stop(SoundName::MONEY_ADD);
        PopUpCommand::onClose();
    }

private:
    int _type;
    double _prize;
};

/// Five spins, in which every coin stays. Some coins are worth a jackpot, and a full board wins the grand one.
class WaxMuseumGame : public FiveSpinsGame {
    using FiveSpinsGame::FiveSpinsGame;
    using Popup = WaxMuseumBonusJackpotPopup;

    double jackpot(int type) const { return _payouts["jpScore"][type].number(); }

    int boardPlace() const override { return 2; }

    void dress(const Cell& cell) override {
        // An empty cell counts as 0, a real coin has its own value, and a symbol without a coin
        // shows a decoy value.
        const double value = !cell.id ? 0 : cell.coin ? cell.coin->value : decoy();
        if (auto* clip = cell.symbol.child<Clip>("symbol_mc"))
            clip->setCurrentFrame(value == jackpot(Popup::mini) ? 1 : value == jackpot(Popup::major) ? 2 : 0);
        if (auto* text = cell.symbol.child<TextField>("scoreText")) {
            // Jackpots are shown by the frame of the clip, so the number appears just for values
            // above 0 and below the mini jackpot.
            text->setVisible(value > 0 && value < jackpot(Popup::mini));
            text->setText(
                NumberUtil::toShortString(amount(value), {.divisor = 9, .fixed = 2, .useRound = false}));
        }
    }

    // In about three of ten cases fills the list up to a full board with all jackpots: random
    // scores up to 13 values, then mini, major and grand at positions 13, 14 and 15. A list that
    // already has 14 values gets major and grand, and one with 16 is left alone.
    void rehearse(std::vector<double>& values) override {
        if (!Qel::random().chance(0.3) || values.size() > 15) return;
        const Value scores = _payouts["score"];
        while (values.size() < 13) values.push_back(NumberUtil::getRandElement(scores, Qel::random()));
        while (values.size() < 16) values.push_back(jackpot(int(values.size()) - 13));
    }

    Script play() override {
        part("bonus_spins").setAlpha(1);
        part("total_win").setAlpha(0);
        write("winText", std::to_string(SPINS));
        write("miniText", NumberUtil::toCurrency(amount(jackpot(Popup::mini))));
        write("majorText", NumberUtil::toCurrency(amount(jackpot(Popup::major))));
        write("grandText", NumberUtil::toCurrency(amount(jackpot(Popup::grand))));
        co_await announceStart(SPINS);

        std::vector<double> coins = values();
        const bool hasGrand = coins.size() > 15;
        // Removed from the copy alone; values() still ends with the grand jackpot, which is read
        // again below.
        if (hasGrand) coins.pop_back();
        _plan = planHoldSpin(coins, HoldSpinRules::WAX_MUSEUM, Qel::random());
        for (_spin = 1; _spin <= int(_plan.spins.size()); ++_spin) {
            const auto& spin = _plan.spins[size_t(_spin - 1)];
            // The number of spins left is written before the spin starts, not after it.
            write("winText", std::to_string(spin.left));
            co_await respin(spin);
            co_await seconds(1);
        }
        if (hasGrand) {
            co_await seconds(1);
            co_await announce(make<Popup>(Popup::grand, amount(values().back())));
            setScore(int(values().back()));
            co_await seconds(1);
        }
        setTotal(amount(score()));
        fade("bonus_spins", 0);
        fade("total_win", 1);
        co_await collect(_plan.board(), [this](SymbolAddScoreEffect& beam, double coins) {
            for (int type : {Popup::mini, Popup::major}) {
                // Both sides go through the same conversion from score to coins, which is what
                // makes the exact comparison work. The grand jackpot is not tested, because it was
                // announced before.
                if (coins == amount(jackpot(type))) hold(beam, type);
            }
        });
    }

    /// Shows the popup of a jackpot, and pauses the beam meanwhile.
    void hold(SymbolAddScoreEffect& beam, int type) {
        auto window = make<Popup>(type, amount(jackpot(type)));
        beam.setPause(true);
        // The weak reference lets the beam vanish while the popup is open; there is then nothing
        // left to resume.
        window->setOnComplete([beam = WeakRef<SymbolAddScoreEffect>(&beam)] {
            if (beam) beam->setPause(false);
        });
        Qel::popupManager().push(window);
    }

    void onComplete() override {
        FiveSpinsGame::onComplete();
        sound("bonus_prize");
    }
};

template Ref<Object> makeTheme<WaxMuseumGame>(const Value&);

}
