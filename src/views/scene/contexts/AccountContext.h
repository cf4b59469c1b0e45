#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class LoginGame;

/// Who is signed in, and how: a guest can bind the account to the social network or to Google here, so that it
/// is not lost with the device; others can go back to playing as the device's guest.
class AccountContext : public Context {
public:
    explicit AccountContext(LoginGame& login);

    void reset();    ///< after an attempt that led nowhere
    void updateUI(); ///< after the account has another identity

protected:
    void onCreated() override;

private:
    void choose(void (LoginGame::*how)());
    void setWaiting(bool waiting);

    Ref<LoginGame> _login;
};

}
