#pragma once
#include "base/Object.h"
#include "net/Services.h"

#include <functional>
#include <string>

namespace dunmire {

class ServiceEvent;

/// Signs the player in, by the session of the last time where there is one, and leads into the game. A guest
/// who is playing can bind the account to the social network or to Google.
class LoginGame : public Object {
public:
    static constexpr int TYPE_UID = 1, TYPE_FACEBOOK = 2, TYPE_GOOGLE = 3, TYPE_DEVICE = 8;

    LoginGame();
    ~LoginGame() override;

    /// False when nothing is remembered to log in with.
    bool useLastLogin();
    void loginWithUID();
    void loginWithGuest();
    void loginWithFacebook();
    void loginWithGoogle();
    void logout();

private:
    void remember();
    void login(Identity identity);
    void bus_onFirebaseAuth(ServiceEvent& event);
    void bus_onLogin(ServiceEvent& event);   ///< of a new session
    void bus_onRelogin(ServiceEvent& event); ///< of a session that is running
    void bus_onUserData(ServiceEvent& event);

    void startSession(const std::string& uid, const std::string& ssid, const std::string& token);
    void queryUserData();
    void refreshAccount(const Value& reply);
    void endSession(std::function<void()> then);
    void whenAnswered(std::function<void()> then);
    void fail(int error);
    void refused(int text, int error);
    void setGuest();
    void resetLogin();
    bool hasSession() const;

    Identity _last; ///< of the running call, to repeat it for another account
    /// What a running session goes back to when a binding fails.
    struct Before {
        Value loginMode, email;
        std::string name;
    } _before;
};

}
