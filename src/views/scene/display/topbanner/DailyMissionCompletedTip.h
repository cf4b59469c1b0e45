#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class DailyQuest;

/// Says in passing that a mission of the day is done, and what comes next; opened with the mission as it was
/// completed. It goes by itself, and disturbs no spin.
///
/// The mission that asks for all others comes first, and only notes that there is a ticket: it shows together
/// with the one that has completed it.
class DailyMissionCompletedTip : public Context {
public:
    DailyMissionCompletedTip() : Context("ui_mission_complete") {}
    Sprite* root() const override; ///< the layout's "group"
    void open(const Value& args = {}) override;
    void onClosed() override { alive.end(); }

private:
    void showTicket();
    void showMission(const DailyQuest& mission);
    void showNext(const DailyQuest& mission);

    bool _hasTicket = false;
};

}
