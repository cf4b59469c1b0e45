/*
 * Plays one bonus round as a single script: play turns the arguments into at most five values,
 * post lets the player choose a window for each, and isGoodNight and share settle what each knight
 * brings. The fights then overlap, and dawn or breakIn closes the night before showTotal raises
 * the score. The window numbers in _posts link these steps: post fills them, play pairs them with
 * the values, and breakIn looks for the gaps. What is started through shown runs beside the
 * script, while co_await holds the script up.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// The player posts a knight for each number behind the windows of a castle. At night the knights fight a
/// succubus.
class SuccubusGame : public PickGame {
    using PickGame::PickGame;
    static constexpr size_t WINDOWS = 5;
    static constexpr float DUSK = 0.55f; ///< opacity of the red sky in the evening and in the morning

    Script play() override {
        std::vector<int> values;
        while (hasArgs()) {
            const int value = int(nextArg());
            // Numbers after the fifth go to the last knight, so the sum is kept: 4, 3, 2, 6, 5, 7
            // become 4, 3, 2, 6, 12.
            if (values.size() < WINDOWS)
                values.push_back(value);
            else
                values.back() += value; // one knight for each window
        }
        // Taken before share changes the values, because showTotal needs the full win.
        const int total = int(ArrayUtil::sum(values));
        putScene("castle");
        put("scorePlate");
        put("scoreField");
        setScore(0);
        shown.run(letDevilsOut());
        // The red of the evening fades out here, and dawn brings it back to the same opacity.
        part("castle/dawn").setAlpha(DUSK);
        fade("castle/dawn", 0, 2);
        colorClouds(0, 50);
        shown.tween(&part("castle/moon"), {{"x", 480}, {"y", -60}}, {.seconds = 60});
        co_await post(values.size());
        if (values.empty()) co_return;

        const bool isGood = isGoodNight(total, values.size());
        share(values, isGood);
        // post returns only when _posts is as long as values, so the index counted from the end
        // stays in range. A value of 0 brings no attack: it belongs to the loser of a bad night,
        // or was a 1 before it was halved.
        for (size_t i = 0; i < _posts.size(); ++i) {
            const int value = values[values.size() - 1 - i]; // the last number's knight fights first
            if (value <= 0) continue;
            // The fight isn't awaited, so the next one can start while this one still runs.
            shown.run(fight(_posts[i], value));
            co_await seconds(0.5 + Qel::random().next());
        }
        // The steps of a fight take 0.9 + 0.2 + 0.7 = 1.8 seconds, so the last one is over before
        // the night ends.
        co_await seconds(3.5);
        if (isGood)
            co_await dawn();
        else
            co_await breakIn();
        co_await showTotal(total);
    }

    /// The score moves under the closing words; after a good night it doubles there.
    Script showTotal(int total) {
        constexpr float SIZE = 1.5f, MIDDLE = 480, HEIGHT = 430;
        co_await seconds(0.5);
        for (const char* name : {"scoreTitle", "scoreText"}) {
            // The closing words were put on the scene later than the score and would otherwise
            // cover it.
            DisplayObject& its = part(name);
            root()->setIndex(&its, root()->childCount() - 1);
            // Each x moves away from the middle by the same factor as the size, so title and
            // number keep their proportions: 400 becomes 480 - 1.5 * 80 = 360.
            shown.tween(&its,
                        {{"x", MIDDLE - SIZE * (MIDDLE - its.x())},
                         {"y", HEIGHT},
                         {"scaleX", its.scaleX() * SIZE},
                         {"scaleY", its.scaleY() * SIZE}},
                        {.seconds = 1});
        }
        co_await seconds(0.4);
        sound("move");
        co_await seconds(0.6);
        // A good night leaves the score short of the total, because share halved the values; a bad
        // one keeps their sum. The bonus picture belongs to the row that dawn puts.
        if (score() < total) {
            sound("add");
            shown.tween(&part("goodEnd/bonus"), {{"y", HEIGHT - 50}}, {.seconds = 0.6, .ease = ease::in});
            fade("goodEnd/bonus", 0, 0.2, 0.5);
            co_await seconds(0.6);
            co_await countTo(total, 1);
        }
        co_await seconds(2);
    }

    /// Colours the clouds: blue in the evening, with another hue the later it gets.
    void colorClouds(double from, double to) {
        auto color = make<ColorMatrixFilter>();
        part("castle/cloud").setFilter(color);
        shown.tween(from, to,
                    [color](double time) {
                        // Starts afresh at each step, so the colour depends on the time alone and
                        // changes don't pile up. A time of 50 shifts the hue by 0.5.
                        color->reset();
                        color->tint(0xC7DBFF);
                        color->adjustHue(float(time / 100));
                    },
                    {.seconds = 2});
    }

    bool isGoodNight(double total, size_t knights) const {
        const Value row = payoutRow();
        // A single knight can't lose, because no other knight could bring his number.
        if (knights < 2) return true;
        // Half the total must reach row[0] for a good night. With a row of 10 and 40, a total of
        // 15 is bad, 30 is left to chance and 40 is good.
        if (2 * row[0].number() > total) return false;
        return total >= row[1].number() || Qel::random().chance(0.5);
    }

    /// Sets what each knight brings. After a good night the total doubles, so each brings half. In a bad one a
    /// knight brings nothing, and the others share his number.
    static void share(std::vector<int>& values, bool isGood) {
        if (isGood) {
            // Integer division drops the odd unit: 7 and 5 become 3 and 2. The closing count still
            // goes up to the full 12.
            for (int& value : values) value /= 2;
            return;
        }
        const size_t loser = Qel::random().index(values.size());
        // Needs at least two values, or others would be 0 and the division below would fail.
        // isGoodNight ensures this by calling any night with fewer knights good.
        const int lost = std::exchange(values[loser], 0), others = int(values.size()) - 1;
        for (size_t i = 0; i < values.size(); ++i) {
            if (i != loser) values[i] += lost / others;
        }
        // The remainder goes to the first knight, or to the second if the first is the loser. With
        // 10, 7, 5 and the second as loser, each other gets 3 and 1 is left over: 14, 0, 8, which
        // is still 22.
        values[loser == 0] += lost % others;
    }

    Script letDevilsOut() {
        constexpr int DEVILS = 5;
        for (int i = 0; i < DEVILS; ++i) {
            shown.run(circle(put("devil", find<Sprite>("castle/background"))));
            co_await seconds(1);
        }
    }
    // Never returns by itself. Each pass picks a new size, side, height and speed, then crosses
    // from beyond one edge to beyond the other, mirrored when flying to the right.
    Script circle(Ref<DisplayObject> devil) {
        auto random = [] { return float(Qel::random().next()); };
        for (;;) {
            const float size = 0.3f + 0.2f * random();
            const bool isLeft = random() > 0.5f;
            devil->setPosition(isLeft ? -160.f : 1120.f, 20 + 100 * random());
            devil->setScaleY(size);
            devil->setScaleX(isLeft ? -size : size);
            co_await tween(devil, {{"x", isLeft ? 1120.0 : -160.0}, {"y", 20 + 100 * random()}},
                           {.seconds = 5 + 5 * random()});
        }
    }

    /// Path of a shadow that a window's light throws on the terrace.
    static std::string shadow(int window, const char* what) {
        return fmt::format("castle/shadow/window_{}/{}", window, what);
    }
    static std::string at(int window, const char* what) {
        return fmt::format("castle/window_{}/{}", window, what);
    }

    Script post(size_t knights) {
        _posts.clear();
        picks().onHover = [](DisplayObject& window, bool isOver) {
            if (auto* light = static_cast<Sprite&>(window).child("light")) light->setVisible(isOver);
        };
        offer(Ref(find<Sprite>("castle")), "window_");
        while (_posts.size() < knights) {
            write("countText", fmt::format("{}", knights - _posts.size()));
            Ref<DisplayObject> picked = co_await picks().among(offered());
            picked->setTouchable(false);
            // Only the last character of the name is read, so window numbers must have a single
            // digit.
            const int window = picked->name().back() - '0';
            _posts.push_back(window);
            sound("show");
            part(at(window, "arrow")).setVisible(false);
            DisplayObject& knight = part(at(window, "knight"));
            knight.setVisible(true);
            knight.setAlpha(0);
            shown.tween(&knight, {{"alpha", 1}}, {.seconds = 0.5});
            fade(shadow(window, "knight"), 0.5, 1);
        }
        write("hintText", "");
        write("countText", "");
        // Windows that nobody chose still show their arrows.
        for (int window = 1; window <= int(WINDOWS); ++window) show({at(window, "arrow").c_str()}, false);
        co_await seconds(0.5);
    }

    /// The succubus flies out of the night and through the window pane.
    Script attack(int window, Ref<DisplayObject> succubus) {
        // The caller owns what follows: the succubus is left at half size in the window, and fight
        // throws her down while breakIn lets her in.
        succubus->alignPivot();
        const Point place = middle(part(at(window, "window")));
        succubus->setPosition(place.x, place.y - 10);
        succubus->setScale(0.1f);
        succubus->setAlpha(0);
        succubus->setRotation(float(0.5 - Qel::random().next()));
        shown.tween(succubus.get(), {{"alpha", 1}}, {.seconds = 0.3});
        co_await tween(succubus, {{"scale", 0.5}, {"rotation", 0}}, {.seconds = 0.9, .ease = ease::in});
        sound("atk");
        show({at(window, "window").c_str(), shadow(window, "window").c_str()}, false);
        show({shadow(window, "broken").c_str()});
        if (auto* broken = find<Clip>(at(window, "broken"))) {
            broken->setVisible(true);
            shown.run(run(Ref(broken)));
        }
    }

    Script fight(int window, int value) {
        Ref<DisplayObject> succubus = put("succubus_atk");
        co_await attack(window, succubus);
        DisplayObject& knight = part(at(window, "knight"));
        const float x = knight.x();
        shown.tween(&part(shadow(window, "knight")), {{"rotation", 0.35}},
                    {.seconds = 0.25, .repeat = 2, .reverse = true});
        co_await tween(Ref(&knight), {{"x", x + 14}, {"y", knight.y() - 40}, {"rotation", 0.35}},
                       {.seconds = 0.2, .ease = ease::out});
        // The jump is over, so y() is 40 above the start and adding 40 puts the knight back where
        // he stood.
        shown.tween(&knight, {{"x", x}, {"y", knight.y() + 40}, {"rotation", 0}}, {.seconds = 0.3});
        shown.run(fly(value, {succubus->x(), succubus->y()}));
        co_await tween(succubus, {{"x", succubus->x() - 40}, {"y", 700}, {"rotation", -3}, {"alpha", 0.4}},
                       {.seconds = 0.7, .ease = ease::in});
        succubus->dispose();
    }

    Script title(const char* row) {
        Ref<DisplayObject> words = put(row);
        words->setAlpha(0);
        co_await tween(words, {{"alpha", 1}}, {.seconds = 0.8});
    }

    Script dawn() {
        shown.tween(&part("castle/dawn"), {{"alpha", DUSK}}, {.seconds = 2});
        colorClouds(50, 0);
        co_await title("goodEnd");
    }

    /// The succubus breaks in at a window without a knight, or at the first if all have one.
    Script breakIn() {
        std::vector<int> open;
        for (int window = 1; window <= int(WINDOWS); ++window) {
            if (!std::ranges::count(_posts, window)) open.push_back(window);
        }
        // With knights at 2 and 4, the choice is between 1, 3 and 5. A knight who brought nothing
        // still counts as a guard.
        const int window = open.empty() ? 1 : open[Qel::random().index(open.size())];
        Ref<DisplayObject> succubus = put("succubus_atk");
        co_await attack(window, succubus);
        sound("fail");
        co_await tween(succubus, {{"x", 480}, {"y", 300}, {"scale", 1}}, {.seconds = 0.8});
        co_await tween(succubus, {{"scale", 2.2}, {"alpha", 0}}, {.seconds = 0.6});
        co_await title("badEnd");
        shown.tween(&part("badEnd/redframe"), {{"alpha", 0.2}}, {.seconds = 0.2, .repeat = 6, .reverse = true});
    }

    std::vector<int> _posts; ///< numbers of the windows, in the order in which they were chosen
};

// The class is visible in this .cpp only, so makeTheme has to be instantiated for it here.
template Ref<Object> makeTheme<SuccubusGame>(const Value&);

}
