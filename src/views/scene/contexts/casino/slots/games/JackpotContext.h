#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

namespace dunmire {

class TextField;

/// The jackpot of a machine, which all its players feed: what is in it, and the item that comes with it. The
/// server says so with every spin, and the meter runs there.
///
/// Who hits the jackpot sees his win on the meter until the celebration is over; then he has the item, and the
/// meter begins anew.
class JackpotContext : public Context {
public:
    JackpotContext();

    double jackpot() const { return _jackpot; }    ///< in coins, as shown
    int jackpot_id() const { return _jackpot_id; } ///< the item; 0 for none, -1 before the first word of it
    /// Shown at once.
    void setJackpot(double jackpot, int jackpot_id);

    void onOpened() override;
    void onClosed() override;
    void dispose(const Value& args = {}) override;

private:
    void bus_onSpinResult(Event& event);
    void bus_onQuery(Event& event);
    void bus_onRollComplete();
    void slot_onEffectComplete();

    void show(double jackpot);
    void stopCounting();
    void countTo(double jackpot);
    void reset(double jackpot);
    void setItem(int id);
    void removeImage();
    TextField* jackpotText() const;
    DisplayObject* lock() const;

    double _jackpot = 0;
    int _jackpot_id = -1;
    Ref<DisplayObject> _jackpot_image;
    Ref<SpinResult> _spinResult; ///< until its item is shown, or its hit was settled
    Scope::Id _counting = 0;
};

}
