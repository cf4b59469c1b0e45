/*
 * Feeds the three prize texts, minor, major and mega, from the machine's payouts at index 8,
 * through the prizes() override.
 */
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

class BansheeEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        return prizeList({"minorPrizeText", "majorPrizeText", "megaPrizeText"},
                         Qel::helperSetting().payouts()[8]);
    }
};

template Ref<Object> makeTheme<BansheeEffect>(const Value&);

}
