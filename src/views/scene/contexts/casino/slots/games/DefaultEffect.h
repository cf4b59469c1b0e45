#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"

#include <functional>

namespace dunmire {

class SlotGame;

/// What a machine's theme adds to its wins: the machine's child "custom_effect". While there is one, it decides
/// what plays when the reels have stopped on a win.
///
/// Every win that it is told of must be answered once, or the round never ends: by the base's onShowWin, by the
/// machine's effectContext(), or by playEffect_onComplete().
///
///     void WitchEffect::onShowWin(Ref<SpinResult> result) {
///         shown.run(brew(result));    // a script that ends with DefaultEffect::onShowWin(result)
///     }
class DefaultEffect : public Context {
public:
    DefaultEffect(); ///< an empty layer over the reels
    /// For themes with pictures of their own; without a key the whole table is the layout.
    explicit DefaultEffect(std::string table, std::string key = {});

    void onOpened() override;
    void onClosed() override;

protected:
    /// Plays all wins.
    virtual void onShowWin(Ref<SpinResult> result);
    /// Plays one type of them. Without a callback its end answers the win.
    virtual void playEffect(Ref<SpinResult> result, int type, std::function<void()> callback = {});
    /// Answers the win.
    virtual void playEffect_onComplete();
    /// The machine, or null when it is being left.
    SlotGame* slotGame() const;

private:
    void bus_onShowWin(Event& event);
    void watchAnswers();
    int _answers = 0; ///< to the present win
    Scope::Id _patience = 0;
};

}
