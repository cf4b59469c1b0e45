/*
 * Connects buttons to member functions of LoginGame and lets the derived screen show the waiting
 * state through setWaiting.
 */
#include "views/scene/contexts/SignInContext.h"

#include "LoginGame.h"
#include "Qel.h"
#include "SoundManager.h"
#include "kit/controls/Button.h"

namespace dunmire {

SignInContext::SignInContext(const std::string& layout, LoginGame& login)
    : Context("ui_login", layout), _login(&login) {}

void SignInContext::offer(const char* button, int text, Way way) {
    auto* found = root()->child<kit::Button>(button);
    found->setLabel(Qel::getString(text));
    alive.on(*found, SceneEvent::TRIGGERED, [this, way](Event&) { choose(way); });
}

void SignInContext::choose(Way way) {
    Qel::soundManager().play(SoundName::CLICK);
    // Set before the call, so that a reset during the call is not overwritten afterwards.
    if (root()) setWaiting(true);
    (*_login.*way)();
}

void SignInContext::reset() {
    if (root()) setWaiting(_login->isSigningIn());
}

}
