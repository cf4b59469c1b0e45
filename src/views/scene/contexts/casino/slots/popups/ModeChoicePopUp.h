#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

/// A machine that is played in three modes asks for the one. Each has a jackpot of its own, and while the
/// player thinks about it, all three grow. Its argument is the machine.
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

    std::vector<double> _jackpots; ///< in coins; none before the server has told
    int _added = 0;                ///< how much more than that is shown
    Scope _buttons;
    Scope::Id _counting = 0;
};

}
