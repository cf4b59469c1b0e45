#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string_view>

namespace dunmire {

class LoginGame;

namespace kit {
class Button;
}

/// The choice of how to sign in, where nothing is remembered from an earlier time.
class LoginContext : public Context {
public:
    explicit LoginContext(LoginGame& login);

    void reset(); ///< back to the choice, after an attempt that led nowhere
    // Press the choices, as the automatic player does.
    void enterGuest();
    void enterFacebook();
    void enterGoogle();

protected:
    void onCreated() override;

private:
    void choose(void (LoginGame::*how)());
    void setWaiting(bool waiting);

    Ref<LoginGame> _login;
};

}
