#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// Line wins, and the celebration of large ones.
class WinEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;

    /// The celebration alone, without the reels.
    void playWinEffectPopUp() { complete(); }
};

}
