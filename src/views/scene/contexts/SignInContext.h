#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string>

namespace dunmire {

class LoginGame;

/// A screen that offers ways to sign in. While an attempt runs, no button can be pressed.
class SignInContext : public Context {
public:
    /// Shows the choice again, after an attempt has ended. A window that was closed and opened again during an
    /// attempt still waits for it.
    void reset();

protected:
    /// Builds the row `layout` of the table "ui_login".
    SignInContext(const std::string& layout, LoginGame& login);

    using Way = void (LoginGame::*)();
    void offer(const char* button, int text, Way way);
    void choose(Way way);
    virtual void setWaiting(bool waiting) = 0;

    const Ref<LoginGame> _login;
};

}
