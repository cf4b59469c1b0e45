#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/effects/IEffect.h"

#include <map>
#include <vector>

namespace dunmire {

class ISlotGame;
class SlotSetting;

/// Shows the wins of a spin: one effect for each kind of win, one after the other. When all were shown, the
/// machine's screen hears "slot_bingo_effect_complete" and goes on.
///
/// The last effect keeps moving until the next one starts, or until it is closed.
class EffectContext : public Context {
public:
    EffectContext(SlotSetting& setting, ISlotGame& slotGame);
    ~EffectContext() override;

    /// All wins but those of the types left out. At the end, at once if there is nothing to show, it calls back
    /// or tells the machine.
    void playAll(Ref<SpinResult> result, const std::vector<int>& filter = {}, std::function<void()> callback = {});
    /// The wins of one type.
    void play(Ref<SpinResult> result, int type = IEffect::ALL_WINS);
    /// The same, and only whoever asked hears of its end.
    void playEffect(Ref<SpinResult> result, int type = IEffect::ALL_WINS, std::function<void()> callback = {});
    void closeEffect();

    IEffect* current() const { return _current.get(); }
    void onClosed() override { closeEffect(); }
    void dispose(const Value& args = {}) override;

protected:
    virtual Ref<IEffect> createEffect(int type) const;

private:
    void playNext(Ref<SpinResult> result, std::vector<int> types, std::function<void()> callback);
    std::function<void()> whileAlive(std::function<void()> call);
    void finish();

    SlotSetting& _setting;
    ISlotGame& _slotGame;
    std::map<int, Ref<IEffect>> _effects; ///< by type of win
    Ref<IEffect> _current;
};

}
