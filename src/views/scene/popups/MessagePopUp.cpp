/*
 * Shows messages and yes/no questions in shared layouts, with the text taken from the popup's
 * argument. Callers set label, alignment and picture before opening, since onOpen() applies them.
 * Each answer is recorded or handed to its callback before the popup completes, so it is known by
 * then.
 */
#include "views/scene/popups/MessagePopUp.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Scheduler.h"
#include "kit/controls/Button.h"
#include "scene/Text.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

// The type picks the layout's row: "2" gives msg_pop_ui2.
MessagePopUp::MessagePopUp(const std::string& type) : PopUpCommand("ui_pop_common", "msg_pop_ui" + type) {}

bool MessagePopUp::exists(int type) {
    return Qel::hasDataRow("ui_pop_common", "msg_pop_ui" + std::to_string(type));
}

kit::Button* MessagePopUp::okButton() const { return find<kit::Button>("okButton"); }

void MessagePopUp::onOpen() {
    PopUpCommand::onOpen();
    TextField& text = *msgText();
    TextFormat format = text.format();
    format.vertical = alignNamed(_vAlign);
    format.horizontal = alignNamed(_hAlign);
    text.setFormat(format);
    text.setText(toText(args));
    // Works on the field alone, so the text must already be in it.
    Qel::setTextFieldHtmlString(text);
    // An empty label keeps the one from the layout.
    if (!_label.empty()) okButton()->setLabel(_label);
    okButton()->on(SceneEvent::TRIGGERED, this, &MessagePopUp::okButton_onTriggered);
    closeButton()->on(SceneEvent::TRIGGERED, this, &MessagePopUp::close);
    if (_image) root()->add(_image);
    startActions(root());
}

void MessagePopUp::okButton_onTriggered() {
    _isOK = true;
    close();
}

void MessagePopUp::close() {
    Qel::soundManager().play(SoundName::CLICK);
    // A second press during the short wait below must not close the popup again.
    okButton()->off(SceneEvent::TRIGGERED, this, &MessagePopUp::okButton_onTriggered);
    closeButton()->off(SceneEvent::TRIGGERED, this, &MessagePopUp::close);
    // Emptying _image first keeps dispose() from disposing of the picture twice.
    if (_image) std::exchange(_image, {})->dispose();
    // Completes from the scheduler instead of inside the button's event; the reference keeps the
    // popup alive until then.
    Qel::scheduler().after(0.001, [self = Ref(this)] { self->complete(); });
}

void MessagePopUp::dispose() {
    if (_image) std::exchange(_image, {})->dispose();
    PopUpCommand::dispose();
}

RefreshMessagePopUp::RefreshMessagePopUp(const std::string& type) : MessagePopUp(type) {
    setButtonText(Qel::getString(1701));
}

QuestionMessagePopUp::QuestionMessagePopUp() : PopUpCommand("ui_pop_common", "qmsg_pop_ui") {}

kit::Button* QuestionMessagePopUp::yesButton() const { return find<kit::Button>("yesButton"); }

void QuestionMessagePopUp::onOpen() {
    PopUpCommand::onOpen();
    msgText()->setText(toText(args));
    Qel::setTextFieldHtmlString(*msgText());
    yesButton()->on(SceneEvent::TRIGGERED, this, &QuestionMessagePopUp::yesButton_onTriggered);
    noButton()->on(SceneEvent::TRIGGERED, this, &QuestionMessagePopUp::noButton_onTriggered);
}

void QuestionMessagePopUp::yesButton_onTriggered() {
    // The callback may drop the last other reference, and complete() still needs the popup.
    Ref<QuestionMessagePopUp> kept(this);
    if (_yes) _yes();
    complete();
}

void QuestionMessagePopUp::noButton_onTriggered() {
    Ref<QuestionMessagePopUp> kept(this);
    if (_no) _no();
    complete();
}

void QuestionMessagePopUp::complete() {
    // The buttons are found through the root, so without one there is nothing to detach.
    if (root()) {
        yesButton()->off(SceneEvent::TRIGGERED, this, &QuestionMessagePopUp::yesButton_onTriggered);
        noButton()->off(SceneEvent::TRIGGERED, this, &QuestionMessagePopUp::noButton_onTriggered);
    }
    PopUpCommand::complete();
}

}
