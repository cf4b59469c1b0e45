#pragma once
#include "views/scene/contexts/SignInContext.h"

namespace dunmire {

/// The choice of how to sign in, where nothing is remembered from an earlier time.
class LoginContext : public SignInContext {
public:
    explicit LoginContext(LoginGame& login);

    // Press the choices, as the automatic player does.
    void enterGuest();
    void enterFacebook();

protected:
    void onCreated() override;
    void setWaiting(bool waiting) override;
};

}
