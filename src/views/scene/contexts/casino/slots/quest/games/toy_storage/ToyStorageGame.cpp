/*
 * Runs a defence game in which bears walk towards a princess and taps wear them down. play() adds
 * the princess and one bear for each number, starts defend() beside itself and then waits for
 * _isOver. That flag is set by die() when the last bear has gone, or by vanish() when a bear has
 * eaten the princess. Each bear moves in its own scopes, which hit() can end without touching the
 * rest of the scene, while shared effects run in shown. Damage goes into _total at once and
 * reaches the visible score later, when its number has flown.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Stage.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/ParticleAction.h"

#include <numbers>

namespace dunmire {

namespace {

double random(double from, double to) { return from + (to - from) * Qel::random().next(); }

/// A bear on its way to the princess. Its movements run in scopes of its own, so that a hit can stop them.
struct Bear : Object {
    Bear(Ref<Sprite> itsBody, int itsHp) : body(std::move(itsBody)), hp(itsHp), allHp(itsHp) {}
    DisplayObject& part(std::string_view name) const { return *body->child(name); }
    Sprite& group(std::string_view name) const { return *body->child<Sprite>(name); }

    Ref<Sprite> body;
    // hp goes down with each hit. allHp keeps the starting number, against which hit() measures
    // when a seam bursts.
    int hp, allHp;
    // walking holds the steps, the wait before them and the tilt after a hit. It is used again
    // after end(), which only drops what was running.
    Scope walking{Qel::scheduler()}, blinking{Qel::scheduler()};
};

}

/// Bears walk towards a princess, one for each number that the server has sent. The player taps each bear until
/// its number is used up. If a bear gets through, the player keeps the score so far.
class ToyStorageGame : public PickGame {
    static constexpr float FLOOR = 550;

public:
    ToyStorageGame(const std::string& name, const Value& payouts, int index) : PickGame(name, payouts, index) {
        _transitions = kit::Transition::cubeLeft(2);
    }

    void startBonusGame() override {
        PickGame::startBonusGame();
        // play() waits for this flag before it puts anything on the stage.
        _isStarted = true;
    }

    void onOpened() override {
        // Reset before the base class opens the game, so that a play() started from there finds a
        // fresh state.
        _isStarted = _isOver = false;
        _total = 0;
        PickGame::onOpened();
    }

    void onClosed() override {
        // These scopes belong to the bears and not to shown, so they are ended by hand. A running
        // walk() holds a reference to its bear, which would otherwise keep itself alive through
        // its own scope.
        for (const auto& bear : std::exchange(_bears, {})) {
            bear->walking.end();
            bear->blinking.end();
        }
        // Must come before the princess is released, because wave() reaches her limbs through
        // _princess.
        _waving.end();
        PickGame::onClosed();
        _princess = {};
    }

    /// Starts the game, and then hits the first bear as often as the game allows.
    void test(std::function<void()> onComplete) override {
        startBonusGame();
        shown.after(5, [this] {
            shown.every(1.7, [this] {
                // Skips bears that are dying or have reached the princess: both stay in the list
                // but can't be touched.
                const auto first =
                    std::ranges::find_if(_bears, [](const auto& bear) { return bear->body->touchable(); });
                if (first != _bears.end()) picks().pick((*first)->part("bearTouch"));
            });
        });
        // Called right after the timers are set, not when the game has ended.
        if (onComplete) onComplete();
    }

private:
    void setScore(int value) override {
        PickGame::setScore(value);
        write("scoreText", NumberUtil::toCurrency(value, ""));
    }

    void settle(bool isWhole) override {
        // if the game has broken down, the player gets the sum of all bears
        setScore(isWhole ? _total : int(ArrayUtil::sum(args())));
    }

    Script play() override {
        while (!_isStarted) co_await nextFrame();
        addPrincess();
        double delay = 0;
        for (const Value& hp : args().items()) {
            addBear(hp.integer(), delay);
            // The pauses add up, so bears set out one after another: draws of 4 and 7 give starts
            // at 0, 4 and 11 seconds.
            delay += random(2, 10);
        }
        // Without numbers there are no bears, so no death could end the game; it is over at once.
        _isOver = _bears.empty();
        shown.run(defend());
        while (!_isOver) co_await nextFrame();
    }

    // --- bears

    void addBear(int hp, double delay) {
        const Ref<Sprite> body = put<Sprite>("bear");
        // Each new bear takes index 1, which puts it behind the princess and the bears added
        // before it.
        root()->setIndex(body.get(), 1);
        body->setScale(float(random(0.8, 1)));
        auto bear = make<Bear>(body, hp);
        for (const char* name : {"cotton1", "cotton2"}) {
            if (auto* cotton = body->child<ParticleAction>(name)) cotton->particleStop(true);
        }
        // Hidden until needed: strike() shows the attack, showBroken() the seams and eatPrincess()
        // the mouth.
        for (DisplayObject* part : {&bear->part("attack"), &bear->part("broken"),
                                    bear->group("head").child("broken"), bear->group("head").child("mouth")})
            part->setVisible(false);
        _bears.push_back(bear);
        // The callback takes a plain pointer, since a reference stored in the bear's own scope
        // would make the bear hold itself. The wait is part of walking too, so ending that scope
        // also stops a bear that hasn't set out yet.
        bear->walking.after(delay, [this, bear = bear.get()] { bear->walking.run(walk(Ref(bear))); });
        bear->blinking.run(blink(bear->group("head").child("eyes")));
    }

    static Script blink(DisplayObject* eyes) {
        // The eyes must be a Clip, because the result of the cast is used without a check. Frame 1
        // is held for 0.3 seconds at random intervals.
        const Ref<Clip> clip(dynamic_cast<Clip*>(eyes));
        clip->pause();
        for (;;) {
            co_await seconds(random(0.8, 10.8));
            clip->setCurrentFrame(1);
            co_await seconds(0.3);
            clip->setCurrentFrame(0);
        }
    }

    /// Each step leads sixty units further; the last one is longer.
    Script walk(Ref<Bear> bear) {
        // A bear at 700 goes to 640, 580 and then 470: from 600 or less the step leads straight to
        // 470, which is below REACHED and ends the loop.
        constexpr double STEP = 0.7, REACHED = 540, LAST_STEP = 600;
        while (bear->body->x() >= REACHED) {
            const double x = bear->body->x(), y = bear->body->y();
            // Moves a limb to one angle and then to another, each in STEP seconds. Both halves
            // take 1.4 seconds and the loop waits 1.5, so the next step reads x and y after the
            // body has come to rest.
            auto swing = [&](DisplayObject& limb, double first, double second, Ease ease = ease::linear) {
                bear->walking.tween(&limb, {{"rotation", first}}, {.seconds = STEP, .ease = ease});
                bear->walking.tween(&limb, {{"rotation", second}},
                                    {.seconds = STEP, .ease = ease, .delay = STEP});
            };
            swing(bear->part("righthand"), 0, 0.7);
            swing(bear->part("rightfoot"), 0.5, 0);
            swing(bear->part("lefthand"), 0, -0.7);
            swing(bear->part("leftfoot"), -0.5, 0);
            swing(bear->part("head"), -0.1, 0.1, ease::inOutBounce);
            // The first half of a step lowers the body by 10 and the second brings it back to y,
            // which makes the bear rock.
            bear->walking.tween(bear->body.get(), {{"x", x - 30}, {"y", y + 10}}, {.seconds = STEP});
            bear->walking.tween(bear->body.get(), {{"x", x <= LAST_STEP ? 470 : x - 60}, {"y", y}},
                                {.seconds = STEP, .delay = STEP});
            // About three steps in ten make a sound, one of two with equal chance.
            if (random(0, 1) > 0.7) sound(random(0, 1) < 0.5 ? "bear_1" : "bear_2");
            co_await seconds(1.5);
        }
        eatPrincess(*bear);
    }

    Script defend() {
        picks().setAtOnce(true);
        picks().onHover = {};
        for (;;) {
            // Collected anew for each tap, because bears drop out when they die or arrive. When
            // none can be touched, the defence is finished.
            std::vector<Ref<DisplayObject>> targets;
            for (const auto& bear : _bears) {
                if (bear->body->touchable()) targets.emplace_back(&bear->part("bearTouch"));
            }
            if (targets.empty()) co_return;
            const Ref<DisplayObject> touched = co_await picks().among(targets);
            // Goes through a copy, so that changes to _bears during a hit can't disturb the loop.
            for (const auto& bear : std::vector(_bears)) {
                if (&bear->part("bearTouch") == touched.get()) hit(bear);
            }
            // At least half a second passes between two hits, however fast the player taps.
            co_await seconds(0.5);
        }
    }

    void hit(Ref<Bear> bear) {
        sound("break");
        // Must come before strike(), which puts its tilt into the walking scope; ending the scope
        // afterwards would drop the tilt.
        bear->walking.end();
        bear->blinking.end();
        // The hit may have stopped a step halfway, with the body lowered. Without this the next
        // walk would take that height as its new floor.
        bear->body->setY(FLOOR);
        strike(*bear);

        // Draws a whole number from 20 to 49 but takes no more than is left: a bear with 12 loses
        // 12. So the damage to a bear adds up to exactly its number when it dies.
        const int damage = std::min(int(random(20, 50)), bear->hp);
        bear->hp -= damage;
        shown.run(showScore(damage, {bear->body->x(), bear->body->y()}));
        if (bear->hp <= 0) {
            // Takes the bear out of the next round of targets while die() still plays its fall.
            bear->body->setTouchable(false);
            shown.run(die(bear));
        } else {
            // strike() has tilted the body by 0.2 seconds; this straightens it again well before
            // the walk goes on at 0.6.
            bear->walking.tween(bear->body.get(), {{"rotation", 0}},
                                {.seconds = 0.1, .ease = ease::inOutBounce, .delay = 0.2});
            bear->walking.after(0.6, [this, bear = bear.get()] { bear->walking.run(walk(Ref(bear))); });
        }
        // With 100 at the start, a first hit of 25 leaves 75 and shows nothing, while 35 leaves 65
        // and opens a seam. Every later hit then opens one too.
        if (bear->hp <= 0.7 * bear->allHp) shown.after(0.1, [this, bear] { showBroken(*bear); });
    }

    void strike(Bear& bear) {
        const DisplayObject& area = bear.part("bearTouch");
        Sprite& attack = bear.group("attack");
        attack.setVisible(true);
        // Picks a random point inside the touch area, so repeated hits don't land on the same
        // spot.
        attack.setPosition(area.x() + area.width() * float(random(0, 1)),
                           area.y() + area.height() * float(random(0, 1)));
        DisplayObject &mace = *attack.child("mace"), &bit = *attack.child("bit");
        mace.setAlpha(0);
        mace.setRotation(-0.5f);
        bit.setAlpha(0);
        bit.setRotation(float(random(0, 2 * std::numbers::pi)));
        shown.tween(&mace, {{"alpha", 1}}, {.seconds = 0.02});
        shown.tween(&mace, {{"rotation", 1.2}}, {.seconds = 0.1});
        shown.tween(&mace, {{"alpha", 0}}, {.seconds = 0.1, .delay = 0.2});
        shown.tween(&bit, {{"alpha", 1}}, {.seconds = 0.1, .delay = 0.08});
        shown.tween(&bit, {{"alpha", 0}}, {.seconds = 0.1, .delay = 0.4});
        // Belongs to walking, unlike the mace and the bit, so that the next hit stops the tilt
        // along with the other movements.
        bear.walking.tween(bear.body.get(), {{"rotation", 0.05}},
                           {.seconds = 0.1, .ease = ease::inOutBounce, .delay = 0.1});
    }

    /// First one seam bursts, then the other, and later one of them again.
    void showBroken(Bear& bear) {
        if (bear.body->disposed()) return;
        struct Seam {
            DisplayObject* part;
            const char* cotton;
        } body{&bear.part("broken"), "cotton1"}, head{bear.group("head").child("broken"), "cotton2"};
        Seam &first = random(0, 1) < 0.5 ? body : head, &other = &first == &body ? head : body;
        // If the drawn seam is still closed it bursts, otherwise the other one does. Once both are
        // open, either can come up again, as the draw is random.
        Seam& burst = first.part->visible() ? other : first;
        burst.part->setVisible(true);
        const Ref<ParticleAction> cotton(bear.body->child<ParticleAction>(burst.cotton));
        // The seam is already visible here; only the flying cotton is left out if the particles
        // are missing.
        if (!cotton) return;
        cotton->start();
        shown.after(0.5, [cotton] { cotton->particleStop(); });
    }

    Script die(Ref<Bear> bear) {
        co_await seconds(0.2);
        sound("dead");
        shown.tween(&bear->part("righthand"), {{"rotation", 0}}, {.seconds = 0.3});
        shown.tween(&bear->part("rightfoot"), {{"rotation", -0.7}}, {.seconds = 0.3});
        co_await tween(bear->body, {{"rotation", 1.6}}, {.seconds = 0.3});
        co_await seconds(0.7);
        co_await tween(bear->body, {{"alpha", 0}}, {.seconds = 0.5});
        // The bear counts until its fall is over, so the game can't end during it. One that has
        // reached the princess stays in the list, so a later death never leads to the jump for
        // joy.
        std::erase(_bears, bear);
        bear->body->dispose();
        if (!_bears.empty()) co_return;
        co_await jumpForJoy();
        _isOver = true;
    }

    Script showScore(int damage, Point bear) {
        // Counted before the number flies, so settle() has the full damage even if the game ends
        // while numbers are still on their way.
        _total += damage;
        const Ref<TextField> number = put<TextField>("addScoreText");
        number->setText(std::to_string(damage));
        // Stands to the left of the bear, but no further right than 760: a bear at 800 gives 600,
        // one at 1000 gives 760.
        number->setPosition(std::min(bear.x - 200, 760.f), bear.y - 200);
        number->setAlpha(0);
        shown.tween(number.get(), {{"alpha", 1}}, {.seconds = 0.3});
        shown.tween(number.get(), {{"x", number->x() + random(0, 200)}}, {.seconds = 1.5});
        co_await tween(number, {{"y", 70}}, {.seconds = 0.5, .ease = ease::out});
        shown.tween(number.get(), {{"alpha", 0}}, {.seconds = 0.3, .delay = 1.1});
        co_await tween(number, {{"y", 640}}, {.seconds = 1, .ease = ease::in});
        // Reached after 1.5 seconds, when the number has dropped. A last bear needs 1.7 seconds to
        // leave the list, so its damage is on the screen before the princess jumps.
        gain(damage);
        co_await seconds(0.5);
        number->dispose();
    }

    // --- the princess

    DisplayObject& limb(std::string_view name) const { return *_princess->child(name); }

    void addPrincess() {
        _princess = put<Sprite>("princess");
        root()->setIndex(_princess.get(), 1);
        limb("bit").setAlpha(0);
        _isEaten = false;
        _waving.run(wave());
    }

    // The face is the first child of the head and must be a Clip, as callers use it without a
    // check.
    Ref<Clip> face() const { return Ref(dynamic_cast<Clip*>(static_cast<Sprite&>(limb("head")).child(0))); }

    Script wave() {
        face()->pause();
        for (;;) {
            // The sign mirrors the movement: the right hand turns to 1.3 and 2.5, the left to -1.3
            // and -2.5.
            for (const auto& [hand, side] : {std::pair{"righthand", 1}, std::pair{"lefthand", -1}}) {
                _waving.tween(&limb(hand), {{"rotation", 1.3 * side}}, {.seconds = 1});
                _waving.tween(&limb(hand), {{"rotation", 2.5 * side}}, {.seconds = 1, .delay = 1});
            }
            co_await seconds(0.6);
            co_await run(face(), 2);
            co_await seconds(0.5);
            co_await run(face(), 0);
            co_await seconds(0.4);
        }
    }

    Script jumpForJoy() {
        constexpr int JUMPS = 5;
        // wave() moves the same hands and face, so it has to stop before they take their new pose.
        _waving.end();
        face()->setCurrentFrame(2);
        for (const auto& [hand, side] : {std::pair{"righthand", 1}, std::pair{"lefthand", -1}}) {
            shown.tween(&limb(hand), {{"rotation", 2.6 * side}}, {.seconds = 0.2});
        }
        // Going up and coming down are one repeat each, so five jumps need ten.
        co_await tween(_princess, {{"y", _princess->y() - 60}},
                       {.seconds = 0.3, .ease = ease::out, .repeat = 2 * JUMPS, .reverse = true});
    }

    /// Only the first bear to arrive eats the princess; later bears stop where they are.
    void eatPrincess(Bear& bear) {
        // Also applies to bears that come later, so defend() no longer offers them as targets.
        bear.body->setTouchable(false);
        if (std::exchange(_isEaten, true)) return;
        // taps do nothing during this scene; `shown` makes sure that the player can tap again
        if (Stage* stage = root()->stage()) {
            stage->setTouchable(false);
            shown.defer([stage] { stage->setTouchable(true); });
        }
        DisplayObject &hand = bear.part("righthand"), &mouth = *bear.group("head").child("mouth");
        shown.tween(&hand, {{"rotation", 1.9}}, {.seconds = 0.2});
        shown.tween(&hand, {{"rotation", 1.8}}, {.seconds = 0.3, .delay = 0.4});
        shown.tween(&hand, {{"rotation", 3}}, {.seconds = 0.4, .delay = 0.7});
        shown.after(1.6, [&mouth] { mouth.setVisible(true); });
        shown.after(1.9, [&mouth] { mouth.setVisible(false); });
        shown.run(vanish());
    }

    Script vanish() {
        co_await seconds(0.18);
        _waving.end();
        sound("help");
        const double x = _princess->x(), y = _princess->y();
        auto move = [this](std::initializer_list<Goal> goals, double seconds, double delay,
                           Ease ease = ease::linear) {
            shown.tween(_princess.get(), goals, {.seconds = seconds, .ease = ease, .delay = delay});
        };
        face()->setCurrentFrame(2);
        // All moves are set up at once, and their delays count from this moment. The height
        // changes in stretches that don't overlap: 0 to 0.2, 0.4 to 0.7, 0.7 to 1.2, 1.3 to 1.7
        // and 1.8 to 2.05 seconds. A change to one delay must keep the others and the waits below
        // in step.
        move({{"y", y - 70}, {"rotation", 0.2}}, 0.2, 0);
        move({{"y", y - 10}, {"rotation", 0.07}}, 0.3, 0.4);
        move({{"y", 0}}, 0.5, 0.7, ease::out);
        move({{"rotation", 1.8}}, 0.5, 0.8);
        move({{"x", x + 150}}, 0.4, 0.9);
        move({{"y", 270}}, 0.4, 1.3, ease::in);
        move({{"y", 580}}, 0.25, 1.8, ease::in);
        co_await seconds(1.1);
        sound("eat");
        co_await seconds(0.2);
        sound("eaten");
        co_await seconds(0.4);
        // This is 1.88 seconds after the bear's arrival, just before its mouth closes at 1.9. The
        // bit covers the moment in which her limbs disappear.
        limb("bit").setAlpha(1);
        co_await seconds(0.1);
        for (const char* name : {"head", "lefthand", "righthand", "body"}) limb(name).setVisible(false);
        co_await seconds(0.1);
        limb("bit").setAlpha(0);
        co_await seconds(1.1);
        if (Stage* stage = root()->stage()) stage->setTouchable(true);
        // play() sees this in a later frame and returns, so it must come after the scene has
        // finished.
        _isOver = true;
    }

    std::vector<Ref<Bear>> _bears;
    Ref<Sprite> _princess;
    bool _isStarted = false, _isOver = false, _isEaten = false;
    int _total = 0; ///< damage dealt so far; the score on the screen follows
    // Apart from shown, so that the waving can stop while the rest of the scene goes on.
    Scope _waving{Qel::scheduler()};
};

template Ref<Object> makeTheme<ToyStorageGame>(const Value&);

}
