/*
 * Ties what a button listens to to its time on the stage: being added ends the old `_shown` and
 * calls appear, being removed ends it again. Taps and tooltips go through virtual methods that
 * derived buttons override.
 */
#include "views/scene/display/topbanner/BaseButton.h"

#include "Qel.h"

namespace dunmire {

BaseButton::BaseButton() : _shown(Qel::scheduler()) {
    on(SceneEvent::ADDED_TO_STAGE, this, &BaseButton::onAdded);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &BaseButton::onRemoved);
    on(SceneEvent::TOUCH, this, &BaseButton::touchHandler);
}

void BaseButton::dispose() {
    if (disposed()) return;
    // Holds a reference until the end, because the steps below may release the last other one.
    Ref<BaseButton> kept(this);
    _shown.end();
    if (!toolTip().empty()) Qel::closeToolTip();
    Button::dispose();
}

void BaseButton::onAdded() {
    _shown.end();
    appear();
}

void BaseButton::onRemoved() { _shown.end(); }

void BaseButton::refreshSkin() {
    Button::refreshSkin();
    if (DisplayObject* bottom = child("bottom")) setIndex(bottom, 0);
}

void BaseButton::triggered() {
    Button::triggered();
    // A listener called by the base class may have disposed the button, and then onTap must not
    // run.
    if (!disposed()) onTap();
}

void BaseButton::touchHandler(TouchEvent& touch) {
    const std::string text = toolTip();
    if (text.empty()) return;
    // Any phase but hover closes the tooltip, a press included.
    if (touch.phase() == TouchEvent::Phase::hover)
        Qel::showToolTip(text, this);
    else
        Qel::closeToolTip();
}

}
