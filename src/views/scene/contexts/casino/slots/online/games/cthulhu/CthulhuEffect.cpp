#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

namespace dunmire {

/// If a spin has won the bonus game, only the bonus symbols are shown, no lines.
class CthulhuEffect : public DefaultEffect {
    Script onShowWin(Ref<SpinResult> result) override {
        co_await (result->bonus().isNone() ? playAll(result) : playEffect(result, BingoData::TYPE_TABLE));
    }
};

template Ref<Object> makeTheme<CthulhuEffect>(const Value&);

}
