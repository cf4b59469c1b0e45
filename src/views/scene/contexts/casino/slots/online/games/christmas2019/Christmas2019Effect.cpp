#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Each scatter that wins free spins, or more of them during the free spins, stays as a wild until they are
/// over.
class Christmas2019Effect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        keepScatters();
    }
};

template Ref<Object> makeTheme<Christmas2019Effect>(const Value&);

}
