#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class SlotGame;

/// A theme's own celebration of wins: the machine's child "custom_effect". If the machine has one, it decides
/// what plays when the reels have stopped on a win.
///
/// The script onShowWin() is the answer to a win: when it ends, also by an exception, the machine goes on. If
/// the player leaves the machine, the script ends with it and the win has no answer.
///
///     Script WitchEffect::onShowWin(Ref<SpinResult> result) {
///         co_await brew();
///         co_await playAll(result);
///     }
class DefaultEffect : public Context {
public:
    DefaultEffect(); ///< an empty layer over the reels
    /// Builds the layer from a layout table: from the row `key`, or without a key from the whole table.
    explicit DefaultEffect(std::string table, std::string key = {});

    void onOpened() override;
    void onClosed() override;
    /// The server's reply to a spin, which a theme may rewrite before the machine reads it.
    virtual void prepareReply(Value /*reply*/) {}

protected:
    /// Celebrates a win. Unless a theme overrides it, all wins of the result are shown.
    virtual Script onShowWin(Ref<SpinResult> result);
    /// To be called by onShowWin(): the bonus game opens as soon as the script ends.
    void goOnWithBonusGame() { _isBonusNext = true; }

    // Both functions start the effects at once. A script waits for their end with co_await playAll(result);
    /// All wins except the types in `without`.
    Done playAll(Ref<SpinResult> result, const std::vector<int>& without = {});
    Done playEffect(Ref<SpinResult> result, int type); ///< the wins of one type
    /// The machine's screen; null while the player is leaving it.
    SlotGame* slotGame() const;

private:
    void bus_onShowWin(Event& event);
    Script answer(Ref<SpinResult> result);
    bool _isBonusNext = false;
};

}
