#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// Shows line wins: first all lines at once, then each one with its symbols. Meanwhile the spin's whole win is
/// celebrated, with a short sound or with one of five popups that count it up. Calls back when both are over.
class WinEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
    void play() override;
    void stop() override;
    /// Plays the celebration alone, without the reels.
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
    bool _isEffectCompleted = false; ///< the celebration is over
    bool _isFinishing = false;       ///< lines and celebration are over, the popup closes in a moment
};

}
