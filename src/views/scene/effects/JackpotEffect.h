#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// The machine's jackpot: after its symbols the JackpotPopUp opens, and the round waits for its end.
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
