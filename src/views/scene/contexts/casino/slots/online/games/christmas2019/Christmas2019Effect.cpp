#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Each scatter that has won free spins, before or during them, stays as a wild until they are over.
class Christmas2019Effect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        keepScatters();
    }
};

template Ref<Object> makeTheme<Christmas2019Effect>(const Value&);

}
