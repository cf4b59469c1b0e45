#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Three crypts with five coffins each. The player opens one coffin in each crypt, then the others show what
/// they hold.
class DraculaGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 1); }

private:
    bool hasSurprise() const override { return false; }
    Script begin() override {
        startRound();
        co_return;
    }

    /// Starts the next round. The last one always shows the third crypt, so a short list begins with a later
    /// crypt.
    void startRound() {
        if (!hasArgs()) return;
        _round = std::clamp(4 - int(args().size()), 1, 3);
        for (Ref<DisplayObject>& old : {std::ref(_crypt), std::ref(_coffins)}) {
            if (old) old->dispose();
        }
        _crypt = put(fmt::format("bonus_bg{}", _round));
        root()->setIndex(_crypt.get(), 0);
        Ref<Sprite> coffins = put<Sprite>(fmt::format("coffinList{}", _round));
        coffins->setName("conffinList");
        _coffins = coffins;
        offer(coffins, "coffin");
    }

    Script reveal(Ref<DisplayObject> coffin, int value) override {
        coffin->setVisible(false);
        sound(fmt::format("open_coffin{}", _round));
        Ref<Sprite> opened = put<Sprite>(fmt::format("opening{}", _round), field());
        opened->setPosition(coffin->x(), coffin->y());
        co_await lift(opened);
        place(value, *field(), {coffin->x(), coffin->y()});
        setScore(score() + value);
        co_await seconds(0.75);

        const Value row = payoutRow();
        for (const auto& other : offered()) {
            // add the number over the closed coffin, not to it, or the number would fade with the coffin
            place(between(row[_round - 1].number(), row[_round].number()), *field(), {other->x(), other->y()})
                ->setScale(0.7f);
            other->setAlpha(0.5);
        }
        co_await seconds(1.3);
        shown.tween(_crypt.get(), {{"alpha", 0.3}}, {.seconds = 1});
        shown.tween(_coffins.get(), {{"alpha", 0.3}}, {.seconds = 1});
        co_await seconds(1.2);
        startRound();
    }

    Ref<TextField> place(double value, Sprite& into, Point corner) {
        constexpr Point IN_COFFIN[] = {{90, 98}, {90, 138}, {65, 90}};
        const Point point = IN_COFFIN[_round - 1];
        Ref<TextField> text = put<TextField>("scoreText", &into);
        text->setText(fmt::format("{:.0f}", value));
        text->alignPivot();
        text->setPosition(corner.x + point.x, corner.y + point.y);
        return text;
    }

    /// Opens a coffin: in the first crypt its lid bursts off, in the second it falls apart, in the third it is
    /// pushed aside.
    Script lift(Ref<Sprite> coffin) {
        if (Ref<Clip> clip = Ref(coffin->child<Clip>("clip"))) co_await run(clip);
        Ref<DisplayObject> lid(coffin->child("cover"));
        if (_round == 1) {
            coffin->child("clip")->setVisible(false);
            coffin->child("open")->setVisible(true);
            lid->setVisible(true);
            co_await tween(lid, {{"y", -100}}, {.seconds = 0.4});
            lid->setVisible(false);
        } else if (_round == 3) {
            co_await tween(lid, {{"x", -50}}, {.seconds = 1});
            co_await tween(lid, {{"x", -95}, {"y", 25}, {"rotation", -0.2}}, {.seconds = 0.6});
        }
    }

    int _round = 1;
    Ref<DisplayObject> _crypt, _coffins;
};

template Ref<Object> makeTheme<DraculaGame>(const Value&);

}
