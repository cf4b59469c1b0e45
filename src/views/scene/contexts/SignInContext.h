#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string>

namespace dunmire {

class LoginGame;

/// A screen that offers ways to sign in. One attempt at a time: while it runs there is nothing to press.
class SignInContext : public Context {
public:
    void reset(); ///< back to the choice, after an attempt that led nowhere

protected:
    /// Builds that row of the layout table "ui_login".
    SignInContext(const std::string& layout, LoginGame& login);

    using Way = void (LoginGame::*)();
    void offer(const char* button, int text, Way way);
    void choose(Way way);
    virtual void setWaiting(bool waiting) = 0;

private:
    Ref<LoginGame> _login;
};

}
