/*
 * Plays a bonus of five spins on four small reel sets, with everything decided before the first
 * spin. plan() deals the coins from args() to the screens, fill() turns each list into one window
 * of symbols per spin, and hideKeys() puts keys into these windows. turn() then only plays the
 * windows: it spins all screens together, lays new coins and opens chains. At the end
 * showJackpot() and collect() count up the win. onOpened() builds _screens, which must not be
 * resized while the reels live, as their callbacks hold references into it.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/GameReels.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

namespace dunmire {

/// Four small machines turn at once, three of them in chains. Coins on a machine that stays locked are lost; if
/// all four are open, there is an extra prize.
class CthulhuGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    // Symbols above COIN_SYMBOL are keys: 12, 13 and 14 open screens 1, 2 and 3. CELLS is three
    // rows of COLUMNS, counted row by row.
    static constexpr int COIN_SYMBOL = 11, SPINS = 5, SCREENS = 4, COLUMNS = 5, CELLS = 15;

    struct Screen {
        GameReels reels;
        bool isOpen = false;
        std::vector<std::vector<int>> windows; ///< one for each spin
        std::vector<double> values;            ///< numbers of the coins, by cell
        std::vector<Ref<Sprite>> coins;        ///< coins that have landed, by cell
    };

    double extra() const { return _payouts["extra"].number(); }
    // Values in the table and in args() are multiples of the bet; this turns them into coins.
    double coins(double value) const { return value * double(result()->bet()); }
    // Screens count from 0 but their sprites from 1, so screen 0 is "chain1".
    Sprite* frame(int screen) const { return root()->child<Sprite>(fmt::format("chain{}", screen + 1)); }

    void onOpened() override {
        // The reels are built before the base class opens, so that a show started from there finds
        // them ready.
        _screens.assign(SCREENS, {});
        for (int i = 0; i < SCREENS; ++i) build(i);
        ScriptedGame::onOpened();
    }
    void onClosed() override {
        ScriptedGame::onClosed();
        for (int i = 0; i < SCREENS; ++i) {
            if (_screens.empty()) break;
            _screens[size_t(i)].reels.dispose();
            for (const auto& coin : _screens[size_t(i)].coins) {
                if (coin) coin->dispose();
            }
            // Puts the frames back to how a round begins, at once: the first screen open, the
            // others chained.
            lock(i, i > 0, 0);
        }
        _screens.clear();
    }

    void build(int index) {
        Screen& screen = _screens[size_t(index)];
        screen.values.assign(CELLS, 0);
        screen.coins.assign(CELLS, {});
        screen.reels.build("ui_slot", "bonus_screen", *frame(index));
        // put the reels behind the chains
        frame(index)->setIndex(screen.reels.root(), 1);
        for (int column = 0; column < COLUMNS; ++column) {
            screen.reels.reel(column).setReelSymbols(strip());
            screen.reels.reel(column).setColor(0x333333);
        }
        // Keeps a reference to the element of _screens, so the vector has to stay as it is until
        // the reels are disposed.
        screen.reels.dress = [this, &screen](Sprite& symbol, int id, const Value& step) {
            dress(screen, symbol, id, step);
        };
        screen.reels.onStop = [](int) { Qel::soundManager().play(SoundName::STOP); };
        screen.reels.listen(shown);
    }
    // Shuffled on each call, so each column gets an order of its own. Coins and keys on the strip
    // have no effect, because turn() looks only at the windows.
    static std::vector<int> strip() {
        return ArrayUtil::shuffle(std::vector{3, 1, 2,  7,  11, 2,  4, 12, 1,  11, 11, 11, 1, 4, 3, 1,  2,
                                              9, 3, 13, 9,  2,  2,  1, 6,  11, 3,  1,  3,  1, 2, 7, 11, 2,
                                              4, 5, 1,  11, 11, 11, 2, 2,  14, 3,  3,  11, 4, 6, 2, 3},
                                  Qel::random());
    }

    void dress(const Screen& screen, Sprite& symbol, int id, const Value& step) const {
        if (auto* clip = dynamic_cast<Clip*>(symbol.child(size_t(0)))) {
            // show the symbol again, because reels hide ids that the machine doesn't have, such as keys
            symbol.setVisible(true);
            clip->setVisible(true);
            // Ids count from 1, frames from 0.
            clip->setCurrentFrame(id - 1);
            // White leaves coins and keys in their own colors, while the dark tint dims ordinary
            // symbols.
            clip->setColor(id >= COIN_SYMBOL ? 0xFFFFFF : 0x333333);
        }
        const int row = step.get<int>("stopIndex");
        // Only a symbol that comes to rest in one of the three rows shows a planned number: row 2
        // in column 3 is cell 13. Others, and cells without a planned coin, get a random amount.
        // The row is checked first because values has just 15 cells.
        const bool isPassing = !step.get<bool>("needMoveDown") || row >= 3;
        double value = isPassing ? 0 : screen.values[size_t(row * COLUMNS + step.get<int>("reelIndex"))];
        if (value == 0) value = NumberUtil::getRandElement(_payouts["score"], Qel::random());
        // An amount of 0 hides the text on symbols that aren't coins.
        writeAmount(symbol, id == COIN_SYMBOL ? value : 0);
    }
    void writeAmount(Sprite& symbol, double value) const {
        auto* text = dynamic_cast<TextField*>(symbol.child(size_t(1)));
        if (!text) return;
        text->setVisible(value > 0);
        text->setText(NumberUtil::toShortString(coins(value), {.divisor = 9, .fixed = 1, .useRound = false}));
    }

    // --- the plan

    int openScreens() const {
        const int count = int(args().size());
        const auto holds = [&](int entry) {
            const Value range = _payouts["coinCount"][entry];
            return count >= int(range[0].integer()) && count <= int(range[1].integer());
        };
        for (const Value& value : args().items()) {
            if (value.number() == extra()) return SCREENS;
        }
        return holds(2) ? 3 : holds(1) ? 2 : 1;
    }

    void plan() {
        Random& random = Qel::random();
        // Screen 0 is open from the start, and the others come from the end of the shuffled list.
        // If openScreens() gives 3, the loop runs twice, so two more screens join and one stays
        // locked. The order in open is also the order in which hideKeys() places the keys.
        std::vector<int> locked = ArrayUtil::shuffle(std::vector{1, 2, 3}, random), open{0};
        locked.resize(3);
        for (int i = openScreens(); i > 1; --i) {
            open.push_back(locked.back());
            locked.pop_back();
        }
        std::array<std::vector<double>, SCREENS> lists;
        for (const Value& value : args().items()) {
            // The extra prize is not a coin; showJackpot() adds it to the win.
            if (value.number() == extra()) continue;
            // if the drawn screen is full, take the next one with room
            size_t place = random.index(open.size());
            for (size_t i = 0; i < open.size() && lists[size_t(open[place])].size() >= CELLS; ++i)
                place = (place + 1) % open.size();
            lists[size_t(open[place])].push_back(value.number());
        }
        // Locked screens get coins as well, drawn by the weights in "prob" and not taken from
        // args(). They are only for show, because collect() passes over screens that aren't open.
        const Value few = _payouts["coinCount"][0];
        for (int screen : locked) {
            for (int64_t i = random.range(few[0].integer(), few[1].integer()); i > 0; --i) {
                const size_t drawn = NumberUtil::getRandIndexByWeight(_payouts["prob"], random);
                lists[size_t(screen)].push_back(_payouts["score"][int(drawn)].number());
            }
        }
        for (int i = 0; i < SCREENS; ++i) fill(_screens[size_t(i)], lists[size_t(i)]);
        // Must come after fill(), since keys replace symbols in finished windows.
        hideKeys(open);
    }

    static void fill(Screen& screen, const std::vector<double>& list) {
        const HoldSpinPlan plan = planHoldSpin(list, HoldSpinRules::CHRISTMAS2019, Qel::random());
        // Begins with 15 ordinary symbols, all below COIN_SYMBOL.
        std::vector<int> window =
            ArrayUtil::shuffle(std::vector{1, 2, 3, 4, 5, 6, 7, 1, 2, 3, 4, 5, 6, 7, 8}, Qel::random());
        screen.windows.clear();
        // The window is carried on from spin to spin, so a coin stays once it has landed: one
        // planned for cell 7 in the second spin is missing in windows[0] and present from
        // windows[1] on. The plan has to contain SPINS spins, because turn() reads a window for
        // each.
        for (const auto& spin : plan.spins) {
            for (const auto& coin : spin.coins) {
                window[size_t(coin.cell)] = COIN_SYMBOL;
                screen.values[size_t(coin.cell)] = coin.value;
            }
            screen.windows.push_back(window);
        }
    }

    /// Puts the key to each locked screen on a screen that opens earlier, each in a spin of its own.
    void hideKeys(const std::vector<int>& open) {
        std::vector<int> spins = ArrayUtil::shuffle(std::vector{0, 1, 2, 3, 4}, Qel::random());
        for (size_t i = 1; i < open.size(); ++i) {
            // The source is one of the entries before i. With open as {0, 2, 3}, the key to screen
            // 2 is on screen 0, and the key to 3 on screen 0 or 2.
            Screen& source = _screens[size_t(open[Qel::random().index(i)])];
            std::vector<int>& window = source.windows[size_t(spins[i])];
            std::vector<size_t> cells;
            for (size_t cell = 0; cell < window.size(); ++cell) {
                // Only ordinary symbols make way, so a key replaces neither a coin nor another
                // key.
                if (window[cell] < COIN_SYMBOL) cells.push_back(cell);
            }
            // a screen full of coins has no room for a key: the chains break by themselves with the last spin
            if (cells.empty())
                _late.push_back(open[i]);
            else
                window[cells[Qel::random().index(cells.size())]] = COIN_SYMBOL + open[i];
        }
    }

    // --- the show

    void write(const std::string& name, const std::string& text) const {
        // Hides the base class's write() and looks for the text inside the banner.
        ScriptedGame::write("topBanner/" + name, text);
    }
    void showTotal(bool isEnd) const {
        auto* banner = root()->child<Sprite>("topBanner");
        for (auto [name, isShown] : {std::pair("bonuspin", !isEnd), std::pair("countText", !isEnd),
                                     std::pair("totalwin", isEnd), std::pair("winText", isEnd)}) {
            if (DisplayObject* part = banner ? banner->child(name) : nullptr) part->setVisible(isShown);
        }
    }
    // Keeps the exact value and rounds only the text, so that collect() doesn't add up rounding
    // errors.
    void setWin(double value) {
        _win = value;
        write("winText", NumberUtil::toCurrency(std::round(value)));
    }

    /// Fades the chains and the veil in front of a screen's reels in or out.
    void lock(int screen, bool isLocked, double length) {
        Sprite* its = frame(screen);
        auto* banner = root()->child<Sprite>("topBanner");
        std::vector<DisplayObject*> parts;
        // While the reels exist they are child 1, where build() put them, and the chains begin at
        // 2. A length of 0 comes from onClosed(), after the reels are disposed, so there the
        // chains begin at 1.
        for (size_t i = length > 0 ? 2 : 1; its && i < its->childCount(); ++i) parts.push_back(its->child(i));
        if (DisplayObject* sign = banner ? banner->child(fmt::format("lock{}", screen + 1)) : nullptr)
            parts.push_back(sign);
        for (DisplayObject* part : parts) {
            if (length > 0)
                shown.tween(part, {{"alpha", isLocked ? 1.0 : 0.0}}, {.seconds = length});
            else
                part->setAlpha(isLocked ? 1 : 0);
        }
    }

    // The score is the sum of args(), including the extra prize, and doesn't depend on what the
    // show has counted.
    void settle(bool) override { setScore(int(ArrayUtil::sum(args()))); }

    Script play() override {
        _late.clear();
        _turning = 0;
        showTotal(false);
        setWin(0);
        write("countText", std::to_string(SPINS));
        write("jackpotText", NumberUtil::toCurrency(coins(extra())));
        // Not 0, because lock() would then take the reels for gone and change their alpha too.
        for (int i = 0; i < SCREENS; ++i) lock(i, i > 0, 0.01);
        _screens[0].isOpen = true;
        plan();
        for (int spin = 0; spin < SPINS; ++spin) {
            co_await seconds(2);
            write("countText", std::to_string(SPINS - 1 - spin));
            co_await turn(size_t(spin));
        }
        // Must happen before the test for the jackpot, which counts only screens marked as open.
        for (int screen : _late) unlockChain(screen);
        co_await seconds(2);

        showTotal(true);
        if (std::ranges::all_of(_screens, &Screen::isOpen)) co_await showJackpot();
        co_await collect();
        co_await seconds(2);
    }

    Script turn(size_t spin) {
        Qel::soundManager().play(SoundName::SPIN);
        // Set before the scripts start, since each takes off one when its reels stand still. The
        // loop below checks once per frame until none is left.
        _turning = SCREENS;
        for (size_t i = 0; i < SCREENS; ++i) shown.run(turn(i, spin));
        while (_turning > 0) co_await nextFrame();
        for (Screen& screen : _screens) {
            const std::vector<int>& window = screen.windows[spin];
            for (int cell = 0; cell < CELLS; ++cell) {
                const int symbol = window[size_t(cell)];
                // Coins stay in all later windows, so a cell that already has its sprite is
                // skipped.
                if (symbol == COIN_SYMBOL && !screen.coins[size_t(cell)]) lay(screen, cell);
                if (symbol > COIN_SYMBOL) unlockChain(symbol - COIN_SYMBOL);
            }
        }
    }

    Script turn(size_t screen, size_t spin) {
        Screen& its = _screens[screen];
        co_await its.reels.spin(its.windows[spin], {.after = 2, .step = 0.5, .how = {.slowFactor = 0.5}});
        --_turning;
    }

    void unlockChain(int screen) {
        // Set at once, while the chains still take a second to fade.
        _screens[size_t(screen)].isOpen = true;
        lock(screen, false, 1);
        Qel::soundManager().play("cthulhu_bonus_unlock");
    }

    void lay(Screen& screen, int cell) {
        Ref<Sprite> coin = Qel::uiManager()->createInstance<Sprite>("ui_slot", "bonus_coin");
        // The coin is put over its symbol on the root of the reels and not into a reel, so it
        // stays in place during later spins.
        const Rect place = screen.reels.symbol(cell)->bounds(screen.reels.root());
        coin->setPosition(place.x, place.y);
        writeAmount(*coin, screen.values[size_t(cell)]);
        screen.reels.root()->add(coin);
        screen.coins[size_t(cell)] = coin;
    }

    Script showJackpot() {
        Ref<Sprite> effect = stage("ui_slot", "wineffect");
        Ref<TextField> text(dynamic_cast<TextField*>(effect->child(size_t(1))));
        Qel::soundManager().play("cthulhu_bonus_jackpot");
        co_await tween(0, coins(extra()),
                       [text](double value) {
                           if (text) text->setText(NumberUtil::toCurrency(std::round(value)));
                       },
                       {.seconds = 3});
        co_await tween(effect, {{"alpha", 0}}, {.seconds = 1, .delay = 1});
        effect->dispose();
        // The tween above counts only in the effect's own text. Setting the win here lets
        // collect() go on from this amount.
        setWin(coins(extra()));
        co_await seconds(2);
    }

    Script collect() {
        for (Screen& screen : _screens) {
            // The test for isOpen in the condition skips all cells of a locked screen.
            for (int cell = 0; cell < CELLS && screen.isOpen; ++cell) {
                const Ref<Sprite>& coin = screen.coins[size_t(cell)];
                if (!coin) continue;
                // Cell 13 is column 3, row 2. The symbol under the coin is hidden, or it would
                // show once the coin moves away.
                screen.reels.reel(cell % COLUMNS).hideSymbol(cell / COLUMNS);
                // Measured before the coin changes its parent, then restored by position and
                // scale, so that it doesn't jump: a coin 40 wide on the screen and 80 by itself
                // gets scale 0.5.
                const Rect place = coin->bounds(root());
                root()->add(coin);
                coin->setPosition(place.x, place.y);
                coin->setScale(place.width / coin->ownBounds().width);
                Qel::soundManager().play("cthulhu_bonus_score");
                shown.tween(coin.get(), {{"alpha", 0.4}}, {.seconds = 1});
                // Coins are counted one after another. The goal is computed before the tween
                // starts, so it stays fixed while setWin() changes _win.
                co_await tween(_win, _win + coins(screen.values[size_t(cell)]),
                               [this](double value) { setWin(value); }, {.seconds = 1});
            }
        }
    }

    std::vector<Screen> _screens;
    std::vector<int> _late; ///< screens that no key opens
    int _turning = 0;       ///< screens whose reels still turn
    double _win = 0;        ///< the win on the screen, in coins
};

template Ref<Object> makeTheme<CthulhuGame>(const Value&);

}
