#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <functional>

namespace dunmire {

class IProcess;

/// A big win takes over the screen and counts up. Its arguments are "win", "payout", "slotId" and "type", the
/// tier.
///
/// Each popup tells its show as a script. It stays when that is over, until the effect that has opened it takes
/// it out of the queue.
class CoinEffectPopup : public PopUpCommand {
public:
    explicit CoinEffectPopup(std::string name);
    ~CoinEffectPopup() override;

    /// Called when the show has ended.
    void setWinComplete(std::function<void()> call) { _win_onComplete = std::move(call); }
    double win() const { return _win; } ///< as shown
    void setWin(double value);
    void test(std::function<void()>) override {} ///< it ends by itself

protected:
    virtual Script show() = 0;
    void onOpen() override;
    void dispose() override;

    // --- what the shows are made of
    /// Waits until a second after the opening.
    ScheduledWait at(double second) const;
    DisplayObject& winText() { return part("winText"); }
    DisplayObject& winWord() { return part(isBigWin() ? "bigwinWord" : "winWord"); }
    void fade(std::string_view name, float alpha, double seconds);
    /// Shows the win with its word, and counts up.
    Script countUp();
    /// How long the win stays: longer when it can be shared by now.
    double holdSeconds(double usual) const;
    /// For the largest wins. The button appears when the share is prepared.
    void show_shareButton();

    bool isBigWin() const;

private:
    Script play();

    std::function<void()> _win_onComplete;
    Ref<IProcess> _share;
    double _win = 0, _openedAt = 0;
};

}
