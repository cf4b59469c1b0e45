/*
 * Fills the account screen and lets the player change how they are signed in. The sign-in buttons
 * are offered once at creation, while the identity shown can be refreshed later through updateUI.
 * Which buttons are visible depends on whether the player is a guest and whether a sign-in is
 * under way.
 */
#include "views/scene/contexts/AccountContext.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "LoginGame.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Sprite.h"
#include "scene/Text.h"

namespace dunmire {

AccountContext::AccountContext(LoginGame& login) : SignInContext("account", login) {}

void AccountContext::onCreated() {
    offer("facebookButton", 2113, &LoginGame::loginWithFacebook);
    offer("googleButton", 2114, &LoginGame::loginWithGoogle);
    offer("guestButton", 2115, &LoginGame::loginWithGuest);
    alive.on(*root()->child("closeButton"), SceneEvent::TRIGGERED, [](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        Qel::contextManager().dispose(ContextName::ACCOUNT);
    });
    updateUI();
}

void AccountContext::onOpened() {
    // The back button triggers the close button, so both take the same path, click sound included.
    Qel::setBackButton(shown, [this] { root()->child("closeButton")->dispatch(SceneEvent::TRIGGERED); });
}

void AccountContext::updateUI() {
    // Callers may ask for an update while the screen has no root; there is nothing to fill then.
    if (!root()) return;
    const UserData& player = Qel::userData();
    root()->child<TextField>("playerName")->setText(player.name);
    root()->child<TextField>("playerId")->setText(Qel::getStringAndCombine(2111, {player.uid()}));
    auto* place = root()->child<Sprite>("picture");
    // Removes the former picture, or repeated updates would stack them.
    place->disposeAll();
    place->add(Qel::externalAPI().queryUserPicture(player.uid(), 96));
    reset();
}

void AccountContext::setWaiting(bool waiting) {
    const bool isGuest = _login->isGuest();
    auto show = [&](const char* name, bool visible) { root()->child(name)->setVisible(visible); };
    show("waiting", waiting);
    show("facebookButton", !waiting && isGuest);
    show("googleButton", !waiting && isGuest);
    show("guestButton", !waiting && !isGuest);
    show("hint", !waiting && isGuest);
}

}
