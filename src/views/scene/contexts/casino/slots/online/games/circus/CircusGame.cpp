/*
 * Runs a pick game in which a picked ball is swallowed, reappears on a slide and adds its number
 * to the score. begin() reads the numbers from args(), makes one ball for each and hands their
 * container to offer(). reveal() finds a picked ball's number through the index in its name, then
 * binFor() and roll() choose a bin and a way to it from the table row "routeData". The container
 * fades out while one ball is played and comes back afterwards. _balls and _values must be filled
 * by begin() before reveal() can run.
 */
#include "Qel.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A clown eats the balls that the player picks. Each ball rolls down a slide into a bin, and brings the bin's
/// number times the ball's factor.
///
/// "routeData" has for each number its bins, and for each bin how many ways lead there. A way is a row
/// "ball_<way>_<number>_<bin>", and its bin the child "score_<number>_<bin>".
class CircusGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    static constexpr int BINS = 0, TIMES = 1;

    bool hasSurprise() const override { return false; }
    Point place(const char* row) const {
        const Value its = Qel::getDataRow("ui_bonus", row);
        return {float(its.get<double>("x")), float(its.get<double>("y"))};
    }

    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xCCCC00, .alpha = 2, .blur = 3});
        _balls = make<Sprite>();
        root()->add(_balls);
        keep(_balls);
        _values.clear();
        // The index in a ball's name is its place in _values. reveal() parses it back, so names
        // and list have to grow together.
        for (const Value& value : args().items()) {
            const int index = int(_values.size());
            _values.push_back(int(value.integer()));
            Ref<Sprite> ball = put<Sprite>("ball", _balls.get());
            ball->setName(fmt::format("ball_{}", index));
            if (auto* text = ball->child<TextField>("text")) text->setText(fmt::format("x{}", times(index)));
            tint(*ball, colorOf(index));
        }
        // fidget() loops without end, so it is started in the background. If it were awaited,
        // begin() would not reach arrange().
        for (const char* name : {"hand_left", "hand_right", "eye_left", "eye_right"}) shown.run(fidget(name));
        arrange();
        offer(_balls, "ball_");
        co_return;
    }
    // The factors are found under the number 1 or the string "1", whichever key the table has. A
    // factor below 1 counts as 1, because reveal() divides by the result.
    int times(int ball) const {
        const Value list = _payouts[TIMES].isNone() ? _payouts["1"] : _payouts[TIMES];
        return std::max(1, int(list[ball].integer()));
    }
    // The colors repeat if there are more balls than colors: with 3 colors, ball 4 gets color 1.
    // The lower limit of 1 keeps the modulo from dividing by zero when the list is empty.
    static Value colorOf(int ball) {
        const Value colors = Qel::getDataRow("ui_bonus", "ball_collor");
        return colors[ball % int(std::max<size_t>(colors.size(), 1))];
    }
    // Colors the balls in the row as well as the ball on the slide, so that both look alike. A
    // child that the sprite doesn't have is skipped.
    static void tint(Sprite& ball, const Value& color) {
        for (const char* name : {"image", "movie"}) {
            if (auto* image = ball.child<Image>(name)) image->setColor(Color(toUint32(color)));
        }
    }

    /// Arranges the balls in one row, or in two if there are more than four.
    void arrange() {
        // An odd ball goes to the upper row: of 7 balls, 4 are above and 3 below. Places go by
        // child index and not by name, so a later call with fewer balls closes the gaps.
        const int count = int(_balls->childCount()), below = count > 4 ? count / 2 : 0;
        for (int i = 0; i < count; ++i) {
            const bool isBelow = i >= count - below;
            const int row = isBelow ? below : count - below, column = isBelow ? i - (count - below) : i;
            // A row of n balls begins at 480 - 50n and goes on in steps of 100. Four balls stand
            // at x 280, 380, 480 and 580.
            _balls->child(size_t(i))->setPosition(float(480 - 50 * row + 100 * column), below == 0 ? 300
                                                                                        : isBelow  ? 350
                                                                                                   : 250);
        }
    }

    /// Moves a part of the clown's face now and then.
    Script fidget(std::string name) {
        while (true) {
            Ref<DisplayObject> its(&part(name));
            auto random = [] { return Qel::random().next(); };
            // A hand turns to a random angle around 0. For the eyes this goal is replaced by a
            // point in a box 20 wide and 10 high, so they move but don't turn.
            std::vector<Goal> goals{{"rotation", 0.3 - 0.6 * random()}};
            if (name == "eye_left") goals = {{"x", 338 + 20 * random()}, {"y", 30 + 10 * random()}};
            if (name == "eye_right") goals = {{"x", 441 + 20 * random()}, {"y", 49 + 10 * random()}};
            co_await tween(its, goals, {.seconds = 0.3 + random()});
            co_await seconds(2 * random());
        }
    }
    // Starts the move and returns at once. A caller that needs the mouth in place has to wait by
    // itself.
    void moveMouth(const char* row, double seconds) {
        const Point to = place(row);
        shown.tween(&part("mouth"), {{"x", to.x}, {"y", to.y}}, {.seconds = seconds, .ease = ease::outBounce});
    }

    Script reveal(Ref<DisplayObject> picked, int) override {
        const int index = std::stoi(picked->name().substr(picked->name().find('_') + 1));
        const int value = _values[size_t(index)];
        picked->setFilter({});
        sound("touch");
        // The ball leaves the container before that fades out, otherwise it would fade with the
        // others.
        root()->add(picked);
        shown.tween(_balls.get(), {{"alpha", 0}}, {.seconds = 0.5});
        moveMouth("mouth_open", 0.5);
        co_await seconds(0.5);
        // Scale, x and y need different easing, so they are separate tweens. All take 0.3 seconds,
        // so it is enough to await the last.
        shown.tween(picked.get(), {{"scaleX", 0.6}, {"scaleY", 0.6}}, {.seconds = 0.3});
        shown.tween(picked.get(), {{"x", 380}}, {.seconds = 0.3, .ease = ease::out});
        co_await tween(picked, {{"y", 180}}, {.seconds = 0.3, .ease = ease::outBack});
        moveMouth("mouth_close", 0.2);
        sound("close_mouth");
        shown.tween(picked.get(), {{"alpha", 0}}, {.seconds = 0.3});
        co_await seconds(0.2);
        sound(fmt::format("in{}", 1 + Qel::random().index(4)));
        co_await seconds(1.5);
        picked->dispose();
        // The value already contains the ball's factor, so the bin must show the quotient: a value
        // of 12 on a ball with factor 3 goes to a bin with 4.
        const std::string bin = binFor(value / times(index));
        co_await roll(index, bin);
        co_await showValue(value, Ref(&part("score_" + bin)));
        // If hasArgs() is false, the row of balls stays faded out.
        if (!hasArgs()) co_return;
        arrange();
        co_await tween(_balls, {{"alpha", 1}}, {.seconds = 0.5});
    }

    /// A random bin with this number, as "<number>_<bin>"; any bin if none has it.
    static std::string binFor(int value) {
        const Value all = routes();
        std::string number = fmt::format("{}", value);
        // Takes a random key if the number has no bins. The bin then shows another number, but the
        // score stays right, since showValue() gets the value itself. The table needs at least one
        // entry.
        if (!all.has(number)) number = all.entries()[Qel::random().index(all.size())].key;
        return fmt::format("{}_{}", number, Qel::random().index(all[number].size()));
    }
    static Value routes() { return Qel::getDataRow("ui_bonus", "routeData"); }

    Script roll(int ball, std::string bin) {
        const size_t split = bin.find('_');
        // For "5_2" this reads the count of ways to bin 2 of number 5. With way 0 drawn, the row
        // below is "ball_0_5_2".
        const int ways = int(routes()[bin.substr(0, split)][std::stoi(bin.substr(split + 1))].integer());
        Ref<Sprite> route = put<Sprite>(fmt::format("ball_{}_{}", Qel::random().index(size_t(ways)), bin));
        route->setFilter(make<GlowFilter>(0x000000, 1, 1, 0.2f));
        tint(*route, colorOf(ball));
        if (auto* movie = route->child<Clip>("movie")) shown.scheduler().add(movie);
        sound("down");
        co_await event(*route, SceneEvent::COMPLETE);
        route->dispose();
    }

    // The number grows out of the mouth and is removed before the score counts up, so the new
    // total starts from the score as it stands then.
    Script showValue(int value, Ref<DisplayObject> bin) {
        moveMouth("mouth_open", 0.5);
        bin->setFilter(make<GlowFilter>(0xCCCC00, 2, 3));
        Ref<TextField> number = showNumber(value, part("mouth"));
        number->setScale(0);
        // Sounds 0.2 seconds into the number's second move, since the first one takes 0.3.
        shown.after(0.5, [this] { sound("score"); });
        co_await tween(number, {{"scaleX", 2}, {"scaleY", 2}}, {.seconds = 0.3});
        co_await tween(number, {{"x", 250}, {"y", 180}}, {.seconds = 0.5, .ease = ease::out});
        co_await tween(number, {{"x", 145}, {"y", 139}, {"scaleX", 1}, {"scaleY", 1}},
                       {.seconds = 0.3, .ease = ease::in});
        number->dispose();
        co_await countTo(score() + value, 0.5);
        co_await seconds(0.5);
        bin->setFilter({});
        moveMouth("mouth_close", 0.5);
    }

    Ref<Sprite> _balls;
    std::vector<int> _values; ///< numbers of the balls
};

template Ref<Object> makeTheme<CircusGame>(const Value&);

}
