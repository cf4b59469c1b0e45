#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

class WeeklyQuest;

/// Shows the reward of a completed mission of the week. Its argument is the mission; its ticket is the next
/// popup.
class WeeklyQuestCompletedPopupCommand : public PopUpCommand {
public:
    WeeklyQuestCompletedPopupCommand();

protected:
    void onOpen() override;
    void dispose() override;

private:
    void collect();
    void pay();
    WeeklyQuest* mission() const;

    bool _paid = false;
};

}
