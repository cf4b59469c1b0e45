#pragma once
#include "base/Object.h"
#include "datas/SpinResult.h"
#include "orvo/autoplay/ITest.h"

#include <functional>

namespace dunmire {

/// How one kind of win is shown on the reels. Used again for every such win of a machine.
class IEffect : public Object, public ITest {
public:
    static constexpr int ALL_WINS = -1;

    /// A type that the result has no win of shows all its wins. Calls back once, when everything was shown;
    /// the wins go on moving until stop().
    virtual void initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) = 0;
    virtual void play() = 0;
    virtual void stop() = 0;
    virtual void dispose() = 0;
    virtual bool isPlaying() const = 0; ///< from play() until stop()
    /// What waits for the player dismisses itself; the others end by themselves.
    void test(std::function<void()> /*onComplete*/ = {}) override {}
};

}
