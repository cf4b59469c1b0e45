#include "views/scene/contexts/casino/slots/online/games/Picks.h"

#include "Qel.h"
#include "base/Random.h"

namespace dunmire {

void Picks::clear() {
    for (const auto& choice : std::exchange(_choices, {})) {
        choice->off(SceneEvent::TOUCH, this, &Picks::choice_onTouch);
    }
}

Picks::Wait Picks::among(std::vector<Ref<DisplayObject>> choices) {
    clear();
    _choices = std::move(choices);
    for (const auto& choice : _choices) choice->on(SceneEvent::TOUCH, this, &Picks::choice_onTouch);
    return Wait(*this);
}

Picks::Wait Picks::among(const Sprite& container, std::string_view prefix) {
    std::vector<Ref<DisplayObject>> choices;
    for (const auto& child : container.children()) {
        if (child->name().starts_with(prefix)) choices.push_back(child);
    }
    return among(std::move(choices));
}

void Picks::choice_onTouch(TouchEvent& touch) {
    auto& choice = static_cast<DisplayObject&>(*touch.current());
    // a finger that has slid off has changed its mind
    if (touch.phase() == TouchEvent::Phase::ended && choice.ownBounds().contains(touch.in(choice)))
        pick(choice);
}

void Picks::pick(DisplayObject& choice) {
    if (!waiting()) return;
    Ref<DisplayObject> picked(&choice);
    clear();
    dispatch(PICKED, picked);
}

void Picks::playAlone(Scope& scope, double firstAfter) {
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
