#include "bridges/AdMobBridge.h"

#include "bridges/NativeServices.h"

namespace dunmire {

void AdMobBridge::initAd() {
    if (_adverts.supported()) _adverts.initialise();
}

}
