/*
 * Plays two shows on the top layer of the UI: one treasure leaves a popup for the collections
 * button, or bought items appear in a row on a dark screen and fly there. The second show is a
 * chain of timers. The darkness comes 2 seconds after the call and is gone at 9.5, the items come
 * at 3 and land at 6.5, and the copy of the button goes at 10. Callbacks hold references to the
 * objects they dispose of, so no popup has to stay open for them.
 */
#include "views/scene/popups/TreasureFlight.h"

#include "Application.h"
#include "Qel.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"

namespace dunmire {

// These tweens have no owner, because the popup that begins the show ends while it runs.

static void fade(const Ref<DisplayObject>& object, double alpha, double delay = 0) {
    Qel::scheduler().tween(object.get(), {{"alpha", alpha}}, {.seconds = 1, .delay = delay});
}

static void addFaded(const Ref<DisplayObject>& object) {
    object->setAlpha(0);
    object->setTouchable(false);
    Qel::uiManager()->topLayer().add(object);
}

// The captured hold on the popup manager is let go together with this callback, so the hold lasts
// as long as the night. The two fades don't overlap: the first ends after 1 second, the second
// runs from 6.5 to 7.5.
static void darken(const std::shared_ptr<void>& held) {
    auto night = make<FullscreenQuad>();
    addFaded(night);
    fade(night, 0.8);
    fade(night, 0, 6.5);
    Qel::scheduler().after(7.5, [night, held] { night->dispose(); });
}

/// Shows a copy of the button into which the items fly, because the darkness covers the button itself.
static void showTarget(DisplayObject& button) {
    constexpr float MARGIN = 25;
    Sprite& top = Qel::uiManager()->topLayer();
    const Rect place = button.bounds(&top);
    auto picture = make<RenderTexture>(place.width + MARGIN, place.height + MARGIN, 2);
    Matrix toPicture = button.matrixTo(&top);
    // Moves the drawing so that the button's top left corner falls on the picture's origin: for a
    // button at x = 900, tx shrinks by 900.
    toPicture.tx -= place.x;
    toPicture.ty -= place.y;
    picture->keep(Ref(&button), toPicture);
    auto copy = make<Image>(picture);
    copy->setPosition(place.x, place.y);
    addFaded(copy);
    fade(copy, 1);
    Qel::scheduler().after(7, [copy, picture] {
        copy->dispose();
        picture->dispose();
    });
}

static void fly(const std::vector<int>& jackpotItems) {
    constexpr float HEIGHT = 220, SEATS = 5;
    Sprite& top = Qel::uiManager()->topLayer();
    DisplayObject* button = Qel::application().jackpotCollectionsButton.get();
    Point target{1000, 50};
    if (button && button->stage()) {
        showTarget(*button);
        target = top.globalToLocal(button->localToGlobal({button->ownBounds().width / 2, 0}));
    }
    float x = 0;
    for (int id : jackpotItems) {
        const Ref<DisplayObject> treasure = Qel::getJackpotImage(id);
        const float width = treasure->width();
        // The row is centred as if it had five seats, and later items follow to the right. With a
        // screen of 1000 and items of 100, the first stands at 250. Fewer than five items still
        // start there.
        if (x == 0) x = (float(Qel::uiManager()->width()) - SEATS * width) / 2;
        treasure->setPosition(x, HEIGHT);
        x += width;
        addFaded(treasure);
        fade(treasure, 1);
        Qel::scheduler().tween(
            treasure.get(), {{"x", target.x}, {"y", target.y}, {"scale", 0.1}},
            {.seconds = 2, .ease = ease::in, .delay = 1.5, .onComplete = [treasure] { treasure->dispose(); }});
    }
}

void flyToCollections(const Ref<DisplayObject>& treasure, std::function<void()> onArrived) {
    Sprite& top = Qel::uiManager()->topLayer();
    const DisplayObject* button = Qel::application().jackpotCollectionsButton.get();
    const Point target =
        top.globalToLocal(button && button->stage() ? button->localToGlobal({}) : Point{1000, 50});
    // Place and scale must be read before top.add() gives the treasure a new parent; set again
    // afterwards, they make it seem to stay where it was.
    const Point from = top.globalToLocal(treasure->parent()->localToGlobal({treasure->x(), treasure->y()}));
    const float scale = treasure->matrixTo(&top).a;
    top.add(treasure);
    treasure->setPosition(from);
    treasure->setScale(scale);
    treasure->setTouchable(false);
    Qel::scheduler().tween(treasure.get(), {{"x", target.x}, {"y", target.y}, {"scale", 0.1}},
                           {.seconds = 1.5, .onComplete = [treasure, onArrived = std::move(onArrived)] {
                                treasure->dispose();
                                if (onArrived) onArrived();
                            }});
}

void flyToCollections(const std::vector<int>& jackpotItems) {
    Qel::scheduler().after(2, [held = Qel::popupManager().hold()] { darken(held); });
    Qel::scheduler().after(3, [jackpotItems] { fly(jackpotItems); });
}

}
