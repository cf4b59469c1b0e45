/*
 * Plays a picking game of up to three stages, in which the length of the server's list fixes the
 * result and chance only picks the figures that tell it. In each stage play() deals cards, waits
 * for a pick, turns the cards over and sends the stage's number up to the score. Most of the
 * effects run side by side in `shown`, so their delays are tuned to each other and to the waits in
 * play(). After the third stage a finale shows victory or defeat.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/BaseAction.h"

#include <numbers>

namespace dunmire {

/// The player finds Medusa among her sisters, sees whether her eye is open, and chooses between sword and
/// shield. Any card may be picked: the server's list says how many stages are won, with a number for each.
class MedusaGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 1); }

private:
    using Card = Ref<DisplayObject>;
    static Sprite& inside(const Card& card) { return static_cast<Sprite&>(*card); }
    // Used for choices of looks that leave the numbers won unchanged.
    static bool toss() { return Qel::random().next() > 0.5; }

    Script play() override {
        // One number means that the first pick was a sister and the game ends there. Two mean that
        // Medusa was found but the last stage is lost, and three or more that all is won. An empty
        // list ends the game at once.
        const size_t stages = args().size();
        if (!stages) co_return;
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xE6FF00, .alpha = 2, .blur = 3});
        root()->child("medusa_bg")->setAlpha(1);

        // --- first stage: which card is Medusa?
        say("message_find");
        co_await deal("cards_1");
        Card card = co_await picks().among(offered());
        auto others = besides(card);
        // Varies which of the other two cards gets which figure.
        if (toss()) std::swap(others[0], others[1]);
        // Must come before lay(), which asks `_picked` whether a card is the chosen one.
        turn(card, others);
        decoys(others);
        award(card, int(nextArg()));
        if (stages == 1) {
            std::string found = "euryale", other = "stheno";
            // The sister under the picked card is drawn by chance, and the other one goes to a
            // remaining card.
            if (!toss()) std::swap(found, other);
            lay(card, "card_" + found, "effect_" + found);
            lay(others[0], "card_" + other);
            lay(others[1], "card_medusa");
            soundAfter(2, "show_" + found);
            co_await seconds(2);
            // say() removes the old message at once, so the fade has to end first.
            co_await tween(_message, {{"alpha", 0}}, {.seconds = 1});
            say("message_" + found);
            co_await seconds(5);
            co_return;
        }
        lay(card, "card_medusa", "effect_medusa");
        lay(others[0], "card_euryale");
        lay(others[1], "card_stheno");
        flash(card, true);
        soundAfter(0.3, "show_yes");
        co_await seconds(5);
        // Not awaited, so the message fades in the same second as the cards.
        shown.tween(_message.get(), {{"alpha", 0}}, {.seconds = 1});
        co_await clear();

        // --- second stage: is her eye open?
        say("message_defeat");
        co_await deal("cards_2");
        card = co_await picks().among(offered());
        others = besides(card);
        // Drawn only after the pick, so whichever card was chosen shows this eye. The value is
        // kept for the third stage and the finale.
        const bool isEyeOpen = toss();
        turn(card, others);
        decoys(others);
        award(card, int(nextArg()));
        lay(card, isEyeOpen ? "card_eye_open" : "card_eye_close");
        lay(others[0], isEyeOpen ? "card_eye_close" : "card_eye_open");
        if (isEyeOpen) soundAfter(1, "laughter");
        soundAfter(0.9, "show_yes");
        flash(card, true);
        co_await seconds(5);
        co_await clear();

        // --- third stage: the shield turns an open eye to stone, the sword strikes a closed one
        co_await deal("cards_3");
        card = co_await picks().among(offered());
        others = besides(card);
        // Picks the weapon that fits the result. An open eye needs the shield and a closed one the
        // sword, so a win shows the fitting one; with an open eye and a loss the comparison is
        // false and the sword appears.
        const bool isWon = stages > 2, isShield = isEyeOpen == isWon;
        turn(card, others);
        lay(card, isShield ? "card_shield" : "card_sword");
        lay(others[0], isShield ? "card_sword" : "card_shield");
        if (!isShield) soundAfter(0.95, "sword");
        // The card shows "X" in place of the number, but the number is still added to the score.
        if (isWon) award(card, int(nextArg()), "X");
        flash(card, isWon);
        soundAfter(0.9, isWon ? "show_yes" : "show_no");
        // there is no fourth stage, even if the list is longer
        while (hasArgs()) nextArg();
        // Runs beside the finale, which begins after 4.5 seconds. The cards are gone after 6,
        // before the large Medusa starts to appear at 7.5.
        shown.run(endStages());
        co_await seconds(4.5);
        co_await finale(isWon, isEyeOpen);
    }

    Script endStages() {
        co_await seconds(5);
        shown.tween(_message.get(), {{"alpha", 0}}, {.seconds = 1});
        co_await clear();
    }

    // --- cards

    void say(const std::string& row, double delay = 0.5, double seconds = 0.5) {
        // There is one message at a time; the previous one goes without a fade unless the caller
        // has waited for it.
        if (_message) _message->dispose();
        _message = put(row);
        _message->setAlpha(0);
        shown.tween(_message.get(), {{"alpha", 1}}, {.seconds = seconds, .delay = delay});
    }

    Script deal(std::string row) {
        Ref<Sprite> cards = put<Sprite>(row);
        cards->setAlpha(0);
        // Has to come before the loop, which goes through offered().
        offer(cards, "card_");
        // stop the sparks, which play only if the picked card is the right one
        for (const Card& card : offered()) {
            if (auto* particle = inside(card).child<BaseAction>("particle")) particle->close();
        }
        co_await tween(cards, {{"alpha", 1}}, {.seconds = 0.5, .delay = 0.5});
    }

    Script clear() {
        // Held in a Ref so that the same cards are disposed after the wait.
        Ref<Sprite> cards(field());
        co_await tween(cards, {{"alpha", 0}}, {.seconds = 1});
        cards->dispose();
    }

    std::vector<Card> besides(const Card& card) const {
        auto cards = offered();
        // The remaining cards keep their order, so play() can address them by index.
        std::erase(cards, card);
        return cards;
    }

    /// Puts the figure on a card that turns over. Cards that were not picked are darkened.
    void lay(const Card& card, const std::string& row, const std::string& effect = {}) {
        // Decides the timing too. The back of the picked card closes from 0.3 to 0.6 seconds and
        // its figure opens from 0.6 to 0.9; the other cards do the same from 3 to 3.6.
        const bool isPicked = card == _picked;
        Ref<DisplayObject> figure = put(row, &inside(card));
        figure->setName("card");
        if (!isPicked) {
            auto shade = make<ColorMatrixFilter>();
            shade->adjustContrast(-0.5);
            shade->adjustBrightness(-0.3f);
            figure->setFilter(shade);
        }
        // The figure may come with a scale of its own, so that is the goal of the tween and not 1.
        const float width = figure->scaleX();
        figure->setScaleX(0);
        shown.tween(figure.get(), {{"scaleX", width}},
                    {.seconds = 0.3, .ease = ease::out, .delay = isPicked ? 0.6 : 3.3});
        if (isPicked) shown.run(enliven(figure, card, effect));
    }

    Script enliven(Ref<DisplayObject> figure, Card card, std::string row) {
        // By now the figure has opened fully.
        co_await seconds(0.9);
        if (!row.empty()) {
            Ref<DisplayObject> effect = put(row, &inside(card));
            effect->setAlpha(0.8f);
            shown.tween(effect.get(), {{"scale", 2}}, {.seconds = 1, .ease = ease::in, .delay = 0.3});
            shown.tween(effect.get(), {{"alpha", 0}}, {.seconds = 0.5, .ease = ease::out, .delay = 1.2});
        }
        co_await seconds(2);
        // A figure that is a clip joins the scheduler 2.9 seconds after the turn, with or without
        // an effect.
        if (auto* clip = dynamic_cast<Clip*>(figure.get())) Qel::scheduler().add(clip);
    }

    void turn(const Card& card, const std::vector<Card>& others) {
        // Remembered for lay(), which is called next for the same cards.
        _picked = card;
        soundAfter(0.3, "show_card");
        soundAfter(3, "show_other");
        auto hide = [&](const Card& which, double delay) {
            shown.tween(inside(which).child("back"), {{"scaleX", 0}},
                        {.seconds = 0.3, .ease = ease::in, .delay = delay});
        };
        hide(card, 0.3);
        for (const Card& other : others) hide(other, 3);
    }

    /// Puts numbers on the other cards, all from the range of the first stage.
    void decoys(const std::vector<Card>& others) {
        // The row's first two numbers are the bounds between which the decoys are drawn.
        const Value row = payoutRow();
        for (const Card& other : others) {
            Ref<TextField> text = putNumber(between(row[0].number(), row[1].number()), &inside(other));
            text->setPosition(0, -175);
            // Opens at 3.3 seconds, together with the figures of the cards that were not picked.
            text->setScaleX(0);
            shown.tween(text.get(), {{"scaleX", 1}}, {.seconds = 0.3, .ease = ease::out, .delay = 3.3});
        }
    }

    /// A number rises from the card and drops into the score.
    void award(const Card& card, int value, const char* sign = nullptr) {
        shown.run(fly({card->x(), card->y() - 200}, value, sign ? sign : std::to_string(value)));
    }
    Script fly(Point from, int value, std::string words) {
        // Waits until the picked card has turned over.
        co_await seconds(0.9);
        Ref<TextField> text = putNumber(value);
        text->setText(words);
        text->setPosition(from);
        const DisplayObject& goal = *root()->child("scoreText");
        // The sideways move takes one second, as long as the rise and the drop together, so the
        // number arrives on both axes at once.
        shown.tween(text.get(), {{"x", goal.x() + goal.width() / 2}}, {.seconds = 1});
        co_await tween(text, {{"y", 100}}, {.seconds = 0.5, .ease = ease::out});
        co_await tween(text, {{"y", goal.y()}}, {.seconds = 0.5, .ease = ease::in});
        text->dispose();
        // The score is read only now, after the flight, so that the number is added to the score
        // as it stands on arrival.
        co_await countTo(score() + value, 0.5);
    }

    void soundAfter(double delay, const std::string& name) {
        // The name is copied into the lambda, because the caller's string may be gone when the
        // delay is over.
        shown.after(delay, [this, name] { sound(name); });
    }

    // --- light

    Ref<DisplayObject> light(Color color, float alpha, bool isBehind = true) {
        Ref<DisplayObject> quad = put("light");
        static_cast<Quad&>(*quad).setColor(color);
        quad->setAlpha(alpha);
        // Placed directly above "medusa_bg", so the light falls on the background but stays below
        // what lies further in front.
        if (isBehind) root()->setIndex(quad.get(), size_t(root()->indexOf(root()->child("medusa_bg")) + 1));
        return quad;
    }

    void flash(const Card& card, bool isGood) {
        if (isGood) shown.run(sparkle(card));
        // A good card adds sparks and a blue-green light; a bad one gets a red light alone.
        shown.run(flare(light(isGood ? 0x55FFFF : 0xFF0000, 0.001f), 1));
    }
    Script flare(Ref<DisplayObject> quad, double delay) {
        co_await tween(quad, {{"alpha", 0.3}}, {.seconds = 0.3, .delay = delay});
        co_await tween(quad, {{"alpha", 0}}, {.seconds = 0.2, .delay = 0.1});
        quad->dispose();
    }
    Script sparkle(Card card) {
        // A card without a "particle" child simply doesn't sparkle.
        Ref<BaseAction> particle(inside(card).child<BaseAction>("particle"));
        if (!particle) co_return;
        co_await seconds(0.8);
        particle->start();
        co_await seconds(1.2);
        co_await tween(particle, {{"alpha", 0}}, {.seconds = 0.5});
        particle->close();
    }

    // --- the end, with a large Medusa

    Script finale(bool isWon, bool isEyeOpen) {
        shown.tween(root()->child("medusa_bg"), {{"alpha", 0}}, {.seconds = 0.3, .delay = 3});
        Ref<Clip> medusa = put<Clip>("medusa_big");
        medusa->setAlpha(0);
        Qel::scheduler().add(medusa.get());
        shown.tween(medusa.get(), {{"alpha", 1}}, {.seconds = 0.5, .delay = 3});
        // The background goes and Medusa comes at 3 seconds, but only 2 are waited for here. The
        // delays in petrify(), strike() and lose() therefore count from one second before she
        // starts to appear.
        co_await seconds(2);
        if (!isWon) {
            co_await lose();
            co_return;
        }
        if (isEyeOpen)
            co_await petrify(medusa);
        else
            co_await strike(medusa);
        Ref<DisplayObject> dawn = put("goodEndBackground");
        dawn->setAlpha(0);
        shown.tween(dawn.get(), {{"alpha", 1}}, {.seconds = 1, .delay = 0.5});
        say("message_congratulations", 1.5, 1);
        co_await seconds(4);
    }

    /// The shield throws back Medusa's look, which turns her to stone.
    Script petrify(Ref<Clip> medusa) {
        // In front of everything so far, unlike the lights of the cards.
        Ref<DisplayObject> glare = light(0x55FF55, 0, false);
        shown.tween(glare.get(), {{"alpha", 0.3}}, {.seconds = 0.5, .delay = 2.6});
        shown.tween(glare.get(), {{"alpha", 0}},
                    {.seconds = 0.2, .delay = 3.2, .onComplete = [glare] { glare->dispose(); }});
        soundAfter(2.6, "kill2");
        co_await seconds(3.3);
        // Stone doesn't move, so the clip stops just before it turns grey.
        medusa->stop();
        auto stone = make<ColorMatrixFilter>();
        stone->tint(0x999999);
        medusa->setFilter(stone);

        // cracks run down from Medusa's head
        Ref<DisplayObject> crack = put("crack_effect");
        // The mask is 1 high, so its vertical scale equals its height: growing to a scale of 400
        // uncovers 400 units of the crack from the top.
        auto cover = make<Quad>(crack->ownBounds().width, 1);
        crack->setMask(cover);
        const double height = crack->ownBounds().height;
        soundAfter(1.7, "kill3");
        co_await tween(cover, {{"scaleY", height}}, {.seconds = 0.5, .delay = 1.7});
        co_await seconds(0.5);
    }

    Script strike(Ref<Clip> medusa) {
        soundAfter(2.5, "kill1");
        Ref<Clip> blow = put<Clip>("atk");
        blow->setAlpha(0);
        co_await tween(blow, {{"alpha", 1}}, {.seconds = 0.1, .delay = 2.5});
        // Frames count from 0, so a clip of 10 frames ends at 9. The whole blow takes 0.1 seconds
        // and then fades.
        shown.tween(blow.get(), {{"currentFrame", double(blow->frameCount() - 1)}}, {.seconds = 0.1});
        shown.tween(blow.get(), {{"alpha", 0}},
                    {.seconds = 0.1, .delay = 0.1, .onComplete = [blow] { blow->dispose(); }});
        // Kept so that the jolt of 30 units ends exactly where it began.
        const double x = medusa->x(), y = medusa->y();
        co_await tween(medusa, {{"x", x + 30}, {"y", y + 30}}, {.seconds = 0.05});
        co_await tween(medusa, {{"x", x}, {"y", y}}, {.seconds = 0.05});
        medusa->stop();
        auto pallor = make<ColorMatrixFilter>();
        medusa->setFilter(pallor);
        co_await tween(0, 0.7,
                       [pallor](double hue) {
                           // Each step sets the full hue anew; without the reset the adjustments
                           // would pile up.
                           pallor->reset();
                           pallor->adjustHue(float(-hue));
                       },
                       {.seconds = 0.4});
        co_await seconds(0.1);
    }

    Script lose() {
        soundAfter(2, "dead");
        Ref<DisplayObject> blood = light(0xFF0000, 0);
        blood->setBlendMode(BlendMode::overlay);
        shown.tween(blood.get(), {{"alpha", 1}}, {.seconds = 0.7});
        shown.run(shine(558, 1));
        shown.run(shine(441, -1));
        auto blur = make<BlurFilter>(0.f, 0.f);
        // Blurs the whole game, not just Medusa. It has to come off again before the closing
        // message, or that would be blurred as well.
        root()->setFilter(blur);
        shown.tween(blur.get(), {{"blur", 10}}, {.seconds = 1, .delay = 3.5});
        Ref<DisplayObject> night = light(0, 0, false);
        // The dark is complete after 5.3 seconds. Only then are the filter and the red light
        // removed, so the change can't be seen.
        co_await tween(night, {{"alpha", 1}}, {.seconds = 0.5, .delay = 4.8});
        co_await seconds(0.2);
        root()->setFilter({});
        blood->dispose();
        say("message_lostgame", 0.5, 1);
        co_await seconds(3);
    }

    /// Rays shine from one of Medusa's eyes.
    Script shine(float x, int direction) {
        auto random = [] { return float(Qel::random().next()); };
        Ref<Sprite> burst = put<Sprite>("burst");
        // The random step averages about 3.14, which gives roughly 230 rays.
        for (float angle = 0; angle < 720; angle += 6.28f * random()) {
            const float length = 300 + 100 * random(), width = 10 + 20 * random();
            auto& ray = burst->add<Sprite>();
            ray.setRotation(angle);
            auto& inner = ray.add<Quad>(length * 0.4f, width, 0x00FF00);
            inner.setRotation(angle);
            auto& outer = ray.add<Quad>(length * 0.6f, width, 0x00FF00);
            outer.setX(length * 0.4f);
            // `corner + 1` is the right-hand corner of the same edge. Alpha rises from 0.03 to 0.3
            // along the inner quad and falls from 0.3 to 0 along the outer one, so a ray is
            // brightest where the two meet, at 40% of its length.
            for (int corner : {Quad::topLeft, Quad::bottomLeft}) {
                inner.setVertexColor(corner, 0xFFFFFF);
                inner.setVertexAlpha(corner, 0.03f);
                inner.setVertexAlpha(corner + 1, 0.3f);
                outer.setVertexAlpha(corner, 0.3f);
                outer.setVertexAlpha(corner + 1, 0);
            }
        }
        burst->setPosition(x, 326);
        burst->setAlpha(0);
        burst->setScale(0);
        burst->setBlendMode(BlendMode::add);
        shown.tween(burst.get(), {{"scale", 1.5}, {"alpha", 0.2}}, {.seconds = 2, .delay = 1.8});
        // Takes longer than the sprite lives, so the rays are still turning when they disappear.
        shown.tween(0, direction * 2 * std::numbers::pi,
                    [burst](double angle) { burst->setRotation(float(angle)); }, {.seconds = 10});
        co_await seconds(5);
        burst->dispose();
    }

    void onClosed() override {
        // The game may close in the middle of lose(), while the blur is still on the root.
        if (root()) root()->setFilter({});
        _message = {};
        _picked = {};
        PickGame::onClosed();
    }

    Ref<DisplayObject> _message;
    // Set by turn() and read by lay(); valid for the current stage.
    Card _picked;
};

template Ref<Object> makeTheme<MedusaGame>(const Value&);

}
