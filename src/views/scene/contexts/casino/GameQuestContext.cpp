/*
 * Holds the weekly and the daily panel as child contexts of an empty container and lets one be
 * seen at a time. show only switches the visibility of their roots, and a button on each panel
 * leads to the other. closeButton gives out the daily OK button even while the weekly panel is in
 * front, so the weekly one passes its press on.
 */
#include "views/scene/contexts/casino/GameQuestContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/DailyQuestContext.h"
#include "views/scene/contexts/casino/WeeklyQuestContext.h"

namespace dunmire {

GameQuestContext::GameQuestContext() : MenuScreen("ui_common", "emptyContainer") {
    addContext(ContextName::WEEKLY_QEUST, make<WeeklyQuestContext>());
    addContext(ContextName::DAILY_QEUST, make<DailyQuestContext>());
}

DisplayObject* GameQuestContext::closeButton() const {
    auto* daily = getContext<DailyQuestContext>(ContextName::DAILY_QEUST);
    return daily ? daily->okButton() : nullptr;
}

void GameQuestContext::onCreated() {
    show(ContextName::DAILY_QEUST);
    auto* weekly = getContext<WeeklyQuestContext>(ContextName::WEEKLY_QEUST);
    auto* daily = getContext<DailyQuestContext>(ContextName::DAILY_QEUST);
    onPress(daily->weeklyButton(), [this] { show(ContextName::WEEKLY_QEUST); });
    onPress(weekly->dailyButton(), [this] { show(ContextName::DAILY_QEUST); });
    // the OK button of the second panel presses that of the first
    if (DisplayObject* button = weekly->okButton())
        alive.on(*button, SceneEvent::TRIGGERED, [this](Event&) {
            if (DisplayObject* first = closeButton()) first->dispatch(SceneEvent::TRIGGERED);
        });
}

void GameQuestContext::show(std::string_view panel) {
    for (const char* name : {ContextName::WEEKLY_QEUST, ContextName::DAILY_QEUST}) {
        if (Sprite* root = getContext(name)->root()) root->setVisible(name == panel);
    }
}

void GameQuestContext::onPress(DisplayObject* button, std::function<void()> call) {
    // A panel without this button simply gets no way to switch.
    if (!button) return;
    alive.on(*button, SceneEvent::TOUCH, [this, call = std::move(call)](Event& event) {
        // Acts when the touch ends, and not after disposal, since the call works on the panels of
        // this screen.
        if (static_cast<TouchEvent&>(event).phase() != TouchEvent::Phase::ended || isDisposed()) return;
        Qel::soundManager().play(SoundName::CLICK);
        call();
    });
}

}
