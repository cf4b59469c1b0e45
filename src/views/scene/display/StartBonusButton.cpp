/*
 * Plays the start sound on the first press of its child "button" and then stops listening. Once on
 * the stage it chooses how to listen: a real button reports TRIGGERED, while any other object is
 * watched for touches and moved down and up by code.
 */
#include "views/scene/display/StartBonusButton.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Scheduler.h"
#include "kit/controls/Button.h"

namespace dunmire {

namespace {
constexpr const char* SOUND = "bonus_start";
}

StartBonusButton::StartBonusButton() { on(SceneEvent::ADDED_TO_STAGE, this, &StartBonusButton::onAdded); }

void StartBonusButton::onAdded() {
    // Being added to the stage again must not connect the button a second time.
    off(SceneEvent::ADDED_TO_STAGE, this, &StartBonusButton::onAdded);
    DisplayObject* button = child("button");
    if (dynamic_cast<kit::Button*>(button))
        button->on(SceneEvent::TRIGGERED, this, &StartBonusButton::button_onTriggered);
    else if (button)
        button->on(SceneEvent::TOUCH, this, &StartBonusButton::button_onTouch);
}

void StartBonusButton::button_onTriggered() {
    child("button")->off(SceneEvent::TRIGGERED, this, &StartBonusButton::button_onTriggered);
    Qel::soundManager().play(SOUND);
}

void StartBonusButton::button_onTouch(TouchEvent& touch) {
    // Touch events come for other phases too; only the release counts as a press.
    if (touch.phase() != TouchEvent::Phase::ended) return;
    DisplayObject* button = child("button");
    button->off(SceneEvent::TOUCH, this, &StartBonusButton::button_onTouch);
    Qel::soundManager().play(SOUND);
    const float rest = button->y();
    Qel::scheduler().tween(button, {{"y", rest + float(_downPoint)}}, {.seconds = 0.1});
    // With a rest of 100 and a `_downPoint` of 4, the object reaches 104 after 0.1 s and jumps
    // back to 100 at 0.3 s. It may be gone by then, hence the weak reference.
    Qel::scheduler().after(0.3, [weak = WeakRef(button), rest] {
        if (weak) weak->setY(rest);
    });
}

const Class& StartBonusButton::staticType() {
    static const Class type =
        Class("views.scene.display.StartBonusButton", &Sprite::staticType())
            .property<&StartBonusButton::downPoint, &StartBonusButton::setDownPoint>("_downPoint");
    return type;
}

}
