/*
 * Runs a game of eating dishes, framed by eyes that open at the start and close at the bad dish.
 * begin shows the opening card, sets out the food and opens the eyes. reveal and surprise both
 * hand the dish to eat, which swaps it for a picture and bites pieces out of that. _eyes is one
 * shape in two roles: first a black cover over the table, then the mask through which the root is
 * seen. openEyes ends the second role, after the surprise or when the game closes.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A table full of food, seen through the player's eyes, which close at one of the dishes.
class HanselAndGretelGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    Script begin() override {
        picks().setAtOnce(true);
        picks().onHover = [this](DisplayObject& food, bool isOver) {
            if (isOver)
                food.setFilter(make<GlowFilter>(0xFFFFFF, 2, 1));
            else
                pulse(food, 0xFFFFFF);
        };
        if (auto* fire = root()->child<Clip>("fire")) Qel::scheduler().add(fire);
        Ref<Sprite> table = put<Sprite>("food");
        offer(table, "food_");
        // Random delays of up to a second keep the dishes from pulsing in step.
        for (const auto& food : offered())
            shown.after(Qel::random().next(), [this, food] { pulse(*food, 0xFFFFFF); });

        _eyes = make<Shape>();
        _eyes->ellipse({0, 0, 1500, 900}, 0);
        _eyes->alignPivot();
        _eyes->setPosition(480, 320);
        _eyes->setScale(1.5); // at this size the eyes are closed on long screens too
        _eyes->setFilter(make<GlowFilter>(0, 2, 5));
        root()->add(_eyes);
        Ref<Sprite> card = put<Sprite>("opening");
        for (const auto& words : card->children()) {
            if (auto* text = dynamic_cast<TextField*>(words.get())) Qel::setTextFieldHtmlString(*text);
        }
        if (DisplayObject* caption = card->child("bingeing")) pulse(*caption, 0x999900);
        sound("opening");
        co_await seconds(3);

        sound("bingeing_button");
        // Here the cover becomes the mask: what lay over the table now decides which part of it is
        // seen. The height is set to 0 before setMask, so the change itself reveals nothing.
        _eyes->removeFromParent();
        _eyes->setScaleX(0.8f);
        _eyes->setScaleY(0);
        root()->setMask(_eyes);
        shown.tween(card.get(), {{"alpha", 0}}, {.seconds = 0.3, .onComplete = [card] { card->dispose(); }});
        sound("open_eyes");
        // Both scales are now 0.8, an ellipse of 1200 by 720, so the next tween can widen it
        // evenly.
        co_await tween(_eyes, {{"scaleY", 0.8}}, {.seconds = 2.5, .ease = ease::inBounce, .delay = 0.2});
        co_await tween(_eyes, {{"scale", 1.5}}, {.seconds = 0.5}); // wide enough for the corners of any screen
    }

    void pulse(DisplayObject& thing, Color color) {
        auto glow = make<GlowFilter>(color, 2, 1);
        // The tween below works on the glow and not on the thing, so taking the filter off, as eat
        // does, is enough to end the visible pulsing.
        thing.setFilter(glow);
        shown.tween(glow.get(), {{"blur", 5}}, {.seconds = 0.9, .repeat = 0, .reverse = true});
    }

    Script reveal(Ref<DisplayObject> food, int value) override {
        // Read before eat, which disposes the food.
        const Point place = middle(*food);
        co_await eat(food);
        Ref<TextField> number = putNumber(value);
        number->setPosition(place);
        sound("score");
        number->setAlpha(0);
        const float y = place.y;
        shown.tween(number.get(), {{"y", y + 30}}, {.seconds = 0.5});
        shown.tween(number.get(), {{"alpha", 1}}, {.seconds = 0.3});
        shown.tween(number.get(), {{"y", y - 70}}, {.seconds = 0.8, .delay = 1});
        double at = 1;
        // Going through 0, -1, 0 and 1, the width turns the number once around its upright axis,
        // from 1 to 1.8 seconds. The rise above and the fade below end at 1.8 too.
        for (double width : {0, -1, 0, 1}) {
            shown.tween(number.get(), {{"scaleX", width}}, {.seconds = 0.2, .delay = at});
            at += 0.2;
        }
        co_await tween(number, {{"alpha", 0}}, {.seconds = 0.3, .delay = 1.5});
        number->dispose();
        setScore(score() + value);
    }

    /// The food is eaten in four bites, one from each corner.
    Script eat(Ref<DisplayObject> food) {
        constexpr float SHARPNESS = 2;
        food->setFilter({});
        const float width = food->width(), height = food->height();
        auto left = make<RenderTexture>(width, height, SHARPNESS);
        // Draws the food with its scale but without its position, so that it starts at the corner
        // of the texture.
        left->draw(*food, {food->scaleX(), 0, 0, food->scaleY(), 0, 0});
        Ref<Image> picture = make<Image>(left);
        picture->alignPivot();
        picture->setPosition(food->x() + width / 2, food->y() + height / 2);
        picture->setTouchable(false);
        field()->add(picture);
        food->dispose();
        // pulse at once as an answer to the touch, because the first bite comes later
        shown.tween(picture.get(), {{"scale", 1.2}}, {.seconds = 0.15, .repeat = 2, .reverse = true});

        auto bite = make<Shape>();
        // The bite is as large as the food and is centred on a corner. On food of 100 by 80 it
        // reaches 50 across and 40 down, so the four bites meet at the middles of the edges. The
        // scrap left in the centre goes with the picture.
        bite->ellipse({-width / 2, -height / 2, width, height}, 0);
        bite->setBlendMode(BlendMode::erase);
        std::vector<Point> corners{{0, 0}, {width, 0}, {0, height}, {width, height}};
        co_await seconds(1);
        while (!corners.empty()) {
            sound("eat");
            // A used corner leaves the list, so the bites come in random order and none is
            // repeated.
            const size_t next = Qel::random().index(corners.size());
            left->draw(*bite, {1, 0, 0, 1, corners[next].x, corners[next].y});
            corners.erase(corners.begin() + ptrdiff_t(next));
            co_await seconds(0.3 + 0.3 * Qel::random().next());
        }
        sound("eat");
        picture->dispose();
        // Comes after the picture, which draws from this texture.
        left->dispose();
    }

    Script surprise(Ref<DisplayObject> food) override {
        co_await eat(food);
        for (const auto& other : offered()) other->setFilter({});
        Ref<Sprite> smoke = make<Sprite>();
        smoke->setTouchable(false);
        // Puts the smoke just below the topmost child.
        root()->insert(root()->childCount() - 1, smoke);
        for (int i = 0; i < 5; ++i) addSmoke(*smoke);
        sound("poisoning");
        // Ends after 2 + 1 = 3 seconds, just when the closing below starts, so the two tweens do
        // not pull at the height at the same time.
        shown.tween(_eyes.get(), {{"scale", 0.8}}, {.seconds = 1, .delay = 2});
        co_await tween(_eyes, {{"scaleY", 0}}, {.seconds = 3, .ease = ease::inBounce, .delay = 3});
        sound("close_eyes");
        smoke->dispose();
        // Done behind closed eyes: when openEyes takes the mask away, the food is already gone.
        field()->dispose();
        openEyes();
    }

    void addSmoke(Sprite& smoke) {
        auto random = [] { return float(Qel::random().next()); };
        Ref<DisplayObject> puff = put(fmt::format("smoke{}", 1 + int(4 * random())), &smoke);
        puff->setAlpha(0);
        puff->setPosition(-100 + 200 * random(), -100 + 100 * random());
        puff->setScale(2.5);
        puff->setRotation(0.785f * random());
        shown.tween(puff.get(), {{"alpha", 0.7}}, {.seconds = 3 * random()});
    }

    // surprise and onClosed both call this, so it has to work a second time and also when the eyes
    // were never made.
    void openEyes() {
        if (root()) root()->setMask({});
        if (_eyes) _eyes->dispose();
        _eyes = {};
    }
    void onClosed() override {
        openEyes();
        PickGame::onClosed();
    }

    /// The score has up to four digits that turn over, the thousands first.
    void setScore(int value) override {
        PickGame::setScore(value);
        Sprite* panel = root()->child<Sprite>("scoreText");
        // Place 1 holds the units: 1250 is taken apart as 0, 5, 2, 1. The thousands turn at once,
        // and the units wait 0.4 * 3 = 1.2 seconds. Leading places stay empty, but a score of 0
        // still shows one 0.
        for (int place = 1, rest = value; panel && place <= 4; ++place, rest /= 10) {
            auto* holder = panel->child<Sprite>(fmt::format("scoreText_{}", place));
            auto* text = holder ? holder->child<TextField>("scoreText") : nullptr;
            const std::string digit = rest > 0 || place == 1 ? std::to_string(rest % 10) : "";
            if (text && text->text() != digit)
                shown.run(flip(Ref(holder), Ref(text), digit, 0.4 * (4 - place)));
        }
    }
    // Takes its arguments by value, because it goes on running after the loop in setScore has
    // dropped them.
    Script flip(Ref<Sprite> holder, Ref<TextField> text, std::string digit, double delay) {
        co_await tween(holder, {{"scaleY", 0}}, {.seconds = 0.2, .delay = delay});
        // Changed while the holder has no height, so the swap is not seen.
        text->setText(digit);
        co_await tween(holder, {{"scaleY", 1}}, {.seconds = 0.2});
    }

    Ref<Shape> _eyes;
};

template Ref<Object> makeTheme<HanselAndGretelGame>(const Value&);

}
