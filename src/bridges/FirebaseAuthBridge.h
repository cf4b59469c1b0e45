#pragma once
#include "base/Event.h"

namespace dunmire {

class GoogleSignInBridge;
class IdentityService;

/// Google's sign-in for the login screen. The result is the event "firebase_auth" on the application's bus,
/// with "idToken", "name", "email" and "icon", or with an error.
class FirebaseAuthBridge : public Object {
public:
    explicit FirebaseAuthBridge(IdentityService& identity);
    ~FirebaseAuthBridge() override;
    void siginFromGoogle();
    void signoutGoogle();

private:
    void bus_onGoogleSign(Event& event);
    IdentityService& _identity;
    Ref<GoogleSignInBridge> _googleSignIn; ///< latest sign-in; null before the first
};

}
