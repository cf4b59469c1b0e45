#include "views/scene/contexts/LoginContext.h"

#include "LoginGame.h"
#include "Qel.h"
#include "SoundManager.h"
#include "kit/controls/Button.h"

namespace dunmire {

namespace {
constexpr const char* CHOICES[] = {"guestButton", "facebookButton", "googleButton"};
}

LoginContext::LoginContext(LoginGame& login) : Context("ui_login", "login"), _login(&login) {}

void LoginContext::onCreated() {
    auto bind = [this](const char* name, int text, void (LoginContext::*enter)()) {
        auto* button = root()->child<kit::Button>(name);
        button->setLabel(Qel::getString(text));
        alive.on(*button, SceneEvent::TRIGGERED, [this, enter](Event&) { (this->*enter)(); });
    };
    bind("guestButton", 2101, &LoginContext::enterGuest);
    bind("facebookButton", 2102, &LoginContext::enterFacebook);
    bind("googleButton", 2103, &LoginContext::enterGoogle);
    setWaiting(false);
}

void LoginContext::enterGuest() { choose(&LoginGame::loginWithGuest); }
void LoginContext::enterFacebook() { choose(&LoginGame::loginWithFacebook); }
void LoginContext::enterGoogle() { choose(&LoginGame::loginWithGoogle); }
void LoginContext::reset() { setWaiting(false); }

void LoginContext::choose(void (LoginGame::*how)()) {
    Qel::soundManager().play(SoundName::CLICK);
    setWaiting(true);
    (*_login.*how)();
}

/// One attempt at a time: while it runs there is nothing to press.
void LoginContext::setWaiting(bool waiting) {
    if (!root()) return;
    for (const char* choice : CHOICES) root()->child(choice)->setVisible(!waiting);
    root()->child("waiting")->setVisible(waiting);
}

}
