#pragma once
#include "base/Value.h"
#include "bridges/Patience.h"

namespace dunmire {

class IdentityService;

/// One sign-in with Google. Its end dispatches "google_sign" on the application's bus, with "error" and
/// "error_msg" if the sign-in has failed.
class GoogleSignInBridge : public Object {
public:
    explicit GoogleSignInBridge(IdentityService& identity);
    void signIn();
    void signOut();
    bool isSignin() const { return _isSignned; }
    /// {"idToken", "name", "email", "icon"}. Valid after a sign-in only. Never log it.
    Value idToken() const;

private:
    void finish(int error, const std::string& message);
    IdentityService& _identity;
    bool _isSignned = false;
    Patience _patience;
};

}
