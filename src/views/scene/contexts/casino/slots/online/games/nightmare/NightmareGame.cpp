/*
 * Lets the player open one of four bookcases, then shows the symbol pair and the number of free
 * spins and starts them. The result already holds the outcome: its bonus gives the spin count and
 * the index of a strip. The pick decides only which bookcase shows that strip's pair, while the
 * others get random strips. After the start button is pressed and the game completes, the same
 * strip goes to every reel.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "definition/MachineNames.h"
#include "kit/controls/Button.h"
#include "orvo/scene/Assets.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

namespace dunmire {

/// Each of four bookcases hides a pair of symbols. They are the first two on the strip that all reels get for
/// the free spins.
class NightmareGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    static constexpr int BOOKCASES = 4;

    /// The first two different symbols of a strip.
    std::array<int, 2> pairOf(int strip) const {
        // Here 0 means not found yet. A strip of 5, 5, 7 sets the first entry to 5, skips the
        // second 5 and returns 5 and 7. A strip with 5 alone gives 5 and 0, and an empty one gives
        // two zeros.
        std::array<int, 2> pair{};
        const Value symbols = _payouts["reels"][strip];
        for (const Value& symbol : symbols.items()) {
            const int id = int(symbol.integer());
            if (pair[0] == 0) pair[0] = id;
            if (id != pair[0]) return {pair[0], id};
        }
        return pair;
    }
    int freeSpinCount() const { return int(result()->bonus()[0].integer()); }
    int resultIndex() const { return int(result()->bonus()[1].integer()); }
    kit::Button* button(int bookcase) const { return find<kit::Button>(fmt::format("button{}", bookcase)); }

    void onOpened() override {
        for (int i = 1; i <= 2 * BOOKCASES; ++i) part(fmt::format("group/symbol{}", i)).setAlpha(0);
        for (int i = 1; i <= BOOKCASES; ++i) button(i)->setEnabled(true);
        ScriptedGame::onOpened();
    }
    void onClosed() override {
        ScriptedGame::onClosed();
        for (int i = 1; i <= BOOKCASES; ++i) button(i)->setEnabled(false);
    }
    void test(std::function<void()>) override {
        picks().playAlone(shown, 3);
        // The start button exists only once the result panel is up, so this keeps trying each
        // second and does nothing until then.
        shown.every(1, [this] {
            if (auto* start = find<kit::Button>("resultUI/startButton")) start->trigger();
        });
    }

    Script play() override {
        Ref<DisplayObject> picked = co_await picks().among(*root(), "button");
        for (int i = 1; i <= BOOKCASES; ++i) button(i)->setEnabled(button(i) == picked.get());
        sound("click_door");
        // The number is the last character of the button's name, so "button3" gives 3. This works
        // only while bookcase numbers have one digit.
        const int bookcase = picked->name().back() - '0';
        auto cover = make<Image>(Assets::getTexture("bonus::bookcase1_open"));
        cover->setName("cover");
        cover->setScale(0.5f);
        cover->setAlpha(0);
        cover->setTouchable(false);
        static_cast<Sprite&>(*picked).add(cover);
        keep(cover);
        // The pair starts to appear while the cover is still fading in, 0.5 seconds into its 2.
        shown.after(0.5, [this, bookcase] { setSymbolToBookCase(bookcase, resultIndex(), 1); });
        co_await tween(cover, {{"alpha", 1}}, {.seconds = 2});

        for (int i = 1; i <= BOOKCASES; ++i) {
            // The draw does not leave out the winning strip, so another bookcase may show the same
            // pair. Half alpha sets these apart from the picked one.
            if (i != bookcase) setSymbolToBookCase(i, int(Qel::random().index(_payouts["reels"].size())), 0.5);
        }
        sound("other_door");
        co_await seconds(3);
        co_await showResultUI();
    }

    void setSymbolToBookCase(int bookcase, int strip, double alpha) {
        for (int i = 0; i < 2; ++i) {
            // Symbols are numbered through all bookcases, two for each: bookcase 3 has 2 * 3 - 1 =
            // 5 and then 6.
            const std::string way = fmt::format("group/symbol{}", 2 * bookcase - 1 + i);
            show(way, pairOf(strip)[size_t(i)]);
            part(way).setAlpha(0);
            fade(way, alpha, 1);
        }
    }
    void show(const std::string& way, int symbol) const {
        if (auto* image = find<Image>(way)) image->setTexture(Assets::getTexture(names::symbolPicture(symbol)));
    }

    Script showResultUI() {
        Ref<Sprite> panel = stage("ui_bonus3");
        // The name must be set before the calls below, which reach the panel's children through
        // paths that begin with it. test() finds the start button the same way.
        panel->setName("resultUI");
        show("resultUI/symbol1/picture", pairOf(resultIndex())[0]);
        show("resultUI/symbol2/picture", pairOf(resultIndex())[1]);
        write("resultUI/freeSpinCountText", std::to_string(freeSpinCount()));
        co_await event(part("resultUI/startButton"), SceneEvent::TRIGGERED);
        sound("start_freespin");
    }

    void onComplete() override {
        if (!result()) return;
        const Value strip = _payouts["reels"][resultIndex()];
        // The callback holds the strip and not this game, so it can run after the game is gone. It
        // repeats the strip once per column.
        goOnWithFreeSpins({.count = freeSpinCount(), .prepare = [strip](SlotGame& machine) {
                               machine.reelsContext()->setReelSymbol(Value::list(
                                   std::vector<Value>(size_t(machine.reelsContext()->cols()), strip)));
                           }});
    }
};

template Ref<Object> makeTheme<NightmareGame>(const Value&);

}
