/*
 * Lets the player pick chocolates from a box, each of which is fed to a figure that rises from
 * below the stage. A good one makes the figure happy and sends its value flying to the score; a
 * bad one makes it sick and plays the closing scene. Both outcomes share the same feeding script
 * and differ in what follows it. The figure is created once at the start and must be back below
 * the stage before the next feeding.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Sprite3D.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A box of chocolates. The player feeds a figure with them, until one is bad.
class ValentineGame : public PickGame {
    using PickGame::PickGame;
    std::string written(int score) const override { return NumberUtil::toCurrency(score, ""); }
    // The values are used as frame numbers of the face clip, so their order must match its frames.
    enum Face { HUNGRY, HAPPY, SICK };
    static constexpr float BELOW = 700;

    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xFF6A8A, .alpha = 3, .blur = 4});
        _eater = put<Sprite>("eatingSprite");
        _eater->setY(BELOW);
        Ref<Sprite3D> box = put<Sprite3D>("boxSprite");
        root()->setIndex(box.get(), 0);
        box->setScale(0.4f);
        box->setRotationX(-1.2f);
        shown.tween(box.get(), {{"rotationX", 0}}, {.seconds = 0.6, .ease = ease::out});
        co_await tween(box, {{"scale", 1}}, {.seconds = 0.6, .ease = ease::outBack});
        // Offered after the box has finished opening, so nothing can be picked while it still
        // turns and grows.
        offer(box, "choco_");
    }

    void look(Face face) { _eater->child<Clip>("face")->setCurrentFrame(face); }

    /// The chocolate flies into the mouth of the figure, which comes up from below.
    Script feed(Ref<DisplayObject> choco) {
        sound("touch");
        // Taken first, because the pivot and the parent change below; the chocolate would
        // otherwise jump when it moves from the box to the root.
        const Point place = middle(*choco);
        choco->setFilter({});
        choco->alignPivot();
        choco->setPosition(place);
        root()->add(choco);
        keep(choco);
        look(HUNGRY);
        sound("see");
        // The figure needs 0.6 seconds to come up and the chocolate 0.2 + 0.7 seconds to arrive,
        // so the mouth is in place in time.
        shown.tween(_eater.get(), {{"y", 330}}, {.seconds = 0.6, .ease = ease::out});
        co_await tween(choco, {{"scale", 0.9}}, {.seconds = 0.2});
        shown.tween(choco.get(), {{"x", 480}}, {.seconds = 0.7, .ease = ease::out});
        co_await tween(choco, {{"y", 528}, {"scale", 0.3}}, {.seconds = 0.7, .ease = ease::in});
        choco->dispose();
        sound("eat");
    }

    Script reveal(Ref<DisplayObject> choco, int value) override {
        co_await feed(choco);
        look(HAPPY);
        co_await seconds(0.7);
        sound("score");
        shown.tween(_eater.get(), {{"y", BELOW}}, {.seconds = 0.5, .ease = ease::in});
        co_await fly(value, {480, 480}, Way::overMiddle);
        co_await seconds(0.5);
    }

    Script surprise(Ref<DisplayObject> choco) override {
        co_await feed(choco);
        // the rest of the chocolate shows why it was bad
        const size_t kind = 1 + Qel::random().index(3);
        // Made a child of the figure, so it moves along when the figure is thrown aside.
        Ref<DisplayObject> rest = put(fmt::format("bad{}", kind), _eater.get());
        rest->alignPivot();
        rest->setPosition(480, 190);
        // Runs beside this script, because crawl loops without end and awaiting it would never
        // return.
        if (kind == 1) shown.run(crawl(put("insect")));
        co_await seconds(1);
        sound("startle");
        look(SICK);
        auto shock = make<ColorMatrixFilter>();
        shock->invert();
        // Two flashes of inverted colours, 0.2 seconds on and 0.2 off each, 0.8 seconds in all.
        for (double pause : {0.2, 0.2}) {
            root()->setFilter(shock);
            co_await seconds(pause);
            root()->setFilter({});
            co_await seconds(pause);
        }
        shown.tween(_eater.get(), {{"x", 960}, {"y", 300}}, {.seconds = 0.2});
        sound("vomit");
        Ref<DisplayObject> mess = put("vomit");
        mess->alignPivot();
        mess->setPosition(480, 330);
        mess->setScale(0);
        co_await tween(mess, {{"scale", 1}}, {.seconds = 0.3, .ease = ease::out});
        co_await seconds(1.5);
    }
    /// An insect from the chocolate crawls about.
    Script crawl(Ref<DisplayObject> insect) {
        insect->alignPivot();
        insect->setPosition(480, 520);
        for (;;) {
            // For random numbers from 0 to 1 the insect stays between 400 and 560 across and 380
            // and 510 down.
            const double x = 400 + 160 * Qel::random().next(), y = 380 + 130 * Qel::random().next();
            insect->setScaleX(x < insect->x() ? 1 : -1);
            co_await tween(insect, {{"x", x}, {"y", y}}, {.seconds = 0.3, .ease = ease::inOut});
        }
    }
    void onClosed() override {
        // Closing can interrupt a flash, which would leave the colours inverted.
        if (root()) root()->setFilter({});
        PickGame::onClosed();
    }

    Ref<Sprite> _eater;
};

template Ref<Object> makeTheme<ValentineGame>(const Value&);

}
