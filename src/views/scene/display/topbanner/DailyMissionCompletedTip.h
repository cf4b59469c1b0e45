#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class DailyQuest;

/// Tells the player that a mission of the day is completed, and what comes next. It is opened with the
/// completed mission, closes by itself, and does not interrupt spins.
///
/// The mission that requires all others is reported before the mission that has completed it. It only notes
/// that there is a ticket, which is shown together with the other mission.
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
