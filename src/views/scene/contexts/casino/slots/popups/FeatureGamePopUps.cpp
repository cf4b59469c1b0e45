#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

#include "Qel.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

namespace {

std::string tableOf(const std::string& uiName) { return Qel::hasData(uiName) ? uiName : "ui_pop_common"; }
std::string rowOf(const std::string& uiName) { return Qel::hasData(uiName) ? "" : uiName; }

/// The first of these that the layout has ends the popup.
void completeOn(PopUpCommand& popup, std::initializer_list<const char*> buttons) {
    for (const char* name : buttons) {
        auto* button = popup.find<DisplayObject>(name);
        if (!button) continue;
        button->on(SceneEvent::TRIGGERED, &popup, &PopUpCommand::complete);
        return;
    }
}

void write(const PopUpCommand& popup, std::initializer_list<const char*> texts, const std::string& value) {
    for (const char* name : texts) {
        if (auto* text = popup.find<TextField>(name)) return text->setText(value);
    }
}

}

FeatureGameStartingPopUp::FeatureGameStartingPopUp(const std::string& uiName, int count, int snsId)
    : PopUpCommand(tableOf(uiName), rowOf(uiName)), _count(count), _snsId(snsId) {
    useMask = true;
}

TextField* FeatureGameStartingPopUp::countText() const { return find<TextField>("countText"); }

void FeatureGameStartingPopUp::onOpen() {
    PopUpCommand::onOpen();
    write(*this, {"countText"}, std::to_string(_count));
    completeOn(*this, {"startButton"});
}

FeatureGameClearingPopUp::FeatureGameClearingPopUp(const std::string& uiName, int snsId)
    : PopUpCommand(tableOf(uiName), rowOf(uiName)), _snsId(snsId) {
    useMask = true;
}

void FeatureGameClearingPopUp::onOpen() {
    PopUpCommand::onOpen();
    write(*this, {"countText"}, std::to_string(_count));
    write(*this, {"coinText", "winText"}, NumberUtil::toCurrency(_totalWin));
    completeOn(*this, {"okButton", "closeButton", "collectButton"});
}

BonusPopUp& BonusPopUp::setData(const Data& data) {
    _data = data;
    return *this;
}

void BonusPopUp::onOpen() {
    PopUpCommand::onOpen();
    write(*this, {"winText"}, NumberUtil::toCurrency(_data.win));
    completeOn(*this, {"collectButton"});
}

}
