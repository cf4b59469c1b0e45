#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

namespace bingo {
class BingoEffect;
}

/// The layer over a SlotGameContext that celebrates wins. It is opened with the round's results, a SpinResult
/// for each machine. After the celebration, or if there is nothing to celebrate, it closes itself and
/// dispatches "slot_bingo_effect_complete" on the bus.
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
