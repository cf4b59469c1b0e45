#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// Line wins: first all lines at once, then each with its symbols; and meanwhile what the spin's win is worth
/// in all: a short sound, or one of five popups in which it counts up. It calls back when both are over.
class WinEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
    void play() override;
    void stop() override;
    /// The celebration alone, without the reels.
    void playWinEffectPopUp();

protected:
    void playEffect() override;
    void complete() override;
    void showAllFrameAndSymbol_onComplete() override;

private:
    static constexpr int LINE_SHOW_STEP = 1; ///< phases before single wins are shown

    Script showLines();
    void celebrate();
    void playSmallWinSound() const;
    void celebration_onComplete();
    void endCelebration();

    int _lineStep = 0;
    bool _isEffectCompleted = false; ///< the celebration
    bool _isFinishing = false;       ///< both are over, the popup has its last moment
};

}
