#include "views/scene/contexts/AccountContext.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "LoginGame.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "resource/PreferencesSetting.h"
#include "scene/Text.h"

namespace dunmire {

AccountContext::AccountContext(LoginGame& login) : Context("ui_login", "account"), _login(&login) {}

void AccountContext::onCreated() {
    auto bind = [this](const char* name, int text, void (LoginGame::*how)()) {
        auto* button = root()->child<kit::Button>(name);
        button->setLabel(Qel::getString(text));
        alive.on(*button, SceneEvent::TRIGGERED, [this, how](Event&) { choose(how); });
    };
    bind("facebookButton", 2113, &LoginGame::loginWithFacebook);
    bind("googleButton", 2114, &LoginGame::loginWithGoogle);
    bind("guestButton", 2115, &LoginGame::loginWithGuest);
    alive.on(*root()->child("closeButton"), SceneEvent::TRIGGERED, [](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        Qel::contextManager().dispose(ContextName::ACCOUNT);
    });
    updateUI();
}

void AccountContext::choose(void (LoginGame::*how)()) {
    Qel::soundManager().play(SoundName::CLICK);
    setWaiting(true);
    (*_login.*how)();
}

void AccountContext::reset() { updateUI(); }

void AccountContext::updateUI() {
    if (!root()) return;
    const UserData& player = Qel::userData();
    root()->child<TextField>("playerName")->setText(player.name);
    root()->child<TextField>("playerId")->setText(Qel::getStringAndCombine(2111, {player.uid()}));
    auto* place = root()->child<Sprite>("picture");
    place->disposeAll();
    place->add(Qel::externalAPI().queryUserPicture(player.uid(), 96));
    setWaiting(false);
}

void AccountContext::setWaiting(bool waiting) {
    const bool isGuest = Qel::preferences().loginMode() == LoginGame::TYPE_DEVICE;
    auto show = [&](const char* name, bool visible) { root()->child(name)->setVisible(visible); };
    show("waiting", waiting);
    show("facebookButton", !waiting && isGuest);
    show("googleButton", !waiting && isGuest);
    show("guestButton", !waiting && !isGuest);
    show("hint", !waiting && isGuest);
}

}
