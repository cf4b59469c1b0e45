#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

namespace bingo {
class BingoEffect;
}

/// The layer over a SlotGameContext on which it celebrates. It is opened with the round's results, a SpinResult
/// for each machine, closes itself and says "slot_bingo_effect_complete" on the bus, also when there is nothing
/// to celebrate.
class BingoEffectContext : public Context {
public:
    BingoEffectContext();
    ~BingoEffectContext() override;

    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;

private:
    void finish();
    Ref<bingo::BingoEffect> _effect;
};

}
