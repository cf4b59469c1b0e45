/*
 * Connects three buttons to the sign-in calls of LoginGame and hides them behind a waiting sign
 * during an attempt. The enter methods and the buttons share choose, so automatic play takes the
 * same path as a press.
 */
#include "views/scene/contexts/LoginContext.h"

#include "LoginGame.h"
#include "scene/Sprite.h"

namespace dunmire {

LoginContext::LoginContext(LoginGame& login) : SignInContext("login", login) {}

void LoginContext::onCreated() {
    offer("guestButton", 2101, &LoginGame::loginWithGuest);
    offer("facebookButton", 2102, &LoginGame::loginWithFacebook);
    offer("googleButton", 2103, &LoginGame::loginWithGoogle);
    setWaiting(false);
}

void LoginContext::enterGuest() { choose(&LoginGame::loginWithGuest); }
void LoginContext::enterFacebook() { choose(&LoginGame::loginWithFacebook); }

void LoginContext::setWaiting(bool waiting) {
    for (const char* button : {"guestButton", "facebookButton", "googleButton"})
        root()->child(button)->setVisible(!waiting);
    root()->child("waiting")->setVisible(waiting);
}

}
