#pragma once
#include "base/Object.h"
#include "net/Services.h"

#include <functional>
#include <string>

namespace dunmire {

class ServiceEvent;

/// Signs the player in, with the remembered session if there is one, and opens the game. A guest can bind the
/// account to the social network or to Google while playing.
class LoginGame : public Object {
public:
    static constexpr int TYPE_UID = 1, TYPE_FACEBOOK = 2, TYPE_GOOGLE = 3, TYPE_DEVICE = 8;

    LoginGame();
    ~LoginGame() override;

    /// Signs in with the remembered session; false if there is none.
    bool useLastLogin();
    void loginWithUID();
    void loginWithGuest();
    void loginWithFacebook();
    void loginWithGoogle();
    void logout();
    bool isSigningIn() const { return _isSigningIn; } ///< the server has not answered yet
    /// What the session is bound to: one of the types. Without a server the remembered one belongs to another
    /// session.
    int mode() const;
    bool isGuest() const { return mode() == TYPE_DEVICE; }

private:
    void remember(const char* preference, const Value& value);
    void keepIdentity();
    void login(Identity identity);
    void bus_onFirebaseAuth(ServiceEvent& event);
    void bus_onLogin(ServiceEvent& event);   ///< answer for a new session
    void bus_onRelogin(ServiceEvent& event); ///< answer for a running session that is bound to another identity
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

    Identity _last; ///< identity of the request under way, to repeat the request for another account
    bool _isSigningIn = false;
};

}
