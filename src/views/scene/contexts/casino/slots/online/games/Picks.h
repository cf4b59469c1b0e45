#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {

class TouchEvent;

/// Lets the player pick things on the screen, one after another. A script waits for each choice:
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
        Wait(Picks& picks, bool isVain) : EventWait(picks, PICKED), _isVain(isVain) {}
        bool await_ready() const { return _isVain || EventWait::await_ready(); }
        Ref<DisplayObject> await_resume() { return EventWait::await_resume().handle<DisplayObject>(); }

    private:
        bool _isVain;
    };

    /// Returns null at once if there are no choices.
    Wait among(std::vector<Ref<DisplayObject>> choices);
    /// The choices are the children of a container, or only those whose names begin with `prefix`.
    Wait among(const Sprite& container, std::string_view prefix = {});

    /// The glow around the choice under the mouse.
    struct Glow {
        Color color = 0xFFFF00;
        float alpha = 1, blur = 1;
    };
    void setGlow(const Glow& glow);
    /// Replaces the glow. isOver is true when the mouse enters the choice, and false when it has left or the
    /// choice was picked.
    std::function<void(DisplayObject& choice, bool isOver)> onHover;
    /// If true, a choice is picked when the finger comes down, not when it is lifted.
    void setAtOnce(bool value) { _atOnce = value; }

    /// True while a script waits for a choice.
    bool waiting() const { return hasListener(PICKED); }
    /// Picks this choice, as a touch would.
    void pick(DisplayObject& choice);
    /// Picks a random choice every second, first after `firstAfter` seconds, until the scope ends.
    void playAlone(Scope& scope, double firstAfter = 2);

private:
    static constexpr const char* PICKED = "picked";
    void choice_onTouch(TouchEvent& touch);
    void clear();
    void hover(DisplayObject* choice);
    WeakRef<DisplayObject> _under; ///< the choice under the mouse, or null
    bool _atOnce = false;
    std::vector<Ref<DisplayObject>> _choices;
};

}
