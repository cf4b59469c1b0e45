#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

namespace dunmire {

class VipSlotGame;

/// The free spins of a VIP room: how many are left, what they have won so far, and an effect behind the
/// machines. The counter is a sprite with the text "spinText"; it comes from the celebration that announces the
/// spins, and takes the place of the spin button.
class FreeSpinContext : public Context {
public:
    explicit FreeSpinContext(VipSlotGame& room);

    struct Place {
        float x = 0, y = 0, scale = 1;
    };
    /// The counter's place in the control bar, which reaches the lower corners of the screen, whatever its
    /// proportions.
    Place counterPlace() const;
    void onOpened() override;

    /// Shows the counter in place of an earlier one.
    void setFreeSpin(Ref<Sprite> counter);
    void closeFreeSpin();
    void setFreeSpinCount(int value); ///< does nothing if there is no counter
    int spinCount() const;            ///< the number that the counter shows; 0 if there is none
    double totalWin() const { return _totalWin; }
    void setTotalWin(double value);

    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

private:
    void placeCounter();
    void removeCounter();
    void dropBackground();
    void showBackground(bool visible);

    VipSlotGame& _room;
    Ref<Sprite> _counter;
    Ref<Sprite> _behind; ///< the effect behind the machines; faded out between free spins
    double _totalWin = 0;
    Scope _fading;
};

}
