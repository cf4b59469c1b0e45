/*
 * Shows the missions of the week from the player's data. When the context is created, and on each
 * update of the quests, showMissions() rebuilds the icons, writes the time left and shows the
 * first of the sorted missions; a touch on an icon shows that one's mission instead. The time has
 * an event of its own, which leaves the icons alone.
 */
#include "views/scene/contexts/casino/WeeklyQuestContext.h"

#include "Qel.h"
#include "datas/UserData.h"
#include "events/UserDataEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

WeeklyQuestContext::WeeklyQuestContext()
    : Context("ui_weeklyquest"), _glow(make<GlowFilter>(0xF8E66E, 2.f, 3.f)), _icons(Qel::scheduler()) {}

DisplayObject* WeeklyQuestContext::dailyButton() const {
    return root() ? root()->child("dailyButton") : nullptr;
}
DisplayObject* WeeklyQuestContext::okButton() const { return root() ? root()->child("okButton") : nullptr; }

void WeeklyQuestContext::onOpened() {
    shown.on(Qel::userData(), UserDataEvent::UPDATE_WEEKLY_QUEST, [this](Event&) { showMissions(); });
    shown.on(Qel::userData(), UserDataEvent::WEEKLY_QUEST_TIME, [this](Event&) { showTime(); });
}

void WeeklyQuestContext::showMissions() {
    showIcons();
    showTime();
    const auto missions = Qel::userData().sortedWeeklyQuest();
    if (!missions.empty()) showMission(*missions.front());
}

void WeeklyQuestContext::showIcons() {
    constexpr float STRIP = 675, STEP = 80;
    auto* strip = root() ? root()->child<Sprite>("iconSprite") : nullptr;
    if (!strip) return;
    // The handlers hold plain pointers to the icons, so they have to end before the icons are
    // disposed of.
    _icons.end();
    strip->disposeAll();
    const auto missions = Qel::userData().sortedWeeklyQuest();
    // Centres the row: five missions take 400 of 675, so the first icon is at 137.5 and the next
    // at 217.5.
    float x = (STRIP - float(missions.size()) * STEP) / 2;
    int number = 0;
    for (const auto& mission : missions) {
        Ref<DisplayObject> icon = Qel::uiManager()->createInstance(
            mission->hasCollected ? "weekly_quest_icon3" : "weekly_quest_icon2");
        icon->setName(fmt::format("item{}", mission->id()));
        icon->setX(x);
        x += STEP;
        DisplayObjectUtil::setText(icon.get(), "indexText", std::to_string(++number));
        _icons.on(*icon, SceneEvent::TOUCH, [this, view = icon.get(), id = mission->id()](Event& event) {
            if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) choose(*view, id);
        });
        strip->add(icon);
    }
}

void WeeklyQuestContext::choose(DisplayObject& icon, int id) {
    // Only one icon glows at a time. The reference is weak because showIcons() may have replaced
    // that icon since.
    if (_chosen) _chosen->setFilter({});
    _chosen = &icon;
    icon.setFilter(_glow);
    const auto& missions = Qel::userData().weeklyQuest();
    // The icon knows only the id; if no mission has it any more, the texts stay as they are.
    if (auto found = missions.find(id); found != missions.end()) showMission(*found->second);
}

void WeeklyQuestContext::showMission(WeeklyQuest& mission) {
    if (_shown == &mission) return;
    _shown = &mission;
    DisplayObjectUtil::setHtmlText(root(), "aimText", mission.aimHtmlString());
    DisplayObjectUtil::setHtmlText(root(), "rewardText", mission.rewardHtmlString());
}

void WeeklyQuestContext::showTime() {
    constexpr int DAY = 24 * 60 * 60;
    const int left = Qel::userData().weeklyQuestTime();
    // 200000 seconds are written as 2 days and a rest of 27200 seconds, which is 7 h 33 min 20 s.
    DisplayObjectUtil::setText(root(), "daysText", std::to_string(left / DAY));
    DisplayObjectUtil::setText(root(), "timesText", NumberUtil::secondsToHoursTime(left % DAY));
}

}
