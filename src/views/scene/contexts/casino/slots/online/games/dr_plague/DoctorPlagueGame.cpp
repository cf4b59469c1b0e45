/*
 * Runs a bonus in which coins are tossed once for each step of a ladder of multipliers, and the
 * coins that match a step are collected and paid at the end. The play script prepares the layout,
 * lays the coins and then repeats a call and a step until the server's numbers or the ladder run
 * out. The outcome comes from the numbers alone; the player's call only decides which side the
 * winning coins show. Each step appends its count to paid, which addUp later turns into the score.
 * The coins and their cells are kept in two lists that have to shrink together.
 */
#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Each number of the server's list is a coin, which lies where a bonus symbol was. The player calls alive or
/// dead on each step of a ladder, and all coins are tossed. Coins with the step's number show the side that was
/// called.
class DoctorPlagueGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 1); }

private:
    struct Coin {
        int cell;
        // The side that shows now; toss needs it to choose the animation that starts from that
        // side.
        bool isAlive;
        Ref<Clip> clip;
    };

    // Finds a numbered part of the layout, counting steps from 1, so "payText" with step 2 is
    // payText2. A null group searches the root itself. A part that is missing or of another type
    // throws, so callers can use the reference without a check.
    template <typename T = DisplayObject>
    T& part(const char* group, const char* name, size_t step) const {
        Sprite* in = group ? root()->child<Sprite>(group) : root();
        T* found = in ? in->child<T>(fmt::format("{}{}", name, step)) : nullptr;
        if (!found) throw std::runtime_error(fmt::format("no {}{} in the bonus game's layout", name, step));
        return *found;
    }
    kit::Button& button(const char* name) const { return *root()->child<kit::Button>(name); }
    Value ladder() const { return _payouts["score"]; }

    Script play() override {
        const size_t steps = ladder().size();
        prepare(steps);
        layCoins();
        shown.after(1, [this] { light(1, true); }); // a call counts from the beginning, so only the light waits
        std::vector<int> paid;
        // The length of paid is the number of steps done. The numbers may run out first: with a
        // list of 2, 2 and a ladder of 2, 3, 5 the game ends after one step.
        while (hasArgs() && paid.size() < steps) {
            // Both are enabled again each time, because a step disables the button that was not
            // called.
            for (const char* name : {"aliveButton", "deadButton"}) button(name).setEnabled(true);
            Ref<DisplayObject> call =
                co_await picks().among({Ref(&button("aliveButton")), Ref(&button("deadButton"))});
            co_await step(call->name() == "aliveButton", paid);
            // The step has just added its count, so paid.size() is now the number of the step that
            // was played and one more is the next.
            light(paid.size(), false);
            if (hasArgs() && paid.size() < steps) light(paid.size() + 1, true);
        }
        co_await seconds(2);
        co_await addUp(paid);
    }

    void prepare(size_t steps) {
        root()->setAlpha(1);
        for (const char* name : {"winGroup", "shareButton", "collectButton"})
            if (DisplayObject* object = root()->child(name)) object->setVisible(false);
        for (size_t step = 1; step <= steps; ++step) {
            // Parts count from 1 but the ladder from 0, hence the step - 1.
            part<TextField>("scoreGroup", "payText", step)
                .setText(fmt::format("x{:.0f}", ladder()[step - 1].number()));
            auto& count = part<TextField>("countGroup", "countText", step);
            count.setText("0");
            count.setVisible(false);
            light(step, false);
        }
        DisplayObject& group = *root()->child("scoreGroup");
        Ref<Clip> banner = Qel::uiManager()->createInstance<Clip>("ui_slot", "banner_mc");
        banner->setPosition(group.x(), group.y());
        banner->setLoop(false);
        Qel::scheduler().add(banner.get());
        root()->insert(1, banner);
        keep(banner);
        for (const char* name : {"scoreGroup", "callGroup", "aliveButton", "deadButton"}) {
            DisplayObject* object = root()->child(name);
            object->setVisible(true);
            object->setAlpha(0);
            shown.tween(object, {{"alpha", 1}}, {.seconds = 1, .delay = 1});
        }
    }

    void light(size_t step, bool isOn) {
        auto& clip = part<Clip>("frameGroup", "frameClip", step);
        clip.setVisible(isOn);
        if (isOn) {
            clip.setAlpha(0);
            clip.play();
            // A frame clip is scheduled only while it is lit; the other branch takes it out again.
            Qel::scheduler().add(&clip);
            shown.tween(&clip, {{"alpha", 1}}, {.seconds = 0.5});
        } else {
            clip.stop();
            Qel::scheduler().remove(&clip);
        }
    }

    // --- coins

    /// Lays the coins on the symbols that have won, and on others if there are more numbers.
    void layCoins() {
        _coins.clear();
        _cells.clear();
        if (result() && !result()->bingos().empty()) _cells = result()->bingos()[0]->winLine;
        const size_t room = size_t(Qel::helperSetting().reelCount());
        // Extra cells are drawn at random until there is one coin per number: five numbers and
        // three winning symbols add two cells. The limit of the reel count keeps the loop finite,
        // since cells may not repeat and would otherwise run out.
        while (_cells.size() < std::min(args().size(), room)) {
            const int cell = int(Qel::random().index(room));
            if (std::ranges::count(_cells, cell) == 0) _cells.push_back(cell);
        }
        for (int cell : _cells) {
            _coins.push_back({cell, true, {}});
            toss(_coins.back(), true);
        }
    }

    void toss(Coin& coin, bool isAlive) {
        // The clip depends on the old and the new side: 1 is alive to alive, 2 alive to dead, 3
        // dead to dead and 4 dead to alive. It must be chosen before isAlive is overwritten.
        const int row = coin.isAlive ? (isAlive ? 1 : 2) : (isAlive ? 4 : 3);
        coin.isAlive = isAlive;
        if (coin.clip) coin.clip->dispose();
        coin.clip = Qel::uiManager()->createInstance<Clip>("ui_slot", fmt::format("coin_mc{}", row));
        root()->add(coin.clip);
        keep(coin.clip);
        const Point place = placeOf(coin.cell);
        coin.clip->setPosition(place.x, place.y);
        coin.clip->setWidth(100);
        coin.clip->setHeight(100);
        coin.clip->setLoop(false);
        Qel::scheduler().add(coin.clip.get());
        shown.after(0.2, [this] { sound("bonus_coin_animation"); });
    }

    Point placeOf(int cell) const {
        auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
        DisplayObject* symbol = machine ? machine->reelsContext()->getReelSymbol(cell) : nullptr;
        // Without a machine or symbol the coin lies at the origin.
        if (!symbol) return {};
        // if the machine was closed for the bonus game, the bounds are in the design's space
        const Rect bounds = symbol->bounds(nullptr);
        return symbol->stage() ? root()->globalToLocal({bounds.x, bounds.y}) : Point{bounds.x, bounds.y};
    }

    // --- the ladder

    Script step(bool isAlive, std::vector<int>& paid) {
        button(isAlive ? "deadButton" : "aliveButton").setEnabled(false);
        sound("bonus_click");
        const size_t number = paid.size() + 1;
        const double multiplier = ladder()[number - 1].number();
        int count = 0;
        // Takes only the numbers at the front, so the list has to follow the order of the ladder.
        // For a ladder of 2, 3, 5 and a list of 2, 2, 5 the counts are 2, 0 and 1.
        for (; hasArgs() && args()[0].number() == multiplier; ++count) nextArg();
        // A step without coins is recorded as 0 too, so that an index in paid always matches its
        // step.
        paid.push_back(count);

        // Shuffling makes the first cells a random choice of winners. The count is capped below in
        // case it exceeds the coins left on the board.
        _cells = ArrayUtil::shuffle(_cells, Qel::random());
        const std::vector<int> pays(_cells.begin(),
                                    _cells.begin() + std::min<ptrdiff_t>(count, std::ssize(_cells)));
        // Winners get the called side and the others the opposite one. If dead is called, a winner
        // gives true == false, which is dead, and a loser false == false, which is alive.
        for (Coin& coin : _coins) toss(coin, (std::ranges::count(pays, coin.cell) > 0) == isAlive);
        co_await seconds(2);
        // Started without waiting: the flight lasts as long as the one-second pause below, so the
        // count appears as the coins arrive.
        if (count > 0) shown.run(collect(pays, number));
        co_await seconds(1);
        if (count > 0) {
            auto& text = part<TextField>("countGroup", "countText", number);
            text.setText(std::to_string(count));
            text.setVisible(true);
            sound("bonus_score");
        }
    }

    Script collect(std::vector<int> cells, size_t step) {
        sound("bonus_coin_fly");
        const Rect goal = part("countGroup", "countText", step).bounds(root());
        const double x = std::trunc(goal.x + goal.width / 2), y = std::trunc(goal.y + goal.height / 2);
        std::vector<Ref<Clip>> flying;
        for (int cell : cells) {
            auto coin = std::ranges::find(_coins, cell, &Coin::cell);
            if (coin == _coins.end()) continue;
            // The extra reference keeps the clip for the flight after its coin is erased. Coin and
            // cell leave their lists together, so later steps neither toss nor choose them.
            flying.push_back(coin->clip);
            _coins.erase(coin);
            std::erase(_cells, cell);
        }
        for (const auto& coin : flying) {
            shown.tween(coin.get(), {{"scaleX", 0.1}, {"scaleY", 0.1}}, {.seconds = 1});
            // Different easing for x and y bends the path into a curve.
            shown.tween(coin.get(), {{"x", x}}, {.seconds = 1, .ease = ease::inBack});
            shown.tween(coin.get(), {{"y", y}}, {.seconds = 1, .ease = ease::outBack});
        }
        co_await seconds(1);
        for (const auto& coin : flying) coin->dispose();
    }

    // --- the result

    Script addUp(std::vector<int> paid) {
        sound("bonus_end");
        for (const char* name : {"callGroup", "aliveButton", "deadButton"}) fade(name, 0, 1);
        Ref<Sprite> panel(root()->child<Sprite>("winGroup"));
        Ref<TextField> text(panel->child<TextField>("winText"));
        text->setText("0");
        panel->setVisible(true);
        panel->setAlpha(0);
        shown.tween(panel.get(), {{"alpha", 1}}, {.seconds = 1});
        co_await seconds(1);
        for (size_t step = 1; step <= paid.size(); ++step) {
            // A step that won nothing has no chip to send.
            if (paid[step - 1] == 0) continue;
            shown.run(flyChip(step, paid[step - 1], panel, text));
            // Covers the chip's one-second flight and the half second of counting, so one chip's
            // sum is finished before the next one starts.
            co_await seconds(1.5);
        }
        shown.tween(text.get(), {{"scale", 1.35}},
                    {.seconds = 0.5, .ease = ease::out, .repeat = 2, .reverse = true});
        co_await seconds(2);
        co_await tween(Ref(root()), {{"alpha", 0}}, {.seconds = 1});
    }

    Script flyChip(size_t step, int count, Ref<Sprite> panel, Ref<TextField> text) {
        Ref<Sprite> chip(&part<Sprite>(nullptr, "score", step));
        const Point home{chip->x(), chip->y()};
        chip->child<TextField>("payText")->setText(part<TextField>("scoreGroup", "payText", step).text());
        chip->child<TextField>("countText")->setText(std::to_string(count));
        chip->setVisible(true);
        const Rect from = chip->bounds(root());
        // Centres the chip on the panel's position whatever its pivot, by taking off the offset of
        // its bounds and half their size. A chip at x 100 with bounds from 90 and a width of 60
        // goes to 400 + 10 - 30 = 380 for a panel at 400, so its bounds run from 370 to 430.
        co_await tween(chip,
                       {{"x", panel->x() - (from.x - home.x) - from.width / 2},
                        {"y", panel->y() - (from.y - home.y) - from.height / 2}},
                       {.seconds = 1, .ease = ease::out});
        chip->setVisible(false);
        // Put back where it started, now hidden, so the layout is left as it was found.
        chip->setPosition(home);
        const int before = score();
        // The score rises at once and only the text counts up; three coins on a step of 5 add 15.
        setScore(before + int(ladder()[step - 1].number()) * count);
        co_await tween(before, score(),
                       [text](double value) { text->setText(NumberUtil::toCurrency(std::trunc(value), "")); },
                       {.seconds = 0.5});
    }

    void onClosed() override {
        // Lets go of the clips that were never collected.
        _coins.clear();
        PickGame::onClosed();
    }

    std::vector<Coin> _coins; ///< coins that are still on the board
    // Shuffled at each step, so the order differs from that of _coins and coins have to be looked
    // up by cell.
    std::vector<int> _cells;  ///< cells of _coins
};

template Ref<Object> makeTheme<DoctorPlagueGame>(const Value&);

}
