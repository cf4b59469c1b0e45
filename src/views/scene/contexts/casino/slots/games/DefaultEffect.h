#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class SlotGame;

/// What a machine's theme adds to its wins: the machine's child "custom_effect". While there is one, it decides
/// what plays when the reels have stopped on a win.
///
/// The script onShowWin() is the answer to a win: when it ends, also by an exception, the machine goes on. If the
/// player leaves the machine, the script ends with it and the win has no answer.
///
///     Script WitchEffect::onShowWin(Ref<SpinResult> result) {
///         co_await brew();
///         co_await playAll(result);
///     }
class DefaultEffect : public Context {
public:
    DefaultEffect(); ///< an empty layer over the reels
    /// For themes with pictures of their own; without a key the whole table is the layout.
    explicit DefaultEffect(std::string table, std::string key = {});

    void onOpened() override;
    void onClosed() override;
    /// The server's reply to a spin, which a theme may rewrite before the machine reads it.
    virtual void prepareReply(Value /*reply*/) {}

protected:
    /// The base plays all wins.
    virtual Script onShowWin(Ref<SpinResult> result);
    /// For onShowWin(): the bonus game follows as soon as the script ends.
    void goOnWithBonusGame() { _isBonusNext = true; }

    // Both begin at once. The script waits for the end: co_await playAll(result);
    Done playAll(Ref<SpinResult> result, const std::vector<int>& without = {}); ///< but those types of wins
    Done playEffect(Ref<SpinResult> result, int type);                          ///< one type of wins
    /// The machine, or null when it is being left.
    SlotGame* slotGame() const;

private:
    void bus_onShowWin(Event& event);
    Script answer(Ref<SpinResult> result);
    bool _isBonusNext = false;
};

}
