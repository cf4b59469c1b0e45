#pragma once
#include "base/Object.h"
#include "datas/SpinResult.h"
#include "orvo/autoplay/ITest.h"

#include <functional>

namespace dunmire {

/// Shows one type of win on the reels. A machine uses the same object for every win of this type.
class IEffect : public Object, public ITest {
public:
    static constexpr int ALL_WINS = -1;

    /// If the result has no win of `type`, all its wins are shown. Calls onComplete once, when every win was
    /// shown; the wins go on moving until stop().
    virtual void initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) = 0;
    virtual void play() = 0;
    virtual void stop() = 0;
    virtual void dispose() = 0;
    virtual bool isPlaying() const = 0; ///< from play() until stop()
    /// Effects that wait for the player override this; the others end by themselves.
    void test(std::function<void()> /*onComplete*/ = {}) override {}
};

}
