#pragma once
#include "views/scene/contexts/SignInContext.h"

namespace dunmire {

/// The choice of how to sign in, if no earlier login is remembered.
class LoginContext : public SignInContext {
public:
    explicit LoginContext(LoginGame& login);

    // These press a choice, for automatic play.
    void enterGuest();
    void enterFacebook();

protected:
    void onCreated() override;
    void setWaiting(bool waiting) override;
};

}
