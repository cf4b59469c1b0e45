/*
 * Turns touches on a set of objects into one answer for a waiting script. among() listens to each
 * choice, and pick() removes those listeners before it dispatches the event that ends the wait. A
 * set thus serves for one pick, and the script must call among() again for the next.
 */
#include "views/scene/contexts/casino/slots/online/games/Picks.h"

#include "Qel.h"
#include "base/Random.h"
#include "scene/Filter.h"

namespace dunmire {

void Picks::clear() {
    hover(nullptr);
    for (const auto& choice : std::exchange(_choices, {})) {
        choice->off(SceneEvent::TOUCH, this, &Picks::choice_onTouch);
    }
}

Picks::Wait Picks::among(std::vector<Ref<DisplayObject>> choices) {
    clear();
    _choices = std::move(choices);
    for (const auto& choice : _choices) choice->on(SceneEvent::TOUCH, this, &Picks::choice_onTouch);
    // With no choices no touch could ever end the wait, so it is marked as vain and doesn't
    // suspend.
    return Wait(*this, _choices.empty());
}

Picks::Wait Picks::among(const Sprite& container, std::string_view prefix) {
    std::vector<Ref<DisplayObject>> choices;
    for (const auto& child : container.children()) {
        if (child->name().starts_with(prefix)) choices.push_back(child);
    }
    return among(std::move(choices));
}

void Picks::choice_onTouch(TouchEvent& touch) {
    using Phase = TouchEvent::Phase;
    auto& choice = static_cast<DisplayObject&>(*touch.current());
    if (touch.phase() == Phase::hover) return hover(&choice);
    if (touch.phase() == Phase::left) return hover(nullptr);
    // a finger that has slid off the choice does not pick it
    if (touch.phase() == (_atOnce ? Phase::began : Phase::ended) &&
        choice.ownBounds().contains(touch.in(choice)))
        pick(choice);
}

void Picks::hover(DisplayObject* choice) {
    // Repeated hover events on the same choice don't call onHover again.
    if (_under.get() == choice) return;
    if (DisplayObject* before = _under.get(); onHover && before) onHover(*before, false);
    _under = choice;
    if (onHover && choice) onHover(*choice, true);
}

void Picks::setGlow(const Glow& glow) {
    onHover = [glow](DisplayObject& choice, bool isOver) {
        choice.setFilter(isOver ? make<GlowFilter>(glow.color, glow.alpha, glow.blur) : Ref<GlowFilter>());
    };
}

void Picks::pick(DisplayObject& choice) {
    if (!waiting()) return;
    // Keeps the object alive, since clear() drops the references in _choices.
    Ref<DisplayObject> picked(&choice);
    // Must come before the dispatch: a resumed script may call among() at once, and clearing
    // afterwards would remove its new choices.
    clear();
    dispatch(PICKED, picked);
}

void Picks::playAlone(Scope& scope, double firstAfter) {
    // every() adds its own first second: with the default of 2, it starts after 1 and picks at 2.
    scope.after(firstAfter - 1, [this, &scope] {
        scope.every(1, [this] {
            std::vector<DisplayObject*> free;
            for (const auto& choice : _choices) {
                if (choice->visible() && choice->touchable()) free.push_back(choice.get());
            }
            if (!free.empty()) pick(*free[Qel::random().index(free.size())]);
        });
    });
}

}
