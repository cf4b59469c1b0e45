#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

namespace dunmire {

/// The meter of the jackpot that can be won at present. The room has a jackpot for each bet and number of
/// machines, in hundredths of a coin. The meter's value is dispatched as "slot_jackpot_chance", in coins.
class JackpotLogoModule : public SlotGameModule {
public:
    JackpotLogoModule();

private:
    void init(const Value& jackpots);
    double current() const;
    void reset();
    void update();
    void countTo(double value);
    void show(double value);
    void bus_onResult(const Value& reply);
    void bus_onComplete();
    void bus_onCount(int count);

    Value _jackpot, _jackpotResult;
    double _jackpotValue = 0;
    Scope _open; ///< listeners, from the first JACKPOT_INIT on
    Scope::Id _counting = 0;
};

}
