/*
 * Runs a chain of rooms in which a drawn curtain uncovers a number, until one uncovers a ghost
 * instead. reveal() opens the curtain, adds the number to the score and calls walkOn(), which
 * slides in a fresh room and offers its curtains. surprise() ends the chain: it shows the ghost
 * and moves on to no other room. Both look up the shadow and the ghost in the current room by the
 * curtain's number, so _room must be the room that the curtain belongs to.
 */
#include "Qel.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A room with three curtains for every number. After the last number the picked curtain hides a ghost.
class HospitalGame : public PickGame {
    using PickGame::PickGame;

    Script begin() override {
        picks().setGlow({.color = 0xFFFC00});
        _room = putScene("view");
        offer(_room, "cloth");
        co_return;
    }

    // Cutting the five letters of "cloth" pairs "cloth2" with "shadow2"; a missing shadow is
    // skipped. The curtain must be a clip, as the cast is not checked.
    Script draw(Ref<DisplayObject> curtain) {
        sound("click");
        if (DisplayObject* shadow = _room->child("shadow" + curtain->name().substr(5)))
            shown.tween(shadow, {{"alpha", 0}}, {.seconds = 0.3});
        co_await run(Ref<Clip>(static_cast<Clip*>(curtain.get())));
    }
    DisplayObject& ghostBehind(const DisplayObject& curtain) const {
        return *_room->child("ghost" + curtain.name().substr(5));
    }

    Script reveal(Ref<DisplayObject> curtain, int value) override {
        co_await draw(curtain);
        sound("hit");
        Ref<TextField> number = showNumber(value, ghostBehind(*curtain));
        number->setScale(0.1f);
        number->setAlpha(0.1f);
        co_await tween(number, {{"y", number->y() - 100}, {"alpha", 1}, {"scale", 1}},
                       {.seconds = 0.5, .ease = ease::in});
        shown.tween(number.get(), {{"alpha", 0}}, {.seconds = 0.5});
        // The count lasts half a second for each power of ten: 100 takes one second, while 1 is
        // added without delay.
        co_await countTo(score() + value, value > 1 ? std::log10(value) * 0.5 : 0);
        co_await walkOn();
    }

    Script walkOn() {
        sound("next_round");
        Ref<Sprite> old = _room, next = putScene("view");
        const float width = old->width();
        // The old room moves just ahead of the new one and overlaps it by 3. At a width of 960 the
        // new room goes from 960 to 0 and the old one from 3 to -957.
        co_await tween(width, 0,
                       [=](double x) {
                           next->setX(float(x));
                           old->setX(float(x) - width + 3);
                       },
                       {.seconds = 1});
        old->dispose();
        // The new room has to be current before its curtains are offered, since draw() and
        // ghostBehind() search in _room.
        _room = next;
        offer(next, "cloth");
    }

    Script surprise(Ref<DisplayObject> curtain) override {
        DisplayObject& ghost = ghostBehind(*curtain);
        ghost.setVisible(true);
        co_await draw(curtain);
        sound("ghost");
        // The curtains that were not picked get made-up numbers.
        for (const auto& other : offered()) {
            if (other == curtain) continue;
            Ref<TextField> number = showNumber(imagined(), *other);
            number->setAlpha(0.75f);
        }
        co_await run(Ref<Clip>(static_cast<Clip*>(&ghost)));
        sound("ghost_bawl");
        ghost.setVisible(false);
        Ref<DisplayObject> leap = put("gohst_end");
        leap->alignPivot();
        leap->setScale(0.1f);
        leap->setAlpha(0.5f);
        leap->setPosition(middle(ghost));
        co_await tween(leap, {{"x", 480}, {"y", 320}, {"alpha", 1}, {"scale", 1}}, {.seconds = 1});
        leap->dispose();
        co_await seconds(1);
    }

    Ref<Sprite> _room;
};

template Ref<Object> makeTheme<HospitalGame>(const Value&);

}
