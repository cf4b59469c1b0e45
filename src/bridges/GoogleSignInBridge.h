#pragma once
#include "base/Value.h"

namespace dunmire {

class IdentityService;

/// One sign-in with Google. Its end is the event "google_sign" on the application's bus, with "error" and
/// "error_msg" when it has failed.
class GoogleSignInBridge : public Object {
public:
    explicit GoogleSignInBridge(IdentityService& identity);
    void signIn();
    void signOut();
    bool isSignin() const { return _isSignned; }
    /// {"idToken", "name", "email", "icon"}; only after a sign-in, and never for a log.
    Value idToken() const;

private:
    void finish(int error, const std::string& message);
    IdentityService& _identity;
    bool _isSignned = false;
};

}
