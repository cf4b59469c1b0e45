/*
 * Performs one sign-in at the identity service and announces its end on the application's bus. An
 * account that is already signed in, the dialog's answer and the time limit all lead to finish.
 */
#include "bridges/GoogleSignInBridge.h"

#include "Qel.h"
#include "Settings.h"
#include "bridges/NativeServices.h"
#include "events/ServiceEvent.h"
#include "scene/Engine.h"

namespace dunmire {

GoogleSignInBridge::GoogleSignInBridge(IdentityService& identity) : _identity(identity) {
    const Settings& settings = Qel::settings();
    _identity.setUp({.iosId = settings.googleIosClient(), .serverId = settings.googleServerClient()});
}

void GoogleSignInBridge::signIn() {
    // The weak reference lets answers come after this object is gone; they are then ignored.
    const WeakRef<GoogleSignInBridge> self(this);
    auto onDone = [self](int error, const std::string& message) {
        if (self) self->finish(error, message);
    };
    // an account that has signed in before needs no dialog
    if (_identity.currentUser())
        Engine::current().timers().after(1, [onDone] { onDone(0, ""); });
    else
        _identity.signIn(onDone);
    constexpr int SECONDS = 120, TIMED_OUT = 15;
    _patience.wait(SECONDS, [onDone] { onDone(TIMED_OUT, "no answer"); });
}

void GoogleSignInBridge::finish(int error, const std::string& message) {
    _patience.end();
    // The flag is set before the dispatch, because FirebaseAuthBridge reads isSignin inside its
    // handler.
    _isSignned = error == 0;
    Qel::eventBus().dispatch(ServiceEvent::GOOGLE_SIGN,
                             _isSignned ? Value() : Value::object({{"error", error}, {"error_msg", message}}));
}

void GoogleSignInBridge::signOut() {
    _identity.signOut();
    _isSignned = false;
}

Value GoogleSignInBridge::idToken() const {
    const IdentityService::User* user = _identity.currentUser();
    if (!user) return {};
    return Value::object({{"idToken", user->idToken},
                          {"name", user->profile.name},
                          {"email", user->profile.email},
                          {"icon", user->profile.picture}});
}

}
