#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

/// Asks the player in which of its three modes a machine is to be played. Each mode has a jackpot of its own,
/// and all three grow while the popup is open. The popup's argument is the machine.
class ModeChoicePopUp : public PopUpCommand {
public:
    ModeChoicePopUp();
    void complete() override;

protected:
    void onOpen() override;

private:
    void choose(int mode);
    void service_onJackpots(const Value& modes);
    void raise();
    void showJackpots(double added);

    std::vector<double> _jackpots; ///< in coins; empty until the server has sent them
    int _added = 0;                ///< coins that are shown on top of _jackpots
    Scope _buttons;
    Scope::Id _counting = 0;
};

}
