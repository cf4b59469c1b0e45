/*
 * Runs a pick game in which the sea scrolls up behind a diving submarine and a claw then fetches
 * the boxes that are picked. begin() prepares the scene and offers the boxes, reveal() brings one
 * value at a time from the claw to the score, and showOthers() puts numbers on the boxes that are
 * left. Animations that may overlap run in `shown`, while awaited ones set the order. onClosed()
 * puts the moved parts back, because the next game starts from the same scene.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "simulation/BonusDraw.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/BaseAction.h"

#include <numbers>

namespace dunmire {

/// A submarine dives to the bottom of the sea, and its claw fetches boxes.
class AbyssGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 4); }

private:
    static constexpr float DEPTH = 640; ///< of the sea's bottom, below the surface
    static constexpr Point REST{540, 100}, FULCRUM{600, 100};

    // Whatever is added to this sprite scrolls with it, which is why the boxes and their numbers
    // become its children.
    Sprite& sea() const { return *root()->child<Sprite>("background"); }
    Clip& claw() const { return *root()->child<Sprite>("clipSprite")->child<Clip>("clip"); }
    bool hasSurprise() const override { return false; }

    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xFFFF00, .blur = 7});
        // reverse the server's list, because its last number comes first
        Value list = args();
        for (int i = 0, j = int(list.size()) - 1; i < j; ++i, --j) {
            const Value first = list[i];
            list.set(size_t(i), list[j]);
            list.set(size_t(j), first);
        }
        // One pick for each number in the list; reveal() counts down from here.
        setChance(int(list.size()));
        Ref<Sprite> boxes = put<Sprite>("box");
        for (int i = 0; i < 10; ++i) {
            Ref<DisplayObject> box(boxes->child(fmt::format("box{}", i)));
            // Moved out of their container, the boxes rise with the sea and outlast the container,
            // which is disposed below.
            sea().add(box);
            _boxes.push_back(box);
        }
        boxes->dispose();
        showPanel(false);
        sound("open");
        // The scroll is not awaited. It is over after 4 seconds and the dive after 4.5, so the sea
        // is at rest when the boxes are offered.
        for (const char* deep : {"background", "mask"})
            shown.tween(root()->child(deep), {{"y", -DEPTH}}, {.seconds = 2, .delay = 2});
        co_await dive(Ref<DisplayObject>(root()->child("sub")));

        if (auto* bubble = sea().child<BaseAction>("bubble")) bubble->start();
        claw().setPosition(REST);
        updatePole();
        showPanel(true);
        shown.run(showFish());
        offer(Ref<Sprite>(&sea()), "box");
    }

    // Crosses the scene three times: to the left, to the right and to the left again. A negative x
    // scale mirrors the submarine for the way to the right. Height and scale jump at the far ends,
    // at x -400 and 1400.
    Script dive(Ref<DisplayObject> sub) {
        sub->setScaleX(0.75f);
        co_await tween(sub, {{"x", -400}, {"y", 500}}, {.seconds = 1, .delay = 0.5});
        sub->setScaleX(-0.75f);
        sub->setY(400);
        co_await tween(sub, {{"x", 1400}, {"y", 300}, {"scaleX", -0.9}, {"scaleY", 0.9}},
                       {.seconds = 1, .delay = 0.5});
        sub->setScaleX(0.9f);
        sub->setY(0);
        co_await tween(sub, {{"x", 380}, {"y", 0}, {"scaleX", 1}, {"scaleY", 1}}, {.seconds = 1, .delay = 0.5});
    }

    void showPanel(bool isShown) {
        for (const char* part : {"score", "scoreText", "chanceText", "clipSprite"})
            root()->child(part)->setVisible(isShown);
    }
    void setChance(int value) {
        _chance = value;
        root()->child<TextField>("chanceText")->setText(std::to_string(value));
    }

    /// Moves the pole to the claw, and turns it towards the fulcrum.
    void updatePole() {
        DisplayObject& pole = *root()->child<Sprite>("clipSprite")->child("pole");
        pole.setPosition(claw().x() + claw().width() / 2, claw().y() + 20);
        // acos() cannot tell above from below, so the angle holds for a pole below the fulcrum; at
        // REST the pole's y is 120 against 100. Straight below, the cosine is 0 and the rotation
        // -pi. The clamp keeps a rounding error from turning acos() into NaN, and a distance of 0
        // counts as straight below.
        const float way = std::hypot(pole.x() - FULCRUM.x, pole.y() - FULCRUM.y);
        const float cosine = way > 0 ? std::clamp((FULCRUM.x - pole.x()) / way, -1.f, 1.f) : 0;
        pole.setRotation(-std::numbers::pi_v<float> / 2 - std::acos(cosine));
    }
    // The pole is a sibling of the claw and not its child, so each update of the tween has to move
    // it too.
    Script moveClaw(double x, double y, double seconds) {
        co_await tween(Ref(&claw()), {{"x", x}, {"y", y}},
                       {.seconds = seconds, .onUpdate = [this] { updatePole(); }});
    }

    Script reveal(Ref<DisplayObject> box, int value) override {
        sound("box");
        // The box leaves the sea for the root, just beneath the claw's sprite so that the claw
        // covers it. The sea stands at -DEPTH, so a box at y 1000 in it has to be at 360 here to
        // stay in place.
        root()->insert(size_t(root()->indexOf(root()->child("clipSprite"))), box);
        box->setY(box->y() - DEPTH);
        claw().setPosition(REST);
        updatePole();
        claw().setCurrentFrame(0);
        sound("pick_up");
        co_await moveClaw(box->x() - 15, box->y() - 120, 1);
        shown.tween(&claw(), {{"currentFrame", 5}}, {.seconds = 0.5});
        // Leaves the half second of claw animation time to end before the claw goes down.
        co_await seconds(0.7);
        co_await moveClaw(claw().x(), claw().y() + 30, 0.3);

        shown.run(showValue(value, {box->x() + 50, box->y()}));
        claw().setCurrentFrame(6);
        // After going down by 30 the claw is 15 left of the box and 90 above it. (555, 190) lies
        // just as far from REST, so the two tweens of one second keep the box in the claw.
        shown.tween(box.get(), {{"x", 555}, {"y", 190}}, {.seconds = 1});
        co_await moveClaw(REST.x, REST.y, 1);

        shown.tween(&claw(), {{"currentFrame", 9}}, {.seconds = 0.5});
        setChance(_chance - 1);
        // Not awaited: the box needs 2 seconds to reach the score, but the next pick may begin
        // after one.
        shown.run(store(box, value));
        // the last box is stored before the others open
        co_await seconds(hasArgs() ? 1 : 2);
    }

    Script showValue(int value, Point at) {
        Ref<Sprite> panel = put<Sprite>("addScore");
        panel->child<TextField>("text")->setText(std::to_string(value));
        panel->setPosition(at);
        panel->setAlpha(0);
        co_await tween(panel, {{"y", at.y + 20}, {"alpha", 1}}, {.seconds = 0.5});
        co_await seconds(1.5);
        // Each step mirrors the panel and lifts it by 20, so it seems to spin as it fades. Six
        // steps end 100 above the starting point.
        for (int step = 0; step < 6; ++step) {
            co_await tween(
                panel, {{"y", panel->y() - 20}, {"scaleX", -panel->scaleX()}, {"alpha", panel->alpha() - 0.2}},
                {.seconds = 0.2});
        }
        panel->dispose();
    }

    Script store(Ref<DisplayObject> box, int value) {
        // x and y have tweens of their own, and x speeds up in the first second and slows down in
        // the second. This bends the path to the score, which grows when the box has arrived.
        shown.tween(box.get(), {{"y", 200}}, {.seconds = 1});
        co_await tween(box, {{"x", 300}}, {.seconds = 1, .ease = ease::in});
        shown.tween(box.get(), {{"y", 40}, {"scaleX", 0}, {"scaleY", 0}}, {.seconds = 1});
        co_await tween(box, {{"x", 105}}, {.seconds = 1, .ease = ease::out});
        sound("add_scores");
        box->dispose();
        setScore(score() + value);
    }

    Script showOthers() override {
        const Value row = BonusDraw::lastRow(_payouts, bonusCount() - 3);
        // The divisor is at least 1, so a count of 0 or 1 cannot divide by zero. If row[1] is 100
        // and there are five bonus symbols, the numbers lie between 1 and 25.
        const double most = row[1].number() / std::max(bonusCount() - 1, 1);
        for (const auto& box : offered()) {
            Ref<TextField> text = put<TextField>("boxScore", &sea());
            // Takes over the digits of the box's name: box7 gets boxScore_7.
            text->setName("boxScore_" + box->name().substr(3));
            text->setText(fmt::format("{:.0f}", between(1, most)));
            text->setPosition(box->x() + 5, box->y() + 5);
        }
        co_await seconds(3);
    }

    Script showFish() {
        Ref<Sprite> shoal = put<Sprite>("shoal");
        // This loop has no end of its own, so it must run in `shown` and not be awaited. Once a
        // second a fish may join, as long as there are fewer than ten.
        for (;;) {
            if (shoal->childCount() < 10 && Qel::random().next() < 0.4) shown.run(swim(shoal));
            co_await seconds(1);
        }
    }
    Script swim(Ref<Sprite> shoal) {
        auto random = [] { return Qel::random().next(); };
        Ref<DisplayObject> fish = put("fish", shoal.get());
        fish->setPosition(float(int(920 * random())), float(200 + int(400 * random())));
        fish->setScaleX(random() > 0.5 ? 1 : -1);
        fish->setAlpha(0);
        co_await tween(fish, {{"alpha", 1}}, {.seconds = 2});
        // An unmirrored fish drifts to the left, a mirrored one to the right, by up to 100. The
        // drift is over when the fading begins.
        const double x = fish->x() + (fish->scaleX() > 0 ? -100 : 100) * random();
        shown.tween(fish.get(), {{"x", x}, {"y", fish->y() - 50 + 100 * random()}}, {.seconds = 2});
        co_await tween(fish, {{"alpha", 0}}, {.seconds = 2, .delay = 2});
        fish->dispose();
    }

    /// Resets the scene for the next bonus game of the visit.
    void onClosed() override {
        if (auto* bubble = sea().child<BaseAction>("bubble")) bubble->close();
        // The boxes are children of the sea, which stays for the next game, so they are removed
        // one by one; begin() brings new ones.
        for (const auto& box : std::exchange(_boxes, {})) box->dispose();
        for (const char* deep : {"background", "mask"}) root()->child(deep)->setY(0);
        DisplayObject& sub = *root()->child("sub");
        // dive() sets no starting x, so its first pass relies on this place at the right.
        sub.setPosition(1400, 235);
        sub.setScale(0.75);
        PickGame::onClosed();
    }

    // Picks that are left, as shown in the panel.
    int _chance = 0;
    // The boxes that begin() has put into the sea, kept for onClosed().
    std::vector<Ref<DisplayObject>> _boxes;
};

template Ref<Object> makeTheme<AbyssGame>(const Value&);

}
