#include "bridges/FirebaseAuthBridge.h"

#include "Qel.h"
#include "bridges/NativeServices.h"
#include "views/scene/events/ServiceEvent.h"

namespace dunmire {

void FirebaseAuthBridge::siginFromGoogle() {
    _identity.signIn([](const IdentityService::Answer& answer) {
        Value data = answer.message;
        if (answer.error == 0)
            data = Value::object({{"idToken", answer.idToken},
                                  {"name", answer.profile.name},
                                  {"email", answer.profile.email},
                                  {"icon", answer.profile.picture}});
        ServiceEvent event(ServiceEvent::FIREBASE_AUTH, false, answer.error, data);
        Qel::eventBus().dispatch(event);
    });
}

void FirebaseAuthBridge::signoutGoogle() { _identity.signOut(); }

}
