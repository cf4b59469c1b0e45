#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class DisplayObject;
class GlowFilter;
class TouchEvent;
class WeeklyQuest;

/// The missions of the week: an icon for each, and the task and the reward of the chosen one.
class WeeklyQuestContext : public Context {
public:
    WeeklyQuestContext();
    DisplayObject* dailyButton() const;
    DisplayObject* okButton() const;
    void onCreated() override { showMissions(); }
    void onOpened() override;

private:
    void showMissions();
    void showIcons();
    void showTime();
    void choose(DisplayObject& icon, int id);
    void showMission(WeeklyQuest& mission);

    Ref<GlowFilter> _glow;
    WeakRef<DisplayObject> _chosen;
    Ref<WeeklyQuest> _shown;
    Scope _icons;
};

}
