#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/effects/IEffect.h"

#include <map>
#include <vector>

namespace dunmire {

class ISlotGame;
class SlotSetting;

/// Shows the wins of a spin: one effect for each type of win, one after the other. After the last one it
/// dispatches "slot_bingo_effect_complete" on the machine's screen, which then goes on with the round.
///
/// The last effect keeps moving until the next one starts, or until it is closed.
class EffectContext : public Context {
public:
    EffectContext(SlotSetting& setting, ISlotGame& slotGame);
    ~EffectContext() override;

    /// Shows all wins except the types in `filter`. At the end, or at once if there are none, it calls
    /// `callback`; without a callback it reports to the machine's screen.
    void playAll(Ref<SpinResult> result, const std::vector<int>& filter = {},
                 std::function<void()> callback = {});
    /// Shows the wins of one type, then reports to the machine's screen.
    void play(Ref<SpinResult> result, int type = IEffect::ALL_WINS);
    /// Shows the wins of one type, then calls `callback` and does not report to the machine's screen.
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
    std::map<int, Ref<IEffect>> _effects; ///< effects by type of win
    Ref<IEffect> _current;
};

}
