/*
 * Runs a Google sign-in through a GoogleSignInBridge and translates its "google_sign" event into
 * the "firebase_auth" event for the login screen.
 */
#include "bridges/FirebaseAuthBridge.h"

#include "Qel.h"
#include "bridges/GoogleSignInBridge.h"
#include "events/ServiceEvent.h"

namespace dunmire {

FirebaseAuthBridge::FirebaseAuthBridge(IdentityService& identity) : _identity(identity) {}
FirebaseAuthBridge::~FirebaseAuthBridge() = default;

void FirebaseAuthBridge::siginFromGoogle() {
    _googleSignIn = make<GoogleSignInBridge>(_identity);
    // The handler is registered before signIn, so that the result finds a listener.
    Qel::eventBus().on(ServiceEvent::GOOGLE_SIGN, this, &FirebaseAuthBridge::bus_onGoogleSign);
    _googleSignIn->signIn();
}

void FirebaseAuthBridge::bus_onGoogleSign(Event& event) {
    const Value failure = event.data();
    const bool isSignedIn = _googleSignIn->isSignin();
    // On success the event carries no data, so the error fields are read only after a failure.
    ServiceEvent answer(ServiceEvent::FIREBASE_AUTH, false, isSignedIn ? 0 : failure.get<int>("error"),
                        isSignedIn ? _googleSignIn->idToken() : failure["error_msg"]);
    Qel::eventBus().dispatch(answer);
}

void FirebaseAuthBridge::signoutGoogle() {
    if (_googleSignIn) _googleSignIn->signOut();
}

}
