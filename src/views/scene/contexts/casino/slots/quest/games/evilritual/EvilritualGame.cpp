/*
 * Runs a picking game in which the chosen follower's colour takes over the scene. play() first
 * resets the shared scene, waits for a pick, and then lets the glow, the seal, the other
 * followers' dress and the sparks take on that colour in turn. After that the box opens with the
 * prize, and the remaining followers show what they would have given. Followers are known by the
 * digit at the end of their names, which selects the colour, the order of the seal and who is left
 * out at the end.
 */
#include "Qel.h"
#include "base/Loose.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/quest/games/PrizeGame.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

/// Five followers stand around a seal. The picked follower lights the seal, and a box comes out of it.
class EvilritualGame : public PrizeGame {
    using PrizeGame::PrizeGame;
    static constexpr int FOLLOWERS = 5;

    Script play() override {
        prepare();
        picks().setAtOnce(true);
        picks().onHover = [this](DisplayObject& body, bool isOver) {
            // The thing touched is the body inside a follower, while the glow and the number
            // belong to its parent. Leaving passes a strength of 0, which removes the filter.
            glow(*body.parent(), isOver ? colorOf(numberOf(*body.parent())) : 0, isOver ? 1 : 0, 2);
        };
        std::vector<Ref<DisplayObject>> bodies;
        for (int i = 1; i <= FOLLOWERS; ++i) bodies.emplace_back(follower(i).child("follower"));
        const Ref<DisplayObject> picked = co_await picks().among(bodies);
        const int chosen = numberOf(*picked->parent());
        const Color color = colorOf(chosen);

        sound("light");
        glow(follower(chosen), color, 3, 0, 20);
        // Each call looks the filters up again, so followers that get their glow later join in
        // while this tween runs.
        shown.tween(3, 1, [this](double strength) { setFilterAlpha(float(strength)); },
                    {.seconds = 0.5, .repeat = 0, .reverse = true});
        drawSeal(chosen, color);
        co_await seconds(1);
        sound("show_box");
        // With the second before it this makes 2.5 seconds, about as long as the seal needs: its
        // last piece starts after 1.75 seconds and grows for 0.8.
        co_await seconds(1.5);

        sound("light");
        for (int i = 1; i <= FOLLOWERS; ++i) {
            if (i == chosen) continue;
            glow(follower(i), color, 1, 0, 10);
            dress(i, color);
        }
        co_await seconds(1);
        setSparks(color);
        co_await seconds(1.5);
        auto* box = find<Clip>("box");
        if (auto* sparks = find<ParticleAction>("scenery")) sparks->particleStop();
        if (box) box->setVisible(true);
        co_await seconds(1);
        if (box) co_await run(Ref(box));
        co_await showPrize(part("box"));
        showRest(chosen);
        co_await seconds(2);
    }

    // --- the followers

    Sprite& follower(int number) const { return *find<Sprite>(fmt::format("follower_{}", number)); }
    // Reads one digit, so "follower_3" gives 3. Numbers start at 1, and colorOf() and ORDER
    // subtract 1 for their index.
    static int numberOf(const DisplayObject& follower) { return follower.name().back() - '0'; }
    static Color colorOf(int number) {
        return toUint32(Qel::getDataRow("ui_bonus", "follower_color")[number - 1]);
    }

    void dress(int number, Color color) {
        for (const char* symbol : {"symbol_1", "symbol_2"}) tint(*follower(number).child(symbol), color);
    }

    /// Sets a glow whose blur grows from `blur` to `to` within a second; a strength of 0 removes the glow.
    void glow(DisplayObject& follower, Color color, float strength, float blur, float to = 0) {
        if (strength == 0) return follower.setFilter({});
        auto filter = make<GlowFilter>(color, strength, blur);
        follower.setFilter(filter);
        // Without `to` the blur stays as given, since the default of 0 is never above a blur of 0
        // or more.
        if (to > blur) shown.tween(filter.get(), {{"blur", to}}, {.seconds = 1});
    }

    void setFilterAlpha(float strength) {
        for (int i = 1; i <= FOLLOWERS; ++i) {
            if (auto* filter = dynamic_cast<GlowFilter*>(follower(i).filter())) filter->setAlpha(strength);
        }
    }

    /// Resets the scene, which all bonus games of a visit share.
    void prepare() {
        // Undoes what a former round leaves behind: showRest() dims followers, and play() dresses
        // them all in the chosen colour.
        for (int i = 1; i <= FOLLOWERS; ++i) {
            follower(i).setAlpha(1);
            follower(i).setFilter({});
            dress(i, colorOf(i));
        }
        show({"box", "magicSprite"}, false);
        part("magicSprite").setMask({});
        if (auto* box = find<Clip>("box")) {
            box->pause();
            box->setCurrentFrame(0);
        }
        if (auto* sparks = find<ParticleAction>("scenery")) sparks->particleStop(true);
    }

    // --- the magic

    /// Draws the seal piece by piece, from the chosen follower's place on.
    void drawSeal(int chosen, Color color) {
        // One row for each chosen follower, beginning with its own number. For follower 3 the
        // pieces appear in the order 3, 2, 5, 1, 4.
        static constexpr int ORDER[FOLLOWERS][FOLLOWERS] = {
            {1, 2, 4, 3, 5}, {2, 1, 3, 4, 5}, {3, 2, 5, 1, 4}, {4, 1, 5, 2, 3}, {5, 3, 4, 1, 2}};
        sound("magic");
        DisplayObject& seal = part("magicSprite");
        tint(seal, color);
        seal.setVisible(true);
        auto mask = Qel::uiManager()->createInstance<Sprite>("ui_bonus", "maskSprite");
        for (int i = 0; i < FOLLOWERS; ++i) {
            DisplayObject* piece = mask->child(fmt::format("mask_{}", ORDER[chosen - 1][i]));
            piece->setScale(0);
            // The first piece waits 0.35 seconds and the fifth 1.75. As each grows for 0.8
            // seconds, neighbouring pieces overlap.
            shown.tween(piece, {{"scale", 1}}, {.seconds = 0.8, .delay = 0.35 * (i + 1)});
        }
        seal.setMask(mask);
    }

    void setSparks(Color color) {
        auto* sparks = find<ParticleAction>("scenery");
        if (!sparks) return;
        // Splits the packed colour into parts from 0 to 1: 0xFF8000 gives red 1, green about 0.5
        // and blue 0. Sparks end at half of each part, so they darken as they die.
        const double red = double(color >> 16 & 255) / 255, green = double(color >> 8 & 255) / 255,
                     blue = double(color & 255) / 255;
        // Changes a copy and keeps its other settings; without a configuration it starts from an
        // empty object.
        Value look = sparks->configObject.isObject() ? sparks->configObject.clone() : Value::object();
        look.set("startColor", Value::object({{"red", red}, {"green", green}, {"blue", blue}}));
        look.set("finishColor", Value::object({{"red", red / 2}, {"green", green / 2}, {"blue", blue / 2}}));
        sparks->configObject = look;
        sparks->start();
    }

    // --- the numbers

    Script showPrize(DisplayObject& box) {
        setScore(prize());
        const Ref<TextField> number = showNumber(prize(), box);
        // The number rises by 200 and must come back to this height. Both halves take 0.5 seconds,
        // together as long as the growth in scale.
        const float y = number->y();
        number->setFilter(make<GlowFilter>(0u, 3.f));
        number->setAlpha(0);
        number->setScale(0.4f);
        shown.tween(number.get(), {{"alpha", 1}}, {.seconds = 0.5});
        shown.tween(number.get(), {{"scale", 1.8}}, {.seconds = 1, .ease = ease::inOut});
        co_await tween(number, {{"y", y - 200}}, {.seconds = 0.5, .ease = ease::in});
        co_await tween(number, {{"y", y}}, {.seconds = 0.5, .ease = ease::out});
        co_await seconds(0.2);
    }

    void showRest(int chosen) {
        // Asks for one value for each follower not chosen. The iterator moves on only when a value
        // is shown, so skipping the chosen one loses none.
        const auto values = otherPrizes(FOLLOWERS - 1);
        auto value = values.begin();
        for (int i = 1; i <= FOLLOWERS; ++i) {
            if (i == chosen) continue;
            follower(i).setAlpha(0.5);
            showNumber(*value++, follower(i));
        }
    }
};

template Ref<Object> makeTheme<EvilritualGame>(const Value&);

}
