#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// The machine's jackpot: when its symbols have been seen, the great show begins, and the round waits for its
/// end.
class JackpotEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
    void play() override;

protected:
    void complete() override;

private:
    bool _isShown = false;
};

}
