#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A penguin hops from floe to floe. Each number of the server's list is a life: it is split into parts, one
/// for every hop, and the hop after the last part goes wrong.
class SnowGame : public PickGame {
    using PickGame::PickGame;
    static constexpr const char* FLOE = "ices_";
    static constexpr float STAND = 150, COLUMN = 240; ///< STAND is the penguin's x; COLUMN lies between floes

    /// Splits a number into parts, each about twice as large as the one before.
    static std::vector<int> hops(int value) {
        std::vector<int> parts;
        for (int step = 2, part = 0; value >= step; step *= 2) {
            part = step + int(step * Qel::random().next());
            if (part >= value) break;
            parts.push_back(part);
            value -= part;
        }
        if (value > 0 && parts.empty()) parts.push_back(std::exchange(value, 0));
        for (size_t i = 0; value > 0; i = (i + 1) % parts.size()) {
            const int more = std::min(value, int(i) + 1);
            parts[i] += more;
            value -= more;
        }
        return parts;
    }

    Script play() override {
        picks().setGlow({.color = 0x6A8AFF, .alpha = 3, .blur = 5});
        _lives = 3;
        for (int life = 1; life <= _lives; ++life) part(fmt::format("life_{}", life)).setAlpha(1);
        spreadSea();
        co_await setOut();
        do {
            for (int part : hops(hasArgs() ? int(nextArg()) : 0)) {
                co_await hop();
                Ref<TextField> number = showNumber(part, *_role);
                number->setY(number->y() - 80); // above the penguin's head
                gain(part, 0.3);
                shown.tween(number.get(), {{"y", number->y() - 110}, {"alpha", 0}}, {.seconds = 1});
            }
            co_await hop();
            co_await die();
            if (_lives > 0) part(fmt::format("life_{}", _lives--)).setAlpha(0.25f);
            co_await seconds(0.6);
            if (hasArgs()) co_await setOut();
        } while (hasArgs());
        co_await seconds(0.6);
    }

    // --- floes and sea

    /// Builds the near part of the sea, with ice cubes far apart. They stay when the floes change.
    void spreadSea() {
        constexpr int CUBES = 5;
        constexpr float APART = 900;
        _sea = put<Sprite>("nearBackground");
        root()->setIndex(_sea.get(), 1); // above the open sea
        for (int i = 0; i < CUBES; ++i) {
            Ref<DisplayObject> cube = put(fmt::format("cube{}", 1 + Qel::random().index(2)), _sea.get());
            cube->setPosition(350 + APART * float(i) + float(500 * Qel::random().next()),
                              float(300 + 240 * Qel::random().next()));
        }
    }

    /// Moves the scene back to its beginning, where new floes appear.
    Script setOut() {
        for (const auto& child : std::vector(_sea->children().begin(), _sea->children().end())) {
            if (child->name() == FLOE) child->dispose();
        }
        const bool isBack = _sea->x() < 0;
        DisplayObject& far = part("farBackground");
        const double time = isBack ? 1.5 - far.x() / 240 : 0;
        _next = 0;
        _floe = lay({0, 440});
        extend(0);
        if (isBack) {
            for (const auto& child : _sea->children()) {
                if (child->name() != FLOE) continue;
                child->setAlpha(0);
                shown.tween(child.get(), {{"alpha", 1}}, {.seconds = 1, .delay = time - 1});
            }
            shown.tween(&far, {{"x", 0}}, {.seconds = time});
            co_await tween(_sea, {{"x", 0}}, {.seconds = time});
        }
        _role = put<Clip>("role");
        _role->alignPivot(0.5f, 0.9f);
        _role->setPosition(STAND, 440);
        if (!isBack) co_return;
        _role->setAlpha(0.6f);
        co_await tween(_role, {{"alpha", 1}}, {.seconds = 0.7});
    }
    Ref<Clip> lay(Point place) {
        Ref<Clip> floe = put<Clip>(fmt::format("ices{}", 1 + Qel::random().index(3)), _sea.get());
        _sea->setIndex(floe.get(), 0);
        floe->setName(FLOE);
        floe->alignPivot();
        floe->setPosition(STAND + place.x, place.y);
        return floe;
    }
    static constexpr float EDGE = 1180; ///< right edge of the widest window
    /// Adds floes until they reach beyond the right edge.
    void extend(float sea) {
        while (float(_next) * COLUMN + sea < EDGE) {
            ++_next;
            auto wave = [](double range) { return float(range * Qel::random().next()); };
            const bool isDouble = Qel::random().chance(0.4);
            const int row = int(Qel::random().index(3));
            for (int i = 0; i < 3; ++i) {
                if (isDouble ? i != 1 : i == row)
                    lay({float(_next) * COLUMN + wave(50) - 25, 330 + 90 * float(i) + wave(20)});
            }
        }
    }
    std::vector<Ref<DisplayObject>> ahead() const {
        std::vector<Ref<DisplayObject>> floes;
        for (const auto& floe : _sea->children()) {
            const float x = floe->x() + _sea->x();
            if (floe->name() == FLOE && x > STAND + 80 && x < EDGE) floes.push_back(floe);
        }
        return floes;
    }

    Script hop() {
        Ref<DisplayObject> picked = co_await picks().among(ahead());
        picked->setFilter({});
        sound("jump");
        shown.tween(_floe.get(), {{"alpha", 0}}, {.seconds = 0.4});
        _floe = Ref<Clip>(static_cast<Clip*>(picked.get()));
        const double way = picked->x() + _sea->x() - STAND, time = 0.3 + way / 1200, y = picked->y();
        const double top = std::min<double>(_role->y(), y) - 130;
        _role->setCurrentFrame(1);
        extend(_sea->x() - float(way)); // before the sea moves, so that no floe appears in sight
        shown.tween(_sea.get(), {{"x", _sea->x() - way}}, {.seconds = time});
        if (DisplayObject* far = find("farBackground"))
            shown.tween(far, {{"x", std::max(far->x() - way / 16, -200.0)}}, {.seconds = time});
        co_await tween(_role, {{"y", top}}, {.seconds = time / 2, .ease = ease::out});
        co_await tween(_role, {{"y", y}}, {.seconds = time / 2, .ease = ease::in});
        _role->setCurrentFrame(0);
    }

    // --- the end of a life

    Script splash(double delay) {
        co_await seconds(delay);
        Ref<Clip> water = put<Clip>("splash");
        water->alignPivot(0.5, 1);
        water->setPosition(_role->x(), _role->y() + 40);
        co_await run(water);
        water->dispose();
    }

    Script die() {
        co_await seconds(0.2);
        const double y = _role->y();
        switch (Qel::random().index(4)) {
        case 0: { // a shark comes up
            sound("shark");
            Ref<DisplayObject> shark = put("shark");
            shark->alignPivot();
            shark->setPosition(STAND, float(y) + 250);
            shown.run(splash(0.2));
            co_await tween(shark, {{"y", y - 60}}, {.seconds = 0.4, .ease = ease::out});
            _role->setVisible(false);
            _floe->setVisible(false);
            co_await tween(shark, {{"y", y + 400}}, {.seconds = 0.6, .ease = ease::in, .delay = 0.3});
            shark->dispose(); // below an upper floe its nose would stay in sight
            break;
        }
        case 1: // the penguin slides off the floe
            sound("slip");
            co_await tween(_role, {{"x", STAND + 70}, {"rotation", -0.6}}, {.seconds = 0.3});
            shown.run(splash(0.2));
            co_await tween(_role, {{"y", y + 130}, {"rotation", -1.5}, {"alpha", 0}}, {.seconds = 0.5});
            break;
        case 2: // the floe breaks
            sound("crachedIce");
            co_await run(_floe);
            shown.run(splash(0));
            co_await tween(_role, {{"y", y + 110}, {"alpha", 0}}, {.seconds = 0.6});
            break;
        default: // the floe turns over, and the penguin comes up frozen
            sound("spinIce");
            shown.tween(_floe.get(), {{"rotation", 3.14}}, {.seconds = 0.5, .repeat = 2});
            shown.run(splash(0.2));
            co_await tween(_role, {{"y", y + 60}, {"scaleY", 0}}, {.seconds = 0.5});
            _role->setCurrentFrame(2);
            co_await tween(_role, {{"y", y}, {"scaleY", _role->scaleX()}}, {.seconds = 0.5});
            co_await tween(_role, {{"alpha", 0}}, {.seconds = 0.4, .delay = 0.7});
        }
        _role->dispose();
    }

    void onClosed() override {
        _sea = {};
        if (DisplayObject* far = find("farBackground")) far->setX(0);
        PickGame::onClosed();
    }

    int _lives = 3, _next = 0;
    Ref<Sprite> _sea;
    Ref<Clip> _role, _floe;
};

template Ref<Object> makeTheme<SnowGame>(const Value&);

}
