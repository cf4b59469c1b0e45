/*
 * Fills the tip for a completed mission and closes it after a while. The mission that stands for
 * all others only sets `_hasTicket` and shows the ticket's page. Any other mission fills the pages
 * for its kind, its stars and its successor, uses up the flag and starts the closing timer. The
 * button's listener, the star's tween and the timer all belong to `alive`.
 */
#include "views/scene/display/topbanner/DailyMissionCompletedTip.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/DailyQuest.h"
#include "definition/CommandName.h"
#include "definition/GameQuest.h"
#include "events/ServiceEvent.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "scene/Sprite.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

/// Shows the page's picture for this kind of mission, and hides those for other kinds.
static void showKind(Sprite* page, int aimId) {
    if (!page) return;
    const std::string shown = fmt::format("quest{}", aimId);
    for (const auto& child : page->children()) {
        // For kind 3 "quest3" is shown and "quest1" hidden. Children without "quest" in their
        // names, such as "text", stay as they are.
        if (child->name().find("quest") != std::string::npos) child->setVisible(child->name() == shown);
    }
}

Sprite* DailyMissionCompletedTip::root() const {
    Sprite* layout = Context::root();
    return layout ? layout->child<Sprite>("group") : nullptr;
}

void DailyMissionCompletedTip::open(const Value& args) {
    constexpr double SECONDS = 8;
    Context::open(args);
    const auto* mission = args.handle<DailyQuest>();
    // Returns before `alive` ends, so a call without a mission leaves an earlier timer running.
    if (!mission || !root()) return;
    // Drops the timer of the previous mission, which would otherwise close the tip too early for
    // this one, along with its button listener and tween.
    alive.end();
    if (mission->aimId() == GameQuest::DAILY_QUEST_COMPLETE) {
        _hasTicket = true;
        showTicket();
        return;
    }
    showTicket();
    showMission(*mission);
    showNext(*mission);
    // Cleared only after showTicket has read it, so the ticket appears with this mission but not
    // with the next.
    _hasTicket = false;
    alive.after(SECONDS, [] { Qel::contextManager().close(ContextName::DAILY_QUEST_COMPLETED_TIP); });
}

void DailyMissionCompletedTip::showTicket() {
    auto* page = root()->child<Sprite>("page1");
    if (!page) return;
    page->setVisible(_hasTicket);
    DisplayObject* button = page->child("openButton");
    if (!_hasTicket || !button) return;
    // Lets only the first press send the command. Each opening with a ticket makes a new flag.
    auto isPressed = std::make_shared<bool>(false);
    alive.on(*button, SceneEvent::TRIGGERED, [isPressed](Event&) {
        if (!std::exchange(*isPressed, true)) Console::callCommand(CommandName::SHOW_WEEKLY_QUEST);
    });
}

void DailyMissionCompletedTip::showMission(const DailyQuest& mission) {
    auto* page = root()->child<Sprite>("page2");
    DisplayObjectUtil::setHtmlText(page, "text", mission.aimHtmlString());
    showKind(page, mission.aimId());

    auto* stars = root()->child<Sprite>("page4");
    showKind(stars, mission.aimId());
    for (int i = 1; i <= 3; ++i) {
        DisplayObject* star = stars ? stars->child(fmt::format("star{}", i)) : nullptr;
        if (!star) continue;
        // At level 2 stars 1 and 2 are visible and star 3 is hidden. Star 2 is the new one: it
        // starts transparent and fades in after two seconds.
        star->setVisible(i <= mission.level());
        star->setAlpha(i == mission.level() ? 0 : 1);
        if (i == mission.level()) alive.tween(star, {{"alpha", 1}}, {.seconds = 0.3, .delay = 2});
    }
}

void DailyMissionCompletedTip::showNext(const DailyQuest& mission) {
    auto* page = root()->child<Sprite>("page3");
    if (!page) return;
    page->setVisible(mission.next() > 0);
    if (mission.next() <= 0) return;
    // Upgrades a clone, so that the completed mission itself is not changed by looking ahead.
    Ref<DailyQuest> next = mission.clone();
    next->upgrade();
    DisplayObjectUtil::setHtmlText(page, "text", Qel::getString(2599) + next->aimHtmlString());
    showKind(page, next->aimId());
}

}
