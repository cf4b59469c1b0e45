#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

namespace dunmire {

/// The meter of the jackpot that can be won at present. The room has one for each bet and number of machines,
/// in hundredths of a coin. What it shows goes out as "slot_jackpot_chance", in coins.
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
    Scope _open; ///< since the jackpots are known
    Scope::Id _counting = 0;
};

}
