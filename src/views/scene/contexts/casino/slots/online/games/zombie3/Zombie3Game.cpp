/*
 * Stages a few spins on the machine's own reels and counts one special symbol. play() saves and
 * replaces the strips, plans the share of each spin, and then awaits spin() and collect() in turn.
 * collect() raises the count through setProgress(), which derives score and display from it.
 * onComplete() pays the higher results through a popup, and onClosed() gives the machine back the
 * strips and the music volume that play() saved.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"
#include "views/scene/contexts/casino/slots/online/games/MachineReelsGame.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"

namespace dunmire {

// The prize name selects both the group shown and the sound: "minor_prize" plays
// "zombie3_minor_prize".
class Zombie3BonusPrizePopup : public PrizePopUp {
public:
    Zombie3BonusPrizePopup(double win, const std::string& prize)
        : PrizePopUp({.table = "ui_bonus_prize", .win = win, .sound = "zombie3_" + prize, .group = prize}) {}
};

/// Three spins on reels full of viruses. Each virus that lands fills a cell of the flask; the fuller the flask,
/// the higher the win.
class Zombie3Game : public MachineReelsGame {
    using MachineReelsGame::MachineReelsGame;
    static constexpr int BIOCHEMISTRY_SYMBOL = 12, BONUS_SPIN_COUNT = 3, CELLS = 15, MINOR = 20, MAJOR = 26,
                         MEGA = 30;

    static Value bonusReel() {
        return Value::list({3, 1, 2, 7, 10, 2, 4,  12, 12, 8,  11, 12, 1,  4, 12, 12, 12, 9, 12,
                            3, 9, 5, 2, 12, 6, 10, 12, 1,  12, 2,  7,  12, 3, 8,  4,  6,  12});
    }
    bool isBright(int id) const override { return id == BIOCHEMISTRY_SYMBOL; }

    void setProgress(int value) {
        _progress = value;
        // The payout list starts with the score for one symbol, so 20 symbols read entry 19, and
        // zero scores 0 without a lookup.
        setScore(value > 0 ? int(_payouts["score"][value - 1].integer()) : 0);
        auto* cells = root()->child<Sprite>("progressContainer");
        // A value of 3 shows cells 0, 1 and 2 and hides the rest.
        for (size_t i = 0; cells && i < cells->childCount(); ++i) cells->child(i)->setVisible(int(i) < value);
        show({"scoreContainer"}, value < MINOR);
        show({"winContainer"}, value >= MINOR);
        auto* score = root()->child<Sprite>("scoreContainer");
        if (auto* text = score ? score->child<TextField>("scoreText") : nullptr)
            text->setText(std::to_string(this->score()));
        auto* win = root()->child<Sprite>("winContainer");
        if (!win) return;
        // The marks exclude one another: 20 to 25 is minor, 26 to 29 major, and 30 or more mega.
        for (auto [name, isIt] :
             {std::pair("minor", value >= MINOR && value < MAJOR),
              std::pair("major", value >= MAJOR && value < MEGA), std::pair("mega", value >= MEGA)}) {
            if (DisplayObject* mark = win->child(name)) mark->setVisible(isIt);
        }
    }

    Script play() override {
        setProgress(0);
        write("countText", std::to_string(BONUS_SPIN_COUNT));
        if (auto* flask = root()->child<Clip>("progressClip")) flask->stop();
        // The limit per spin is the number of cells in a window, so a share fits on the reels.
        const auto counts =
            planShares(int(args()[0].integer()), {.spins = BONUS_SPIN_COUNT, .most = CELLS}, Qel::random());
        if (machine()) {
            // Must be read before the next line replaces the strips, or onClosed() could not
            // restore them.
            _strips = machine()->reelsContext()->getAllReelSymbols();
            machine()->reelsContext()->setReelSymbol(Value::list(std::vector<Value>(5, bonusReel())));
        }
        // Saved before the tween starts to lower it.
        _volume = Qel::soundManager().backgroundVolume();
        shown.tween(&Qel::soundManager(), {{"backgroundVolume", 0.35}}, {.seconds = 1});
        co_await seconds(1);
        for (size_t i = 0; i < counts.size(); ++i) {
            // Counts the spins left after this one: 2, 1, 0.
            write("countText", std::to_string(counts.size() - 1 - i));
            std::vector<int> window(size_t(counts[i]), BIOCHEMISTRY_SYMBOL);
            // Fifteen fillers are enough even for a share of 0. A share of 4 takes the first
            // eleven: 1 to 7, then 1 to 4.
            for (int filler : {1, 2, 3, 4, 5, 6, 7, 1, 2, 3, 4, 5, 6, 7, 8}) {
                if (int(window.size()) < CELLS) window.push_back(filler);
            }
            // Without shuffling, the special symbols would sit in the first cells.
            window = ArrayUtil::shuffle(std::move(window), Qel::random());
            co_await spin(window);
            co_await collect(window);
            co_await seconds(i + 1 < counts.size() ? 2 : 3);
        }
    }

    Script collect(std::vector<int> window) {
        co_await seconds(0.5);
        // Goes through the window in cell order and takes a second per hit, so that the flask
        // fills step by step.
        for (int cell = 0; cell < CELLS; ++cell) {
            if (window[size_t(cell)] != BIOCHEMISTRY_SYMBOL) continue;
            Qel::soundManager().play("zombie3_bio_icon");
            cover(cell, "reelSymbol12", 1);
            // Capped at 30, which keeps the payout lookup at entry 29 or below.
            setProgress(std::min(_progress + 1, MEGA));
            co_await seconds(1);
        }
    }

    void onComplete() override {
        // Smaller results, or a game without a result, end the way the base class does it.
        if (_progress < MINOR || !result()) return MachineReelsGame::onComplete();
        // A score of 50 at a bet of 200 pays 10000. The result gets the win before the popup
        // opens, but the completion event waits until the popup is done.
        const double win = double(score()) * double(result()->bet());
        result()->setWin(win);
        auto popup = make<Zombie3BonusPrizePopup>(win, _progress >= MEGA    ? "mega_prize"
                                                       : _progress >= MAJOR ? "major_prize"
                                                                            : "minor_prize");
        // The callback holds a reference to the game, so the game still exists when the popup
        // finishes.
        popup->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
        Qel::popupManager().push(popup);
    }

    void onClosed() override {
        show({"scoreContainer", "winContainer"}, false);
        if (machine()) machine()->reelsContext()->setReelSymbol(_strips);
        // Runs on the global scheduler rather than on shown, so the music can return to its old
        // volume after the game has closed.
        Qel::scheduler().tween(&Qel::soundManager(), {{"backgroundVolume", _volume}}, {.seconds = 1});
        MachineReelsGame::onClosed();
    }

    int _progress = 0;
    double _volume = 1; ///< the music's volume outside the game
    Value _strips;      ///< the machine's strips
};

template Ref<Object> makeTheme<Zombie3Game>(const Value&);

}
