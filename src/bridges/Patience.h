#pragma once
#include "Qel.h"
#include "base/Scope.h"
#include "scene/Engine.h"

namespace dunmire {

/// Waits for a service of the device that may never answer, so that the player gets the buttons back.
///
/// The time stands still in the background and while an alert is open, because the service may be asking the
/// player.
class Patience {
public:
    /// Calls onSilence() after so many seconds, unless end() is called before.
    void wait(int seconds, std::function<void()> onSilence) {
        _waiting.end();
        _waiting.every(1, [this, seconds, onSilence = std::move(onSilence)]() mutable {
            if (Engine::current().platform().alerts->current() || --seconds > 0) return;
            const auto call = std::move(onSilence);
            _waiting.end();
            call();
        });
    }
    void end() { _waiting.end(); }

private:
    Scope _waiting{Qel::scheduler()};
};

}
