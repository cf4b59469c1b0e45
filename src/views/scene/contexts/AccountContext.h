#pragma once
#include "views/scene/contexts/SignInContext.h"

namespace dunmire {

/// Shows the player's account and how the player is signed in. A guest can bind the account to the social
/// network or to Google here, so that it is not lost with the device; others can go back to playing as the
/// device's guest.
class AccountContext : public SignInContext {
public:
    explicit AccountContext(LoginGame& login);
    void updateUI(); ///< to be called when the account has another identity

protected:
    void onCreated() override;
    void onOpened() override;
    void setWaiting(bool waiting) override;
};

}
