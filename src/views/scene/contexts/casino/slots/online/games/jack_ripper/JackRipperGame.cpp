/*
 * Plays out a plan of levels, spins and cards that is drawn up before the first spin, and ends
 * with a choice of posters if the last level was passed. play() walks through the plan and hands
 * each window of cells to spin(), which stops the reels on it and runs turnOver() for the cells
 * with a card. From there fly() carries clues to the bar and numbers to the total, and the
 * counters change when the copies land. The waits in spin() are matched to these animations, so
 * their lengths belong together.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Json.h"
#include "base/Random.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/CoinGame.h"
#include "views/scene/contexts/casino/slots/online/games/GameReels.h"
#include "views/scene/contexts/casino/slots/online/games/jack_ripper/CluePlan.h"

#include <span>

namespace dunmire {

/// Cards are turned over, and some hide a clue. Five clues lead to the next level, and after the last one to a
/// wanted man with a jackpot on his head.
class JackRipperGame : public CoinGame {
    using CoinGame::CoinGame;
    // Five columns of three rows make up the 15 cells of a window.
    static constexpr int COLUMNS = 5, WINDOW_SECONDS = 3;
    // In the order of the "jp" payouts and of the colours in pickWanted(), as one index serves for
    // all three.
    static constexpr const char* JACKPOTS[] = {"mini", "minor", "major", "mega", "grand"};
    using Card = CluePlan::Card;

    // The callback is ignored; the only choice in this game, that of the posters, is made
    // automatically.
    void test(std::function<void()>) override { picks().playAlone(shown); }

    void onCreated() override {
        CoinGame::onCreated();
        _reels.build("ui_slot", "bonus_reels", *root());
        // Symbol 1 is a card lying face down and 0 an empty cell, the same two ids that spin()
        // puts on the strips.
        _reels.dress = [](Sprite& card, int id, const Value&) { turnDown(card, id > 0); };
        _reels.onStop = [this](int) { sound("bonus_choose"); };
        write("bar/needCountText", std::to_string(CluePlan::CLUES));
        picks().setGlow({.color = 0xFF0000, .alpha = 1, .blur = 7});
    }
    void onOpened() override {
        _reels.listen(shown);
        CoinGame::onOpened();
    }
    void onDisposed() override {
        _reels.dispose();
        CoinGame::onDisposed();
    }
    const char* sign() const override { return ""; }

    double jackpot(int index) const { return _payouts["jp"][index].number(); }
    // In seven of ten cases the last number becomes one of the jackpots, picked at random. It is
    // paid as the jackpot only if it comes after the third passed level.
    void rehearse(std::vector<double>& values) override {
        if (!values.empty() && Qel::random().chance(0.7))
            values.back() = jackpot(int(Qel::random().index(_payouts["jp"].size())));
    }

    // Puts a card back to its closed look. turnOver() fades the closed side to nothing and fly()
    // hides the number and the clue, so both visibility and alpha have to be reset before the card
    // is used again.
    static void turnDown(Sprite& card, bool isThere) {
        card.setVisible(isThere);
        for (auto [name, isShown] : {std::pair("symbol_open", false), std::pair("symbol_close", true),
                                     std::pair("magnifier", false), std::pair("scoreText", false)}) {
            if (DisplayObject* part = card.child(name)) {
                part->setVisible(isShown);
                part->setAlpha(1);
            }
        }
    }

    // The red bar is stretched to the share of clues found: two of five give a scale of 0.4.
    void setClues(int count) {
        _clues = count;
        write("bar/countText", std::to_string(count));
        shown.tween(&part("bar/bonus_bar_red"), {{"scaleX", double(count) / CluePlan::CLUES}},
                    {.seconds = 0.5});
    }
    void addToTotal(double coins) {
        Qel::soundManager().play(SoundName::MONEY_ADD);
        shown.after(0.5, [] { Qel::soundManager().stop(SoundName::MONEY_ADD); });
        // The sum is raised at once and only its display runs after it. When several numbers land
        // together, each adds to the full sum, and the last count ends on the right total.
        _won += coins;
        shown.tween(total(), _won, [this](double value) { setTotal(value); }, {.seconds = 0.5});
    }

    // --- the game

    /// Prints the plan to the developer console: the cards of each level, then their cells in each spin. A card
    /// with a clue is printed with 1000 added.
    static Value told(std::span<const Card> cards) {
        Value values = Value::list();
        for (const Card& card : cards) values.push(card.value + (card.hasClue ? 1000 : 0));
        return values;
    }
    static void tell(const CluePlan& plan) {
        Value scores = Value::list(), levels = Value::list();
        for (const auto& level : plan.levels) {
            Value spins = Value::list();
            for (const auto& spin : level.spins) spins.push(told(spin));
            scores.push(told(level.cards));
            levels.push(spins);
        }
        // The jackpot is printed as one more level that holds a single number.
        if (plan.jackpot > 0) {
            scores.push(Value::list({plan.jackpot}));
            levels.push(Value::list({plan.jackpot}));
        }
        Console::println("level scores=" + toJson(scores));
        Console::println("spin Result=" + toJson(levels));
    }

    Script play() override {
        for (size_t i = 0; i < std::size(JACKPOTS); ++i)
            write(std::string(JACKPOTS[i]) + "Text", NumberUtil::toCurrency(amount(jackpot(int(i)))));
        Console::println(toJson(args()));
        _won = 0;
        setClues(0);
        _reels.redress([] { return 0; });
        write("levelText", "1");
        write("freespinText", std::to_string(CluePlan::SPINS));
        sound("bonus_start");
        co_await announceStart(CluePlan::SPINS, "ui_freespin_starting");

        // The whole course is fixed here. The spins and the posters only show it, and no pick
        // changes the amount.
        const CluePlan plan = planClues(values(), Qel::random());
        tell(plan);
        for (size_t level = 0; level < plan.levels.size(); ++level) {
            write("levelText", std::to_string(level + 1));
            if (level > 0) co_await announceLevel();
            // A level plays its five spins to the end, even if the fifth clue turns up earlier.
            for (int spin = 0; spin < CluePlan::SPINS; ++spin) {
                // The text shows the spins still to come, from 4 down to 0.
                write("freespinText", std::to_string(CluePlan::SPINS - 1 - spin));
                co_await this->spin(plan.levels[level].spins[size_t(spin)]);
            }
        }
        // The plan has at least one level, so back() is valid. Its last level is passed only if it
        // is the third, because a list that ends sooner closes with a failed one.
        if (plan.levels.back().isPassed) co_await pickWanted(plan.jackpot);
    }

    Script spin(CluePlan::Window cards) {
        constexpr int FACE_DOWN = 25, EMPTY = 33;
        // A strip has 58 symbols, 25 cards and 33 empty cells, and is shuffled anew for each
        // column. It is only what rolls past; the window below sets where the reels stop.
        std::vector<int> strip(FACE_DOWN, 1), window;
        strip.resize(FACE_DOWN + EMPTY, 0);
        for (int column = 0; column < COLUMNS; ++column)
            _reels.reel(column).setReelSymbols(ArrayUtil::shuffle(strip, Qel::random()));
        for (const Card& card : cards) window.push_back(card.value > 0);
        Qel::soundManager().play(SoundName::SPIN);
        co_await _reels.spin(window, {.after = 2});
        co_await seconds(0.5);
        Console::println("Spin Complete");
        for (int cell = 0; cell < CluePlan::CELLS; ++cell) {
            if (cards[size_t(cell)].value > 0) shown.run(turnOver(cell, cards[size_t(cell)]));
        }
        // The cards are turned over side by side and not awaited. A clue takes the longest: 2
        // seconds on its card, 1.5 in flight and 0.3 to fade, 3.8 in all, so it is gone before the
        // reels move again.
        co_await seconds(4);
    }

    Script turnOver(int cell, Card its) {
        Ref<Sprite> card(_reels.symbol(cell));
        if (!card) co_return;
        // Makes a part of the card grow to full size while it jumps: it moves to y 0 between 0.3
        // and 0.8 seconds and is back at its old height at 1.3. Returns null if the card has no
        // such part.
        auto appear = [this, &card](const char* name) {
            Ref<DisplayObject> thing(card->child(name));
            if (!thing) return thing;
            const float y = thing->y();
            thing->setVisible(true);
            thing->setScale(0);
            shown.tween(thing.get(), {{"scaleX", 1}, {"scaleY", 1}}, {.seconds = 1, .ease = ease::in});
            shown.tween(thing.get(), {{"y", 0}}, {.seconds = 0.5, .ease = ease::in, .delay = 0.3});
            shown.tween(thing.get(), {{"y", y}}, {.seconds = 0.5, .ease = ease::out, .delay = 0.8});
            return thing;
        };
        if (DisplayObject* open = card->child("symbol_open")) {
            open->setVisible(true);
            open->setAlpha(0);
            shown.tween(open, {{"alpha", 1}}, {.seconds = 0.5});
        }
        if (DisplayObject* closed = card->child("symbol_close"))
            shown.tween(closed, {{"alpha", 0}}, {.seconds = 0.55});
        // The text is set before the number appears, and fly() later copies it to the flying
        // score.
        if (auto* text = card->child<TextField>("scoreText"))
            text->setText(NumberUtil::toShortString(amount(its.value), {.divisor = 3}));
        Ref<DisplayObject> number = appear("scoreText"), clue = its.hasClue ? appear("magnifier") : nullptr;
        co_await seconds(0.2);
        Qel::soundManager().play("casino_click");
        co_await seconds(1.8);
        // The count is read on landing, not here, so clues from several cards of one spin are
        // added one after the other.
        if (clue)
            shown.run(fly(clue, "flying_clue", "bar/bonus_magnifier", 1.5, [this] { setClues(_clues + 1); }));
        const double coins = amount(its.value);
        if (number)
            shown.run(fly(number, "flying_score", "winText", 0.5, [this, coins] { addToTotal(coins); }));
    }

    /// A copy of an object flies, so that the object itself stays on its card.
    Script fly(Ref<DisplayObject> thing, std::string row, std::string to, double length,
               std::function<void()> arrive) {
        // The original is hidden but stays in place, so its bounds can still be measured below.
        thing->setVisible(false);
        Ref<Sprite> copy = stage("ui_slot", row);
        if (auto* text = copy->child<TextField>("scoreText"); text && dynamic_cast<TextField*>(thing.get()))
            text->setText(static_cast<TextField*>(thing.get())->text());
        // The card and the goal have different parents, so both are measured in the root's
        // coordinates.
        const Rect from = thing->bounds(root()), goal = part(to).bounds(root());
        copy->setPosition(from.x + from.width / 2, from.y + from.height / 2);
        co_await tween(
            copy,
            {{"x", goal.x + goal.width / 2}, {"y", goal.y + goal.height / 2}, {"scaleX", 0.5}, {"scaleY", 0.5}},
            {.seconds = length, .ease = ease::out});
        // Called before the fade, so the counter moves as the copy lands and not when it has
        // vanished.
        arrive();
        co_await tween(copy, {{"alpha", 0}}, {.seconds = 0.3});
        copy->dispose();
    }

    /// Shows on a panel the seconds until it closes, then removes the panel.
    Script countDown(Ref<Sprite> window) {
        // Panels differ in the name of their text: closeTimeText is preferred and countText is the
        // fallback. If neither exists the panel still stays for the full time.
        Ref<TextField> text(
            window->child<TextField>(window->child("closeTimeText") ? "closeTimeText" : "countText"));
        co_await tween(WINDOW_SECONDS, 0,
                       [text](double left) {
                           // Rounded up, so 2.4 seconds left show as 3, and 0 comes only at the
                           // very end.
                           if (text) text->setText(std::to_string(int(std::ceil(left))));
                       },
                       {.seconds = WINDOW_SECONDS});
        window->dispose();
    }

    Script announceLevel() {
        // Clues do not carry over; the new level starts again from an empty bar.
        setClues(0);
        Ref<Sprite> window = stage("ui_extra_freespin");
        if (auto* text = window->child<TextField>("countText")) text->setText(std::to_string(CluePlan::SPINS));
        sound("bonus_start");
        co_await countDown(window);
    }

    // --- the wanted man, who shows the same jackpot whichever poster is picked

    Script pickWanted(double value) {
        constexpr Point PLACES[] = {{120, 130}, {383, 130}, {646, 130}, {252, 380}, {513, 380}};
        // With jackpots of 10, 20, 50, 100 and 500, a value of 60 gives index 2. A value below the
        // smallest stays at index 0, so the tables below can be read without a check.
        int index = 0;
        for (size_t i = 0; i < std::size(JACKPOTS); ++i) {
            if (jackpot(int(i)) <= value) index = int(i); // the largest jackpot that the value reaches
        }
        stage("ui_slot", "wanted_shade");
        std::vector<Ref<DisplayObject>> posters;
        for (size_t i = 0; i < std::size(PLACES); ++i) {
            auto poster = Qel::uiManager()->createInstance<Sprite>("ui_slot", "bonus_wanted");
            root()->add(poster);
            keep(poster);
            if (auto* man = poster->child<Clip>("wanted")) man->setCurrentFrame(int(i));
            if (DisplayObject* prize = poster->child("jackpot")) prize->setVisible(false);
            poster->setPosition(PLACES[i]);
            poster->setScale(2);
            poster->setAlpha(0);
            poster->setTouchable(false);
            // The posters start 0.3 seconds apart, the first after 0.3 and the last after 1.5.
            // Each becomes touchable when its own entry ends.
            shown.tween(
                poster.get(), {{"alpha", 1}, {"scaleX", 0.8}, {"scaleY", 0.8}},
                {.seconds = 1, .ease = ease::in, .delay = 0.3 * double(i + 1), .onComplete = [this, poster] {
                     sound("bonus_choose");
                     poster->setTouchable(true); // posters can be picked while later ones still appear
                 }});
            posters.push_back(poster);
        }
        Ref<DisplayObject> picked = co_await picks().among(posters);
        sound("bonus_choose");
        auto& poster = static_cast<Sprite&>(*picked);
        if (DisplayObject* mark = poster.child("mark")) mark->setVisible(false);
        if (auto* prize = poster.child<Clip>("jackpot")) {
            // The prize frame comes from the value and not from the poster, and is set before the
            // prize fades in.
            prize->setCurrentFrame(index);
            prize->setVisible(true);
            prize->setAlpha(0);
            shown.tween(prize, {{"alpha", 1}}, {.seconds = 1, .delay = 0.5});
        }
        // The others only fade here. They are disposed of at the end, together with the picked
        // one.
        for (const auto& other : posters) {
            if (other != picked) shown.tween(other.get(), {{"alpha", 0}}, {.seconds = 1});
        }
        co_await tween(picked, {{"x", 370}, {"y", 0}, {"scaleX", 0.9}, {"scaleY", 0.9}}, {.seconds = 1});

        constexpr uint32_t COLORS[] = {0x47F0E2, 0x7FE031, 0xCA32C3, 0xFFA106, 0xFF0D0B};
        Ref<Sprite> window = stage("ui_bonus_jackpot");
        window->setAlpha(0);
        shown.tween(window.get(), {{"alpha", 1}}, {.seconds = 1});
        if (auto* text = window->child<TextField>("jpText")) {
            text->setText(NumberUtil::toCurrency(amount(value), ""));
            text->setColor(COLORS[index]);
        }
        // The last entry of the jackpots has a sound of its own, and the other four share one.
        sound(index + 1 == int(std::size(JACKPOTS)) ? "bonus_prize_grand" : "bonus_prize_other");
        // Waits until the panel has counted down and removed itself, so the picked poster stays in
        // view behind it.
        co_await countDown(window);
        for (const auto& its : posters) its->dispose();
    }

    GameReels _reels;
    // Clues found in the current level.
    int _clues = 0;
    double _won = 0; ///< total of the cards, in coins
};

template Ref<Object> makeTheme<JackRipperGame>(const Value&);

}
