/*
 * Counts the reward of a completed collection up on the screen, then lets the player leave by one
 * of two buttons. The count starts a moment after opening and ends in countUp_onComplete, reached
 * by a touch or by the tween's own end, which also brings the buttons to life. Both buttons and
 * dispose lead to finish, which gives the machine's items back and reports the reward. It empties
 * _onComplete first, so the report is made once however the screen ends.
 */
#include "views/scene/contexts/casino/slots/games/JackpotCollectionCompletedUI.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/UIManager.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

using DisplayObjectUtil::setText;

namespace {
constexpr const char* BUTTONS[] = {"shareButton", "closeButton"};
}

JackpotCollectionCompletedUI::JackpotCollectionCompletedUI(Ref<SlotSetting> slotSetting, double reward,
                                                           OnComplete onComplete)
    : Context("jp_collection_completed_ui"), _slotSetting(std::move(slotSetting)), _reward(reward),
      _onComplete(std::move(onComplete)) {
    create();
    open();
    Qel::contextManager().showMask();
}

JackpotCollectionCompletedUI::~JackpotCollectionCompletedUI() = default;

void JackpotCollectionCompletedUI::setPrize(double value) {
    _prize = value;
    setText(root(), "prizeText", NumberUtil::toCurrency(value));
}

void JackpotCollectionCompletedUI::onCreated() {
    for (const char* name : BUTTONS) {
        if (DisplayObject* button = root()->child(name)) button->setAlpha(0);
    }
    // A machine with id 12 takes string 5012; its own name stands in when that string is empty.
    std::string name = Qel::getString(5000 + _slotSetting->id()); // the name on the machine's tile in the lobby
    if (name.empty()) name = _slotSetting->name();
    // std::toupper is undefined for negative values, which a plain char above 127 may have; hence
    // the cast.
    if (!name.empty()) name[0] = char(std::toupper(static_cast<unsigned char>(name[0])));
    setText(root()->child("layoutGroup"), "slotText", name);
    setText(root(), "prizeText", "0");
}

void JackpotCollectionCompletedUI::onOpened() {
    Qel::contextManager().hideMask();
    startScenery(root());
    shown.after(2.5, [this] {
        _counting = shown.tween(
            0, _reward, [this](double value) { setPrize(value); },
            {.seconds = NumberUtil::getAddTime(_reward), .onComplete = [this] { countUp_onComplete(); }});
    });
    shown.on(*root(), SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::ended) countUp_onComplete();
    });
}

void JackpotCollectionCompletedUI::countUp_onComplete() {
    // The id is 0 before the count begins and after it ends, so touches in the first 2.5 seconds
    // and repeated ones do nothing, and the buttons are wired once.
    if (!_counting) return;
    shown.cancel(std::exchange(_counting, 0));
    // A touch can stop the count halfway, so the full amount is written here.
    setPrize(_reward);
    for (const char* name : BUTTONS) {
        DisplayObject* button = root()->child(name);
        if (!button) continue;
        shown.tween(button, {{"alpha", 1}}, {.seconds = 1});
        // Comparing pointers is enough, because name was copied from this same array.
        const bool isShare = name == BUTTONS[0];
        shown.on(*button, SceneEvent::TRIGGERED, [this, button, isShare](Event&) {
            if (isShare)
                shareButton_onTriggered(*button);
            else
                closeButton_onTriggered(*button);
        });
    }
}

void JackpotCollectionCompletedUI::shareButton_onTriggered(DisplayObject& button) {
    Qel::soundManager().play(SoundName::CLICK);
    Console::callCommand(CommandName::UPLOAD_PHOTO);
    closeButton_onTriggered(button);
}

void JackpotCollectionCompletedUI::closeButton_onTriggered(DisplayObject& button) {
    Qel::soundManager().play(SoundName::CLICK);
    // This must precede dispose, whose own call of finish passes null and then finds nothing left
    // to report.
    finish(&button);
    dispose();
}

void JackpotCollectionCompletedUI::finish(DisplayObject* button) {
    const auto onComplete = std::exchange(_onComplete, {});
    if (!onComplete) return;
    // The items go back before the report, because the collections' screen answers it by redrawing
    // from these records.
    giveBack(*_slotSetting);
    onComplete(_reward, button);
}

void JackpotCollectionCompletedUI::giveBack(const SlotSetting& machine) {
    const Value held = Qel::userData().jp_items();
    // Removing the key differs from setting it to 0: an item without it counts neither as
    // available nor as given up, so progress falls back to 0.
    for (const Value& item : machine.jp_items().items()) Value(held[toText(item)]).remove("consumable");
}

void JackpotCollectionCompletedUI::onClosed() {
    stopScenery(root());
    Qel::uiManager()->stopActionBuilder(*root());
}

void JackpotCollectionCompletedUI::dispose(const Value& args) {
    finish(nullptr);
    Context::dispose(args);
}

}
