#pragma once
#include "base/Scope.h"
#include "views/scene/effects/IEffect.h"

namespace dunmire {

class ISlotGame;
class SlotSetting;

/// Shows the wins of a spin on the reels, one after the other, again and again.
class ReelEffect : public IEffect {
public:
    explicit ReelEffect(SlotSetting& setting, ISlotGame* slotGame = nullptr);

    void initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) override;
    void play() override;
    void stop() override;
    void dispose() override { stop(); }
    bool isPlaying() const override { return _isPlay; }

protected:
    void complete();

    SlotSetting& _slotSetting;
    ISlotGame* _slotGame;
    Ref<SpinResult> _result;

private:
    Script show();
    void dispatch(const char* event, const Value& data = {});

    SpinResult::Wins _bingos;
    std::function<void()> _onComplete;
    bool _isPlay = false;
    Scope _showing;
};

class JackpotEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
};

class BonusEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
};

class LuckyEffect : public ReelEffect {
public:
    using ReelEffect::ReelEffect;
};

}
