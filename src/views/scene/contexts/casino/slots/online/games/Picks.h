#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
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
        Wait(Picks& picks, bool isVain) : EventWait(picks, PICKED), _isVain(isVain) {}
        bool await_ready() const { return _isVain || EventWait::await_ready(); }
        Ref<DisplayObject> await_resume() { return EventWait::await_resume().handle<DisplayObject>(); }

    private:
        bool _isVain;
    };

    /// With nothing to choose from it gives nothing, at once.
    Wait among(std::vector<Ref<DisplayObject>> choices);
    /// The children of a container, or those of them whose names begin like this.
    Wait among(const Sprite& container, std::string_view prefix = {});

    /// How the choice under the mouse shows that it is one.
    struct Glow {
        Color color = 0xFFFF00;
        float alpha = 1, blur = 1;
    };
    void setGlow(const Glow& glow);
    /// Does something else in place of the glow; also told when the mouse has gone, or the choice was taken.
    std::function<void(DisplayObject& choice, bool isOver)> onHover;
    /// As soon as the finger comes down, not when it is lifted.
    void setAtOnce(bool value) { _atOnce = value; }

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
    void hover(DisplayObject* choice);
    WeakRef<DisplayObject> _under; ///< the mouse
    bool _atOnce = false;
    std::vector<Ref<DisplayObject>> _choices;
};

}
