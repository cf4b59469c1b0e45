#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

namespace dunmire {

class TextField;

/// The jackpot of a machine, which all its players feed: its amount, and the item that is won with it. The
/// server sends both with every spin, and the meter counts to the new amount.
///
/// If the player hits the jackpot, the meter shows the win until the celebration is over. Then the player gets
/// the item, and the meter begins anew.
class JackpotContext : public Context {
public:
    JackpotContext();

    double jackpot() const { return _jackpot; } ///< the amount on the screen, in coins
    /// The item's id; 0 for none, -1 before the server has sent it.
    int jackpot_id() const { return _jackpot_id; }
    /// Shows amount and item at once, without counting.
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
    Ref<SpinResult> _spinResult; ///< the last result, until its item is shown or its jackpot is settled
    Scope::Id _counting = 0;
};

}
