/*
 * Plays a hold and spin bonus on the machine's own reels. play() turns the argument list into a
 * plan of spins; for each one it enters the new presents into _symbols and _values, spins the
 * reels to that window and covers the cells where presents have landed. collect() then counts up
 * the win. Cells are numbered row by row, five to a row, and this number is the index into
 * _symbols, _values and _overlays. prepare() saves the machine's strips and hides the machine, and
 * onClosed() undoes both.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"
#include "views/scene/contexts/casino/slots/online/games/MachineReelsGame.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

class ChristmasBonusStartPopup : public FeatureGameStartingPopUp {
public:
    explicit ChristmasBonusStartPopup(int spinCount)
        : FeatureGameStartingPopUp("ui_bonus_start", spinCount, 0) {}
};
class ChristmasBonusCompletePopup : public PrizePopUp {
public:
    explicit ChristmasBonusCompletePopup(double win) : PrizePopUp({.table = "ui_bonus_end", .win = win}) {}
};

/// Presents land on the machine's own reels, and stay there. In the end a light collects them column by column.
class Christmas2019Game : public MachineReelsGame {
    using MachineReelsGame::MachineReelsGame;
    // Ids from 12 up are presents: 12 carries a number, and 13 to 16 are the four prizes.
    static constexpr int COIN = 12, COLUMNS = 5, CELLS = 15, PRIZES = 4;

    int spinCount() const { return int(_payouts["spinCount"].integer()); }
    Value scores() const { return _payouts["score"]; }
    // The prizes are the last four entries of the score list. In a list of ten, prize 0 is entry 6
    // and prize 3 is entry 9.
    double prize(int index) const { return scores()[int(scores().size()) - PRIZES + index].number(); }
    // A value equal to a prize gets the prize's own symbol, so prize 2 gives 12 + 1 + 2 = 15.
    // Other values share the present with a number.
    int symbolOf(double value) const {
        for (int i = 0; i < PRIZES; ++i) {
            if (value == prize(i)) return COIN + 1 + i;
        }
        return COIN;
    }
    double coins(double value) const { return value * double(result()->bet()); }

    // --- what the symbols show

    bool isBright(int id) const override { return id >= COIN; }
    void dress(DisplayObject& symbol, int id, const Value& step) override {
        MachineReelsGame::dress(symbol, id, step);
        auto* container = dynamic_cast<Sprite*>(&symbol);
        if (!container) return;
        double value = 0;
        if (id == COIN) {
            const int row = step.get<int>("stopIndex");
            // Symbols that only pass by, or that lie below the three visible rows, get a random
            // number that is no prize. A symbol that stops in the window shows its planned value:
            // row 1 of reel 2 reads _values[7].
            const bool isPassing = !step.get<bool>("needMoveDown") || row >= 3;
            value = isPassing ? scores()[int(Qel::random().index(scores().size() - PRIZES))].number()
                              : _values[size_t(row * COLUMNS + step.get<int>("reelIndex"))];
        }
        // Done for other symbols too: their value of 0 hides an amount left over from an earlier
        // use.
        writeScore(*container, value);
    }
    void writeScore(Sprite& symbol, double value) const {
        auto* text = symbol.child<TextField>("scoreText");
        if (!text) return;
        text->setVisible(value > 0);
        text->setText(NumberUtil::toShortString(coins(value), {.divisor = 4, .fixed = 2, .useRound = false}));
    }

    /// Hides the amounts on the reels' symbols, because the machine uses these symbols again after the game.
    static void clearScores(Sprite& reel) {
        for (const auto& cell : reel.children()) {
            auto* symbol = dynamic_cast<Sprite*>(cell.get());
            if (DisplayObject* text = symbol ? symbol->child("scoreText") : nullptr) text->setVisible(false);
        }
    }

    void setWin(double value) {
        // The exact value is kept as the starting point of the next count in collect(); only the
        // text is rounded.
        _win = value;
        write("winText", NumberUtil::toCurrency(std::round(value)));
    }

    // Fades a part in, or out if isThere is false. The alpha is first set to the opposite end, so
    // the fade runs its full way whatever the part looked like before.
    void appear(const char* name, bool isThere = true) {
        part(name).setVisible(true);
        part(name).setAlpha(isThere ? 0 : 1);
        fade(name, isThere, 1);
    }

    Script play() override {
        prepare();
        co_await announce(make<ChristmasBonusStartPopup>(spinCount()));
        co_await seconds(1);
        std::vector<double> list;
        for (const Value& value : args().items()) list.push_back(value.number());
        HoldSpinRules rules = HoldSpinRules::CHRISTMAS2019;
        rules.spins = spinCount();
        // The whole plan is made before the first spin, so the loop below only plays it back and
        // draws no results.
        const HoldSpinPlan plan = planHoldSpin(std::move(list), rules, Qel::random());
        for (size_t i = 0; i < plan.spins.size(); ++i) {
            if (i > 0) co_await seconds(2);
            const HoldSpinPlan::Spin spin = plan.spins[i];
            write("countText", std::to_string(spin.left));
            // The values must be in place before the reels turn, because dress() reads _values for
            // the symbols that will stop in the window. Cells from earlier spins keep their
            // entries, so presents stay where they landed.
            for (const auto& coin : spin.coins) {
                _symbols[size_t(coin.cell)] = symbolOf(coin.value);
                _values[size_t(coin.cell)] = coin.value;
            }
            if (ReelsContext* reels = machine() ? machine()->reelsContext() : nullptr) {
                // strip() shuffles anew on each call, so the reels do not run alike.
                for (int reel = 0; reel < COLUMNS; ++reel) reels->addPreparatorySymbolToReel(reel, strip());
            }
            co_await this->spin(_symbols);
            // Only now have the reels stopped; an overlay laid earlier would give the result away.
            for (const auto& coin : spin.coins) cover(coin.cell);
        }
        co_await seconds(3);
        co_await collect();
    }

    void prepare() {
        // The window before the first spin has no presents, since all ids here are below COIN.
        _symbols = {1, 2, 3, 4, 5, 6, 7, 1, 2, 3, 4, 5, 6, 7, 8};
        _values.assign(CELLS, 0);
        _overlays.assign(CELLS, {});
        setWin(0);
        show({"totalwin", "winText", "bottomLight"}, false);
        for (const char* name : {"respin", "countText"}) {
            part(name).setVisible(true);
            part(name).setAlpha(1);
        }
        write("countText", std::to_string(spinCount()));
        for (int i = 0; i < PRIZES; ++i)
            write(fmt::format("prizeText{}", i + 1), NumberUtil::toCurrency(coins(prize(i))));
        showMachine(false);
        if (!machine()) return;
        ReelsContext& reels = *machine()->reelsContext();
        // The strips have to be read before the next line replaces them with an empty value;
        // onClosed() puts them back.
        _strips = reels.getAllReelSymbols();
        reels.setReelSymbol({});
        for (int reel = 0; reel < COLUMNS; ++reel) reels.clearPreparatorySymbolFromReel(reel);
    }
    void showMachine(bool isShown) {
        if (!machine()) return;
        for (const char* name : {"jackpot", "top_banner"}) {
            Context* context = machine()->getContext(name);
            if (context && context->root()) context->root()->setVisible(isShown);
        }
        machine()->root()->setVisible(isShown);
    }
    // Symbols that run past during a spin. Id 12 fills 11 of the 38 places, so many presents go
    // by, while each prize comes once.
    static std::vector<int> strip() {
        return ArrayUtil::shuffle(std::vector{3,  13, 2,  7,  10, 2,  4, 12, 5,  8, 11, 12, 1,
                                              4,  12, 12, 12, 9,  12, 3, 9,  14, 2, 12, 6,  10,
                                              12, 1,  12, 2,  7,  12, 3, 15, 4,  6, 12, 16},
                                  Qel::random());
    }

    /// Covers a cell with the symbol that has landed there, so that the reel can turn below it.
    void cover(int cell) {
        Context* foreground = machine() ? machine()->foreground() : nullptr;
        if (!foreground || !foreground->root()) return;
        const int symbol = _symbols[size_t(cell)];
        Ref<Sprite> overlay = make<Sprite>();
        overlay->add(Qel::uiManager()->createInstance("ui_slot", fmt::format("landed{}", symbol)));
        overlay->add(Qel::uiManager()->createInstance("ui_slot", "bonus_score"));
        // The place is measured in the foreground's root, which becomes the overlay's parent.
        const Rect place = placeOf(cell, *foreground->root());
        overlay->setPosition(place.x, place.y);
        // A prize is shown by its picture alone, so its amount is hidden with 0.
        writeScore(*overlay, symbol == COIN ? _values[size_t(cell)] : 0);
        foreground->root()->add(overlay);
        _overlays[size_t(cell)] = overlay;
    }

    Script collect() {
        appear("totalwin");
        appear("winText");
        appear("respin", false);
        appear("countText", false);
        co_await seconds(1);
        Ref<DisplayObject> frame = Qel::uiManager()->createInstance("ui_slot", "symbol_frame");
        // Kept in the member too, so that onClosed() can remove the frame if the game closes
        // during the collecting.
        _frame = frame;
        Qel::uiManager()->startActionBuilder(*frame, {UIBaseManager::CLIP});
        for (int column = 0; column < COLUMNS; ++column) {
            // Steps down one column: column 1 visits the cells 1, 6 and 11.
            for (int cell = column; cell < CELLS; cell += COLUMNS) {
                const double value = _values[size_t(cell)];
                if (value <= 0) continue;
                Qel::soundManager().play("christmas2019_score");
                if (const auto& overlay = _overlays[size_t(cell)]) {
                    // The frame goes into the overlay's own parent, because the position copied
                    // below counts from there.
                    overlay->parent()->add(frame);
                    frame->setPosition(overlay->x(), overlay->y());
                }
                setScore(score() + int(value));
                // Counts from the amount on the screen to the new total: at a bet of 100, a score
                // that rises from 3 to 5 counts from 300 to 500. The count takes 1 second and the
                // pause 2, so it ends before the next present.
                shown.tween(_win, coins(score()), [this](double win) { setWin(win); }, {.seconds = 1});
                co_await seconds(2);
            }
        }
        frame->dispose();
        appear("bottomLight");
        if (auto* light = find<Clip>("bottomLight")) light->play();
        co_await seconds(2);
        show({"bottomLight"}, false);
    }

    void onComplete() override {
        if (!result()) return;
        // Sums the whole list afresh, as play() reads the arguments without using them up. The win
        // is therefore right even if the show ended before collect() had added everything.
        setScore(int(ArrayUtil::sum(args())));
        const double win = coins(score());
        result()->setWin(win);
        auto popup = make<ChristmasBonusCompletePopup>(win);
        // The game reports its end only when the popup is complete. The Ref in the callback keeps
        // the game alive until then.
        popup->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
        Qel::popupManager().push(popup);
    }

    void onClosed() override {
        if (auto frame = std::exchange(_frame, {})) frame->dispose();
        // Taking the list out of the member first leaves it empty, so a second close finds nothing
        // to dispose.
        for (const auto& overlay : std::exchange(_overlays, {})) {
            if (overlay) Qel::uiManager()->disposeInstance(overlay);
        }
        showMachine(true);
        if (machine()) {
            ReelsContext& reels = *machine()->reelsContext();
            for (int reel = 0; reel < COLUMNS; ++reel) {
                reels.clearPreparatorySymbolFromReel(reel);
                // reel() counts from 1, whereas the call above counts from 0.
                clearScores(*reels.reel(reel + 1));
            }
            reels.setReelSymbol(_strips);
        }
        MachineReelsGame::onClosed();
    }

    std::vector<int> _symbols;   ///< the window of the next spin
    std::vector<double> _values; ///< by cell; numbers of the presents that have landed
    // By cell; empty where no present has landed.
    std::vector<Ref<Sprite>> _overlays;
    Ref<DisplayObject> _frame;
    double _win = 0; ///< the win on the screen, in coins
    Value _strips;   ///< the machine's strips
};

template Ref<Object> makeTheme<Christmas2019Game>(const Value&);

}
