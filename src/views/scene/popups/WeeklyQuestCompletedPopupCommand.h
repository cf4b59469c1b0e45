#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

class WeeklyQuest;

/// A mission of the week is done: what it brings. Its argument is the mission; its ticket is the next popup.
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
