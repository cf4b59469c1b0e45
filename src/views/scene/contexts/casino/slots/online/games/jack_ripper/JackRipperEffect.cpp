/*
 * Pairs five jackpot texts with the "jp" payouts, in that order, for the base class's list of
 * prizes.
 */
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

#include "datas/SlotSetting.h"

namespace dunmire {

class JackRipperEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        return prizeList({"miniText", "minorText", "majorText", "megaText", "grandText"}, payout("jp"));
    }
};

template Ref<Object> makeTheme<JackRipperEffect>(const Value&);

}
