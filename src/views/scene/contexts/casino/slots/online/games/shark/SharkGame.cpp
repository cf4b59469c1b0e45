/*
 * Plays a hold-and-respin bonus on a board that covers the machine's reels. play takes the reels
 * over, plans all respins from the server's values, runs them in order, then awards jackpots one
 * by one and collects the other coins together. A jackpot is recognized by its value alone,
 * through jackpotOf, which drawing, symbol ids and payment share. play doesn't give the reels
 * back; onClosed does.
 */
#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

namespace dunmire {

/// Fifteen reels of one cell replace the machine's own. Three of the possible numbers are jackpots.
class SharkGame : public HoldSpinGame {
    using HoldSpinGame::HoldSpinGame;

    static constexpr int BONUS_SYMBOL = 9, JP_BASE_ID = 100, SCORE_ID = 1000;
    static constexpr int COIN_FRAME = 8, BAG_FRAME = 11; ///< on the board, the bonus symbol is a coin
    static constexpr const char* JACKPOTS[] = {"mini", "major", "grand"};

    std::vector<int> strip() const override {
        // Repeats set how often a symbol stands on the strip: six of the 27 entries are 9, the
        // bonus symbol, while 10 and 11 stand there once and 8 is absent.
        return {1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 6, 6, 6, 7, 7, 7, 7, 9, 9, 9, 9, 9, 9, 10, 11};
    }
    // Yields 1 to 7, so a blank cell can't show the bonus symbol.
    int blank() const override { return 1 + int(Qel::random().index(7)); }
    int symbolOf(const Coin& coin) const override {
        const int jackpot = jackpotOf(coin.value);
        // Jackpots take the ids 100 to 102 and other coins start at 1000, so the two can't meet
        // while values aren't negative. A coin of 250 becomes 1250, the grand jackpot 102.
        return jackpot < 0 ? SCORE_ID + int(coin.value) : JP_BASE_ID + jackpot;
    }

    Value scores() const { return _payouts["scores"]; }
    // Jackpots are the last three scores, from mini to grand: with ten scores, index 0 reads entry
    // 7 and index 2 entry 9.
    double jackpot(int index) const { return scores()[int(scores().size()) - 3 + index].number(); }
    int jackpotOf(double value) const {
        for (int i = 0; i < 3; ++i) {
            // Compares exactly, so a value has to be the very number from the scores. If two
            // jackpots were equal, the lower one would be taken.
            if (jackpot(i) == value) return i;
        }
        return -1;
    }

    // Draws a cell as a coin or as a darkened ordinary symbol. A bonus symbol without a coin gets
    // a random score just for show; since jackpot comes from real coins alone, it never gets the
    // jackpot picture, even if the drawn score equals one.
    void dress(const Cell& cell) override {
        const int jackpot = cell.coin ? jackpotOf(cell.coin->value) : -1;
        if (cell.id == BONUS_SYMBOL || cell.coin) {
            const double value =
                cell.coin ? cell.coin->value : NumberUtil::getRandElement(scores(), Qel::random());
            paint(cell.symbol, {.frame = COIN_FRAME, .value = jackpot < 0 ? value : 0});
        } else {
            // Symbol ids count from 1 and frames from 0, so id 9 would fall on COIN_FRAME.
            paint(cell.symbol, {.frame = cell.id - 1, .tint = 0x777777});
        }
        if (auto* art = cell.symbol.child<Clip>("jp_mc")) {
            art->setVisible(jackpot >= 0);
            // The picture is hidden without a jackpot, but -1 is no frame, so it is set to 0.
            art->setCurrentFrame(std::max(jackpot, 0));
        }
    }

    void rehearse(std::vector<double>& values) override {
        values = Qel::conn().spinService().getBonusArgs(3);
        const double drawn = Qel::random().next();
        // Up to 0.3 the values stay as they are; above that the first becomes a jackpot. A draw of
        // 0.5 gives mini, 0.75 major and 0.95 grand.
        if (drawn > 0.3 && !values.empty()) values[0] = jackpot(drawn > 0.9 ? 2 : drawn > 0.6 ? 1 : 0);
    }

    TextField* totalText() const override { return root()->child<TextField>("bonusWinText"); }

    Script play() override {
        takeTheReels(true);
        show({"bonusLabel", "bonusCountText", "bonusWinText"}, false);
        co_await seconds(1);

        show({"bonusLabel", "bonusCountText"});
        _plan = planHoldSpin(values(), HoldSpinRules::SHARK, Qel::random());
        for (size_t i = 0; i < _plan.spins.size(); ++i) {
            if (i > 0) co_await seconds(0.5);
            co_await respin(_plan.spins[i], "bonusCountText");
        }
        co_await seconds(1.5);

        show({"bonusLabel", "bonusCountText"}, false);
        show({"bonusWinText"});
        for (double value : values()) {
            const int index = jackpotOf(value);
            if (index < 0) continue;
            co_await award({.window = fmt::format("ui_jackpot_{}", JACKPOTS[index]),
                            .sound = index == 2 ? "shark_jackpot_grand" : "shark_jackpot_mini",
                            .value = value});
        }
        std::vector<Coin> coins = _plan.board();
        // Jackpots have just been awarded in their own windows, so they are removed here, or they
        // would be collected a second time.
        std::erase_if(coins, [this](const Coin& coin) { return jackpotOf(coin.value) >= 0; });
        co_await collect(coins);
    }

    /// Puts this game's reels in the place of the machine's, with the window that has won the game; or gives
    /// the place back.
    void takeTheReels(bool isPlaying) {
        auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
        if (!machine || !machine->root()) return;
        ReelsContext& reels = *machine->reelsContext();
        if (isPlaying) {
            machine->lineContext()->hideAllLine();
            const auto window = reels.getCurrentReelSymbols();
            for (int cell = 0; cell < reelCount() && !window.empty(); ++cell) {
                std::vector<int> symbols = reel(cell).getSymbolFromReels();
                // Cells run row by row, five to a row. Cell 7 is column 2, second row, and reads
                // entry 2 of that column, because entry 0 is skipped. The symbol goes to place 1
                // of the cell's own reel.
                symbols[1] = window[size_t(cell % 5)][size_t(cell / 5 + 1)];
                reel(cell).setSymbolToReels(symbols);
                undress(*shownSymbol(cell), symbols[1]);
            }
            machine->slotGameController().hideUI();
        } else {
            machine->slotGameController().showUI();
        }
        // The machine's reels are hidden only after their window has been copied, and come back
        // when the game closes.
        if (reels.root()) reels.root()->setVisible(!isPlaying);
    }
    // Gives a symbol the look it has on the machine: full colour, a bag instead of a coin, and
    // neither jackpot picture nor number.
    static void undress(Sprite& symbol, int id) {
        if (auto* clip = symbol.child<Clip>("symbol_mc")) {
            clip->setColor(0xFFFFFF);
            if (id == BONUS_SYMBOL) clip->setCurrentFrame(BAG_FRAME);
        }
        for (const char* name : {"jp_mc", "scoreText"}) {
            if (DisplayObject* extra = symbol.child(name)) extra->setVisible(false);
        }
    }

    void onClosed() override {
        HoldSpinGame::onClosed();
        takeTheReels(false);
    }
};

template Ref<Object> makeTheme<SharkGame>(const Value&);

}
