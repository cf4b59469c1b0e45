/*
 * Plays a picking game around a balance whose angle, set through setBeam(), places the plates,
 * chains, feather and the heart being weighed. begin() shows the words and offers five hearts. For
 * a pick that brings a number, reveal() weighs the heart, adds the number to the score and closes
 * the row; surprise() weighs it too, but then bursts it together with the hearts left in the row.
 * Both begin with lay(), which hides the picked heart and moves the separate "heartSprite" to the
 * plate in its place.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// The player lays a heart on a balance. If the heart is lighter than a feather, it brings the server's next
/// number.
class OsirisGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 3.5); }

private:
    static constexpr int HEARTS = 5, STEP = 185;

    void setScore(int value) override {
        PickGame::setScore(value);
        write("scoreText", NumberUtil::toCurrency(value, ""));
    }
    Sprite& hearts() const { return static_cast<Sprite&>(part("hearts")); }

    // --- the balance

    void setBeam(double angle) {
        // Distance from the middle of the beam to each plate. A positive angle lowers the feather
        // on the right and lifts the heart on the left: at 0.1 the plates are about 308 to the
        // side and 31 below or above the middle.
        constexpr double ARM = 310;
        _beam = angle;
        DisplayObject& beam = part("scales");
        beam.setRotation(float(angle));
        const float dx = float(ARM * std::cos(angle)), dy = float(ARM * std::sin(angle));
        for (const char* name : {"plate_left", "chain_left"})
            part(name).setPosition(beam.x() - dx, beam.y() - dy);
        for (const char* name : {"plate_right", "chain_right"})
            part(name).setPosition(beam.x() + dx, beam.y() + dy);
        // The heart follows the plate only while it is weighed; at other times tweens move it. The
        // offsets equal the end point of lay(), so the heart does not jump when the flag is set.
        if (_isWeighing)
            part("heartSprite").setPosition(part("plate_left").x() - 83, part("plate_left").y() + 102);
        part("feather").setPosition(part("plate_right").x() - 75, part("plate_right").y() + 99);
    }
    ScheduledWait tilt(double angle, double seconds, Ease how) {
        // Each swing starts from the current angle, so swings can follow one another without a
        // jump.
        return tween(_beam, angle, [this](double value) { setBeam(value); }, {.seconds = seconds, .ease = how});
    }
    Script sway() {
        // Each pass swings to the other side and loses 0.01: from -0.2 to 0.19, then -0.18, then
        // 0.17. It ends at about 0.12, or earlier, with a chance of about one in ten before each
        // swing.
        while (Qel::random().next() > 0.1 && std::abs(_beam) > 0.12) {
            if (_beam < 0) sound("shake");
            co_await tilt(_beam > 0 ? -_beam + 0.01 : -_beam - 0.01, 0.3, ease::inOut);
        }
    }

    // --- the game

    Script begin() override {
        // Cleared before setBeam(), which would otherwise move the heart sprite along with the
        // plate.
        _isWeighing = false;
        setBeam(0);
        part("feather").setFilter(make<GlowFilter>(0xFFFF00));
        for (const char* name : {"heartSprite", "heart_bang", "logo", "message"}) part(name).setVisible(false);
        for (int i = 1; i <= HEARTS; ++i) {
            DisplayObject& heart = part(fmt::format("hearts/heart_{}", i));
            heart.setVisible(true);
            heart.setScale(1);
            // The third heart is the middle: the row stands at -370, -185, 0, 185 and 370.
            heart.setX(float(STEP * (i - 3)));
            part(fmt::format("hearts/heartBang_{}", i)).setVisible(false);
            if (auto* clip = find<Clip>(fmt::format("hearts/heart_{}/heart", i))) {
                // A random speed and a random start keep the hearts from beating in step.
                clip->setFps(float(8 + Qel::random().index(8)));
                shown.after(Qel::random().next(), [this, clip = Ref(clip)] {
                    clip->play();
                    shown.animate(*clip);
                });
            }
        }
        // This glow goes on the clip inside the heart, while invite() puts its own on the heart
        // itself, so neither replaces the other.
        picks().onHover = [](DisplayObject& heart, bool isOver) {
            if (DisplayObject* clip = static_cast<Sprite&>(heart).child("heart"))
                clip->setFilter(isOver ? make<GlowFilter>(0xCCCC10, 5, 2) : Ref<GlowFilter>());
        };
        sound("showWord");
        zoom("logo", 0.8);
        shown.after(0.7, [this] { sound("showLogo"); });
        co_await seconds(2);
        sound("showWord");
        zoom("message", 0.6);
        co_await seconds(0.5);
        sound("showMessage");
        part("logo").setVisible(false);
        co_await seconds(0.5);
        // breathe() never ends, so it runs beside this script; awaiting it would keep the hearts
        // from ever being offered.
        shown.run(breathe(Ref(&part("message"))));
        offer(Ref(&hearts()), "heart_");
        invite();
    }
    void zoom(const char* name, double length) {
        DisplayObject& words = part(name);
        words.setVisible(true);
        words.setScale(5);
        shown.tween(&words, {{"scale", 1}}, {.seconds = length});
    }
    Script breathe(Ref<DisplayObject> words) {
        for (;;) {
            co_await tween(words, {{"scale", 1 + 0.05 * Qel::random().next()}}, {.seconds = 0.5});
            co_await tween(words, {{"scale", 1}}, {.seconds = 0.5});
        }
    }

    /// Makes the hearts glow while one can be chosen.
    void invite() {
        for (const auto& heart : offered()) {
            // The blur is animated on the filter, so each heart gets its own. lay() takes the
            // filters off, which is why closeRow() calls this again for the next pick.
            auto glow = make<GlowFilter>(0x902010, 5, 1);
            heart->setFilter(glow);
            shown.tween(glow.get(), {{"blur", 3}}, {.seconds = 1, .repeat = 0, .reverse = true});
        }
    }

    Script reveal(Ref<DisplayObject> heart, int value) override {
        co_await lay(heart);
        // The heart first sinks as if it were heavier, just as it may in surprise(), so the start
        // of the weighing does not give away the outcome.
        co_await tilt(-0.2, 0.2, ease::inOut);
        co_await sway();
        DisplayObject& label = part("heartSprite/addScoreSprite");
        // The timer runs beside the tilt below, so the number appears while the beam is still
        // settling on the feather's side.
        shown.after(0.6, [this, value, &label] {
            write("heartSprite/addScoreSprite/addScoreText", NumberUtil::toCurrency(value, ""));
            label.setVisible(true);
            label.setScale(8);
            shown.tween(&label, {{"scale", 1}}, {.seconds = 0.3});
            sound("showWord");
        });
        co_await tilt(0.1, 1, ease::outElastic);

        // From here on tweens move the heart; with the flag still set, the next setBeam() would
        // put it back on the plate.
        _isWeighing = false;
        Ref<DisplayObject> weighed(&part("heartSprite"));
        shown.tween(weighed.get(), {{"x", 750}, {"y", 30}}, {.seconds = 0.5, .delay = 0.3});
        // This tween ends at 0.9 seconds and the move above at 0.8, so awaiting this one covers
        // both.
        co_await tween(weighed, {{"scale", 0}}, {.seconds = 0.3, .delay = 0.6});
        sound("score");
        co_await countTo(score() + value, 1);
        co_await seconds(1);
        co_await closeRow(heart);
    }

    /// Moves a heart from its place in the row onto the plate.
    Script lay(Ref<DisplayObject> heart) {
        sound("touch");
        Ref<DisplayObject> weighed(&part("heartSprite"));
        // The heart's position is relative to its row, so its bounds are taken in root coordinates
        // for the sprite that replaces it.
        const Rect from = heart->bounds(root());
        weighed->setPosition(from.x, from.y);
        weighed->setScale(1);
        weighed->setVisible(true);
        // The previous turn leaves its number visible, so it is hidden before the sprite is used
        // again.
        part("heartSprite/addScoreSprite").setVisible(false);
        heart->setVisible(false);
        // All five shrink, the hidden one included; closeRow() brings them back to full size.
        for (int i = 1; i <= HEARTS; ++i) {
            DisplayObject& its = part(fmt::format("hearts/heart_{}", i));
            its.setFilter({});
            shown.tween(&its, {{"scale", 0.5}}, {.seconds = 1});
        }
        shown.tween(weighed.get(), {{"x", 232}}, {.seconds = 0.8});
        co_await tween(weighed, {{"y", 240}}, {.seconds = 0.8, .ease = ease::inOut});
        const DisplayObject& plate = part("plate_left");
        // The sideways move takes 0.3 seconds and the drop begins only then, so the heart is above
        // the plate before it comes down.
        shown.tween(weighed.get(), {{"x", plate.x() - 83}}, {.seconds = 0.3});
        co_await tween(weighed, {{"y", plate.y() + 102}}, {.seconds = 0.2, .delay = 0.3});
        _isWeighing = true;
    }

    /// Closes the gap in the row; the picked heart comes back at its end.
    Script closeRow(Ref<DisplayObject> picked) {
        shown.tween(_beam, 0, [this](double value) { setBeam(value); }, {.seconds = 0.5});
        part("heartSprite").setVisible(false);
        sound("showHeart");
        // The place is read from the last character of the name, which works only while the
        // numbers have one digit.
        const int gap = picked->name().back() - '0';
        for (int i = 1; i <= HEARTS; ++i) {
            Ref<DisplayObject> heart(&part(fmt::format("hearts/heart_{}", i)));
            shown.tween(heart.get(), {{"scale", 1}}, {.seconds = 1});
            // Hearts after the gap move one place left. If heart_2 is picked, hearts 3, 4 and 5 go
            // to -185, 0 and 185 and become heart_2, heart_3 and heart_4. Going upwards matters: a
            // renamed heart has a number the loop has already passed, so it is not looked up
            // twice.
            if (i <= gap) continue;
            shown.tween(heart.get(), {{"x", double(STEP * (i - 4))}}, {.seconds = 1});
            heart->setName(fmt::format("heart_{}", i - 1));
        }
        // The picked heart is renamed after the loop, as two children called heart_5 would make
        // the loop's last lookup ambiguous.
        picked->setName(fmt::format("heart_{}", HEARTS));
        picked->setVisible(true);
        picked->setX(672);
        co_await tween(picked, {{"x", STEP * (HEARTS - 3)}}, {.seconds = 1});
        invite();
    }

    Script surprise(Ref<DisplayObject> heart) override {
        co_await lay(heart);
        // In about seven of ten cases the beam sways as in reveal() and settles at -0.1 instead of
        // 0.1; otherwise the heart drops straight to -0.28.
        if (Qel::random().chance(0.7)) {
            co_await tilt(-0.2, 0.2, ease::inOut);
            co_await sway();
            co_await tilt(-0.1, 1, ease::outElastic);
        } else {
            sound("heartDown");
            co_await tilt(-0.28, 0.5, ease::in);
        }
        // Counts the bursts still running, beginning with the weighed heart. lay() has hidden the
        // picked heart in the row, so the other four make it 5, and the wait below ends when each
        // burst has taken off its one.
        _bursting = 1;
        const DisplayObject& weighed = part("heartSprite");
        part("heart_bang").setPosition(weighed.x() + 90, weighed.y() + 159);
        shown.run(burst(Ref(&part("heartSprite")), Ref(&part("heart_bang")), 0));
        for (int i = 1; i <= HEARTS; ++i) {
            DisplayObject& its = part(fmt::format("hearts/heart_{}", i));
            if (!its.visible()) continue;
            // Counted before the burst starts, so that the count cannot reach 0 too early.
            ++_bursting;
            shown.run(burst(Ref(&its), Ref(&part(fmt::format("hearts/heartBang_{}", i))),
                            0.5 + 2 * Qel::random().next()));
        }
        while (_bursting > 0) co_await nextFrame();
        co_await seconds(1);
    }

    Script burst(Ref<DisplayObject> heart, Ref<DisplayObject> pieces, double delay) {
        co_await seconds(delay);
        sound("heartAction");
        heart->setVisible(false);
        pieces->setVisible(true);
        // The pieces take over the heart's size, so a shrunken heart in the row does not jump;
        // they then grow to full size.
        pieces->setScale(heart->scaleX());
        if (heart->scaleX() != 1) shown.tween(pieces.get(), {{"scale", 1}}, {.seconds = 1});
        auto* container = dynamic_cast<Sprite*>(pieces.get());
        // The pieces may hold a clip as their first child. If they do not, they just shake and
        // vanish.
        Ref<Clip> clip(container && container->childCount() ? dynamic_cast<Clip*>(container->child(size_t(0)))
                                                            : nullptr);
        if (clip) {
            clip->pause();
            clip->setCurrentFrame(0);
        }
        // Twenty shakes of 0.05 seconds make one second, each towards a random angle between -0.2
        // and 0.2.
        for (int i = 0; i < 20; ++i) {
            shown.tween(pieces.get(), {{"rotation", 0.4 * Qel::random().next() - 0.2}}, {.seconds = 0.05});
            co_await seconds(0.05);
        }
        co_await tween(pieces, {{"rotation", 0}}, {.seconds = 0.1});
        sound("heartBang");
        if (clip) co_await run(clip);
        pieces->setVisible(false);
        // Comes last, so surprise() goes on only after the pieces are gone.
        --_bursting;
    }

    // Current angle in radians, changed only by setBeam() so that it matches what is on screen.
    double _beam = 0;
    bool _isWeighing = false; ///< a heart lies on the plate and moves with it
    int _bursting = 0;
};

template Ref<Object> makeTheme<OsirisGame>(const Value&);

}
