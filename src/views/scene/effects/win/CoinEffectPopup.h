#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <functional>

namespace dunmire {

class BaseSound;
class IProcess;

/// Celebrates a big win: it fills the screen and counts the win up. Its arguments are "win", "payout", "slotId"
/// and "type", the tier.
///
/// Each popup's show is a script. After the script the popup stays, until the effect that has opened it removes
/// it from the queue.
class CoinEffectPopup : public PopUpCommand {
public:
    explicit CoinEffectPopup(std::string name);
    ~CoinEffectPopup() override;

    /// Called when the show has ended.
    void setWinComplete(std::function<void()> call) { _win_onComplete = std::move(call); }
    double win() const { return _win; } ///< the number on the screen, which counts up to the win
    void setWin(double value);
    void test(std::function<void()>) override {} ///< does nothing, because the popup ends by itself

protected:
    virtual Script show() = 0;
    void onOpen() override;
    void dispose() override;

    // --- what the shows are made of
    /// Waits until this second after the opening.
    ScheduledWait at(double second) const;
    DisplayObject& winText() { return part("winText"); }
    DisplayObject& winWord() { return part(isBigWin() ? "bigwinWord" : "winWord"); }
    void fade(std::string_view name, float alpha, double seconds);
    /// Shows the win with its word, and counts up. The fanfare sounds until the popup closes.
    Script countUp();
    /// Seconds for which the win stays: longer if the share button is visible by now.
    double holdSeconds(double usual) const;
    /// Offers to share one of the largest wins. The button appears when the share is prepared.
    void show_shareButton();

    bool isBigWin() const;

private:
    Script play();

    std::function<void()> _win_onComplete;
    Ref<IProcess> _share;
    Ref<BaseSound> _fanfare;
    double _win = 0, _openedAt = 0;
};

}
