#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

class TouchEvent;

/// The calendar of the daily bonus: a tap ticks today's cell, then the reward is counted up. Players who have
/// bought a premium get more, and another layout.
class DailyBonusPopUp : public PopUpCommand {
public:
    DailyBonusPopUp();
    /// Taps today's cell and presses the close button, as soon as each can be done.
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;
    void onClose() override;

private:
    void showDay(int day);
    void showToday();
    void tick(int day);
    Script count();
    void collect();

    double _reward = 0;
    bool _isWaiting = false, _canClose = false;
    Scope _today;
};

}
