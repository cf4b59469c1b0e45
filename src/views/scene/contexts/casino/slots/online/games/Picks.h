#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

class TouchEvent;

/// What a player chooses among things on the screen, one after the other. A script waits for each choice:
///
///     while (hasArgs()) {
///         Ref<DisplayObject> pumpkin = co_await _picks->among(*_field);
///         ...
///     }
///
/// While no script waits nothing can be picked, so a hasty finger or a second one does no harm.
class Picks : public EventDispatcher {
public:
    class Wait : public EventWait {
    public:
        explicit Wait(Picks& picks) : EventWait(picks, PICKED) {}
        Ref<DisplayObject> await_resume() { return EventWait::await_resume().handle<DisplayObject>(); }
    };

    Wait among(std::vector<Ref<DisplayObject>> choices);
    /// The children of a container, or those of them whose names begin like this.
    Wait among(const Sprite& container, std::string_view prefix = {});

    /// Whether a script waits for a choice.
    bool waiting() const { return hasListener(PICKED); }
    /// Chooses, as a finger would.
    void pick(DisplayObject& choice);
    /// Chooses at random, every second from then on, until the scope ends.
    void playAlone(Scope& scope, double firstAfter = 2);

private:
    static constexpr const char* PICKED = "picked";
    void choice_onTouch(TouchEvent& touch);
    void clear();
    std::vector<Ref<DisplayObject>> _choices;
};

}
