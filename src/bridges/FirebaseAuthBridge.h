#pragma once
#include "base/Event.h"

namespace dunmire {

class IdentityService;

/// Google's sign-in as the login wants it: its answer is the event "firebase_auth" on the application's bus,
/// with "idToken", "name", "email" and "icon", or with an error.
class FirebaseAuthBridge : public Object {
public:
    explicit FirebaseAuthBridge(IdentityService& identity) : _identity(identity) {}
    void siginFromGoogle();
    void signoutGoogle();

private:
    IdentityService& _identity;
};

}
