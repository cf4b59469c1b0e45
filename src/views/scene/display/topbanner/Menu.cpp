/*
 * Slides the drawer in and out at the right edge. When it reaches the stage it is put in its
 * closed place, subscribes to its events and opens; a timer, a spin or a touch on the handle
 * closes it. After that reset, slide alone changes the state: `_isOut` at the start of a movement,
 * `_isOpen` at its end. Listeners, timer and tweens belong to `_shown`, which ends when the drawer
 * leaves the stage.
 */
#include "views/scene/display/topbanner/Menu.h"

#include "Qel.h"
#include "events/SlotEvent.h"
#include "scene/Engine.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/display/topbanner/BarButton.h"
#include "views/scene/display/topbanner/SystemList.h"

namespace dunmire {

namespace {
/// Shows or hides the button for adverts, which lies where the drawer opens.
void showAdButton(bool value) {
    TopBanner* banner = Qel::topBanner();
    if (banner && banner->isOpened() && banner->adButton()) banner->adButton()->setVisible(value);
}
}

Menu::Menu() : _shown(Qel::scheduler()) {
    on(SceneEvent::ADDED_TO_STAGE, this, &Menu::appear);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &Menu::vanish);
}

void Menu::vanish() { _shown.end(); }

/// The right edge of the design, or of a wider screen.
float Menu::edge() const {
    constexpr float DESIGN_WIDTH = 960;
    // The stage's width is converted to the parent's coordinates, in which x is set. A right edge
    // at 1200 there gives 1200, one at 800 gives 960.
    return std::max(DESIGN_WIDTH, parent()->globalToLocal({Engine::current().stage().stageWidth(), 0}).x);
}

void Menu::appear() {
    constexpr double LONG_ENOUGH = 3;
    _shown.end();
    _isOpen = false;
    // Starts from the closed place without a tween: with an edge of 960 and a baseWidth of 40, x
    // is 920 and 40 units stay visible.
    setX(edge() - float(baseWidth));
    if (DisplayObject* button = child("button")) {
        button->setScaleX(1);
        _shown.on(*button, SceneEvent::TOUCH, [this](Event& event) {
            // The drawer takes no touches while it moves, so `_isOpen` matches its place here.
            if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) slide(!_isOpen);
        });
    }
    _shown.on(Qel::eventBus(), SlotEvent::SLOT_SPIN_BUTTON_ON_TRIGGERED, [this](Event&) { slide(false); });
    // Uses `_isOut`, the target, because `_isOpen` is still the old state during a movement and
    // would turn the drawer back.
    _shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { slide(_isOut); });
    slide(true);
    _delayClose = _shown.after(LONG_ENOUGH, [this] { slide(false); });
}

void Menu::updateBadge() {
    DisplayObject* badge = child("remind");
    if (!badge) return;
    auto hasBadge = [](const Ref<DisplayObject>& part) {
        const auto* button = dynamic_cast<const BarButton*>(part.get());
        const DisplayObject* its = button ? button->child("remind") : nullptr;
        return its && its->visible();
    };
    // Only direct children that are BarButtons count. Once the drawer is out their own badges can
    // be seen, so the handle's is hidden.
    badge->setVisible(!_isOut && std::ranges::any_of(children(), hasBadge));
}

void Menu::slide(bool open) {
    constexpr double SECONDS = 0.3;
    // A timer left pending could close a drawer that the player has opened again in the meantime.
    if (!open) _shown.cancel(std::exchange(_delayClose, 0));
    setTouchable(false);
    Qel::closeToolTip(); // its button moves away
    _isOut = open;
    updateBadge();
    Scheduler& scheduler = Qel::scheduler();
    // An unfinished slide would otherwise go on moving x toward its old target and could set
    // `_isOpen` to the wrong value at its end.
    scheduler.removeTweens(this);
    _shown.tween(this, {{"x", edge() - float(open ? openWidth : baseWidth)}},
                 {.seconds = SECONDS, .onComplete = [this, open] {
                      _isOpen = open;
                      setTouchable(true);
                      // The advert button returns only when the drawer has fully closed, but is
                      // hidden as soon as it starts to open, so the two do not overlap.
                      if (!open) showAdButton(true);
                  }});
    if (DisplayObject* button = child("button")) {
        scheduler.removeTweens(button);
        _shown.tween(button, {{"scaleX", open ? -1.0 : 1.0}}, {.seconds = SECONDS});
    }
    // the title fades, because on a wide screen the drawer would cover only half of it
    if (DisplayObject* title = parent()->child("title")) {
        scheduler.removeTweens(title);
        _shown.tween(title, {{"alpha", open ? 0.0 : 1.0}}, {.seconds = SECONDS});
    }
    // The drawer always opens with the system list folded.
    if (auto* list = child<SystemList>("systemList"); list && open) list->setIsOpen(false);
    if (open) showAdButton(false);
}

const Class& Menu::staticType() {
    static const Class type = Class("views.scene.display.topbanner.Menu", &Sprite::staticType())
                                  .field<&Menu::baseWidth>("_baseWidth")
                                  .field<&Menu::openWidth>("_openWidth");
    return type;
}

}
