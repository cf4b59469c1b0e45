#pragma once
#include "base/Object.h"

namespace dunmire {

class Adverts;

/// Videos for coins.
class AdMobBridge : public Object {
public:
    explicit AdMobBridge(Adverts& adverts) : _adverts(adverts) {}
    void initAd();

private:
    Adverts& _adverts;
};

}
