/*
 * Runs the popups around a machine's feature. The starting one shows a count and completes when
 * its button is triggered, while the auto-closing one counts down and completes by itself. The
 * clearing and bonus popups hide their buttons in onOpen(), count the win up through setCoin(),
 * and hand the buttons to offerShare(), which shows them and completes the popup on a press. The
 * counting sound is stopped both at the end of the count and in onClose(), because a popup may
 * close in between.
 */
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "definition/SNSId.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

namespace {

constexpr const char *RAIN = "win_coins", *RAYS = "win_rays"; ///< what celebrates a result behind its window

/// For test(): when a button has appeared, it is pressed after `after` seconds, and onPressed is called after
/// `report` seconds.
struct Press {
    double after, report;
};
void pressWhenVisible(Scope& scope, DisplayObject* button, Press press, std::function<void()> onPressed) {
    // Without a button nothing is scheduled, and onPressed is not called either.
    if (!button) return;
    // The polling belongs to the popup's scope and ends with it, which is also why the scope can
    // be captured by reference. A button that appears after 3.4 seconds is found at the fourth
    // check; with {2, 3} it is pressed at 6 seconds and reported at 7.
    scope.after(1, [&scope, button = WeakRef<DisplayObject>(button), press, onPressed] {
        if (!button) return;
        if (!button->visible()) return pressWhenVisible(scope, button.get(), press, onPressed);
        // on the game's scheduler, because the popup's scope may have ended by then
        auto trigger = [button] {
            if (button) button->dispatch(SceneEvent::TRIGGERED);
        };
        // Both delays run from this moment, so `report` must be the longer one if the report is to
        // follow the press. It is scheduled first because trigger() may run at once and close the
        // popup.
        if (onPressed) Qel::scheduler().after(press.report, onPressed);
        if (press.after > 0)
            Qel::scheduler().after(press.after, trigger);
        else
            trigger();
    });
}

void hide(DisplayObject* object) {
    if (object) object->setVisible(false);
}

/// Gives a window's title the words of another picture, if there is one.
void retitle(Image* title, const char* texture) {
    const auto words = Assets::findTexture(texture);
    // A missing texture leaves the title as the layout has it.
    if (title && words) title->setTexture(words);
}

/// Both buttons appear when the share is prepared; either one completes the popup. Nobody shares a win of 0, so
/// there is only one button then, in the middle.
void offerShare(PopUpCommand& popup, int snsId, double win, DisplayObject* share, DisplayObject* collect) {
    // if the layout lacks a button, there is nothing to wait for
    if (!share || !collect) return popup.complete();
    if (win <= 0) {
        // The share button stays hidden, as the callers left it, and only lends its position: with
        // collect at x 100 and share at 300, the one button goes to 200.
        collect->setX((collect->x() + share->x()) / 2);
        if (auto* button = dynamic_cast<kit::Button*>(collect)) button->setLabel(Qel::getString(5949));
        collect->setVisible(true);
        // The button belongs to the popup's layout, so a strong reference here would let the popup
        // keep itself alive.
        collect->listen(SceneEvent::TRIGGERED, [popup = WeakRef<PopUpCommand>(&popup)](Event&) {
            if (popup) popup->complete();
        });
        return;
    }
    // From here the share process decides when the buttons become visible; the popup only waits
    // for onComplete.
    Qel::externalAPI().createSnsShare({.snsId = snsId,
                                       .winString = NumberUtil::toCurrency(win),
                                       .shareButton = share,
                                       .collectButton = collect,
                                       .onComplete = [popup = WeakRef<PopUpCommand>(&popup)] {
                                           if (popup) popup->complete();
                                       }});
}

}

FeatureGamePopUp::FeatureGamePopUp(const std::string& uiName, int snsId)
    : PopUpCommand(Qel::hasData(uiName) ? uiName : "ui_pop_common", Qel::hasData(uiName) ? "" : uiName),
      _snsId(snsId) {
    useMask = true;
}

void FeatureGamePopUp::playSound(std::initializer_list<const char*> endings) const {
    SlotSetting* machine = Qel::gameManager().slotSetting();
    if (!machine) return;
    // The order of the endings is the order of preference. A machine without "_freespin_start" but
    // with "_freespin_popui" plays the latter and looks no further.
    for (const char* ending : endings) {
        const std::string name = machine->name() + ending;
        if (!Qel::soundManager().hasSound(name)) continue;
        Qel::soundManager().play(name);
        return;
    }
}

void FeatureGamePopUp::onOpen() {
    PopUpCommand::onOpen();
    // The derived popups call this onOpen() before they fill in their own texts and buttons.
    startActions(root());
}

// --- before a feature

FeatureGameStartingPopUp::FeatureGameStartingPopUp(const std::string& uiName, int count, int snsId)
    : FeatureGamePopUp(uiName, snsId), _count(count) {}

TextField* FeatureGameStartingPopUp::countText() const { return find<TextField>("countText"); }
DisplayObject* FeatureGameStartingPopUp::getChildByName(std::string_view name) const {
    return find<DisplayObject>(name);
}

void FeatureGameStartingPopUp::onOpen() {
    FeatureGamePopUp::onOpen();
    if (TextField* text = countText()) text->setText(std::to_string(_count));
    if (auto* button = getChildByName("startButton")) {
        shown.on(*button, SceneEvent::TRIGGERED, [this](Event&) {
            Qel::soundManager().play(SoundName::CLICK);
            complete();
        });
    }
    // The share id also tells the kind of feature. An id that matches none of the three leaves the
    // popup with its count and button, without a sound or an event.
    if (_snsId == SNSId::SCATTER) {
        playSound({"_freespin_start", "_freespin_popui", "_feature_popui"});
        // Listeners get the popup itself, so this comes after the count is written and the button
        // is connected.
        Qel::eventBus().dispatch(SlotEvent::LUCKY_SPIN_START_UI_OPEN, this);
    } else if (_snsId == SNSId::LUCKY) {
        // the layout is made for free spins, whose special rule doesn't hold in lucky spins
        retitle(find<Image>("title"), "slot_ui::title_lucky");
        for (const auto& part : root()->children())
            if (part->name().starts_with("rule")) part->setVisible(false);
        // Centres the count on the screen: a width of 960 and a text of 200 give x = 380.
        if (TextField* text = countText()) text->setX((float(Qel::uiManager()->width()) - text->width()) / 2);
    } else if (_snsId == SNSId::BONUS) {
        playSound({"_bonus_popui", "_feature_popui"});
        Qel::eventBus().dispatch(SlotEvent::BONUS_START_UI_OPEN, this);
    }
}

void FeatureGameStartingPopUp::test(std::function<void()> onComplete) {
    // Both timers run on the game's scheduler, since the press at 2 seconds closes the popup and
    // onComplete is due a second later.
    Qel::scheduler().after(2, [button = WeakRef<DisplayObject>(getChildByName("startButton"))] {
        if (button) button->dispatch(SceneEvent::TRIGGERED);
    });
    if (onComplete) Qel::scheduler().after(3, std::move(onComplete));
}

// --- after it

FeatureGameClearingPopUp::FeatureGameClearingPopUp(const std::string& uiName, int snsId)
    : FeatureGamePopUp(uiName, snsId) {}

// Layouts differ in the name of this field. If there is none, the count still runs, just without
// being seen.
TextField* FeatureGameClearingPopUp::coinText() const { return findAny<TextField>({"coinText", "winText"}); }
DisplayObject* FeatureGameClearingPopUp::okButton() const {
    return findAny<DisplayObject>({"okButton", "closeButton", "collectButton"});
}

void FeatureGameClearingPopUp::setCoin(double value) {
    // Stored even when there is no text, because coin() reports the progress of the count.
    _coin = value;
    if (TextField* text = coinText()) text->setText(NumberUtil::toCurrency(value));
}

// addWinCoin() and setCount() must be called before this. The total decides here whether rain and
// rays are shown, and playEffect() takes it as the fixed end of the count.
void FeatureGameClearingPopUp::onOpen() {
    FeatureGamePopUp::onOpen();
    if (TextField* text = coinText()) text->setText("0");
    if (auto* text = find<TextField>("countText")) text->setText(std::to_string(_count));
    // Hidden before playEffect(), whose end hands them to offerShare() to be shown.
    hide(okButton());
    hide(find<DisplayObject>("shareButton"));
    if (_totalWin <= 0) {
        hide(find<DisplayObject>(RAIN));
        hide(find<DisplayObject>(RAYS));
        retitle(find<Image>("title"), "slot_ui::title_none");
    }
    // Virtual, so a theme's own counting starts here. Until it calls win_onComplete(), the buttons
    // stay hidden and the player can't go on.
    playEffect();
    if (_snsId == SNSId::SCATTER) {
        playSound({"_freespin_end", "_freespin_popui", "_feature_popui"});
        Qel::eventBus().dispatch(SlotEvent::LUCKY_SPIN_CLEAR_UI_OPEN);
    } else if (_snsId == SNSId::BONUS) {
        playSound({"_bonus_popui", "_feature_popui"});
        Qel::eventBus().dispatch(SlotEvent::BONUS_CLEAR_UI_OPEN);
    }
}

void FeatureGameClearingPopUp::playEffect() {
    Qel::soundManager().play(SoundName::MONEY_ADD);
    shown.tween(_coin, _totalWin, [this](double value) { setCoin(value); },
                {.seconds = NumberUtil::getAddTime(_totalWin), .onComplete = [this] { win_onComplete(); }});
}

void FeatureGameClearingPopUp::win_onComplete() {
    // The sound stops before offerShare(), which completes the popup at once if the layout lacks a
    // button.
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    offerShare(*this, _snsId, _totalWin, find<DisplayObject>("shareButton"), okButton());
}

void FeatureGameClearingPopUp::onClose() {
    FeatureGamePopUp::onClose();
    Qel::soundManager().stop(SoundName::MONEY_ADD);
}

void FeatureGameClearingPopUp::test(std::function<void()> onComplete) {
    pressWhenVisible(shown, okButton(), {.after = 2, .report = 3}, std::move(onComplete));
}

BonusPopUp::BonusPopUp(const std::string& tableName, const std::string& key) : PopUpCommand(tableName, key) {
    useMask = true;
}

BonusPopUp& BonusPopUp::setData(const Data& data) {
    _data = data;
    // Makes a popup that is used again count from 0 instead of from the last win.
    _coin = 0;
    return *this;
}

DisplayObject* BonusPopUp::collectButton() const { return find<DisplayObject>("collectButton"); }

void BonusPopUp::setCoin(double value) {
    _coin = value;
    if (auto* text = find<TextField>("winText")) text->setText(NumberUtil::toCurrency(value));
}

void BonusPopUp::onOpen() {
    PopUpCommand::onOpen();
    startActions(root());
    if (auto* text = find<TextField>("scoreText")) text->setText(std::to_string(_data.score));
    if (auto* text = find<TextField>("totalBetText")) text->setText(numberText(_data.bet));
    hide(collectButton());
    hide(find<DisplayObject>("shareButton"));
    if (_data.win <= 0) {
        hide(find<DisplayObject>(RAIN));
        hide(find<DisplayObject>(RAYS));
    }
    auto* winText = find<TextField>("winText");
    // Without a field for the win there is nothing to count, so the buttons are offered right
    // away.
    if (!winText) return prepareShare();
    winText->setText("0");
    Qel::soundManager().play(SoundName::MONEY_ADD);
    shown.tween(_coin, _data.win, [this](double value) { setCoin(value); },
                {.seconds = NumberUtil::getAddTime(_data.win), .onComplete = [this] { prepareShare(); }});
}

// Both ways through onOpen() end here, after the count or in place of it.
void BonusPopUp::prepareShare() {
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    offerShare(*this, SNSId::BONUS, _data.win, find<DisplayObject>("shareButton"), collectButton());
}

void BonusPopUp::onClose() {
    PopUpCommand::onClose();
    Qel::soundManager().stop(SoundName::MONEY_ADD);
}

void BonusPopUp::test(std::function<void()> onComplete) {
    // With `after` at 0 the button is pressed in the same check that finds it visible, and the
    // report follows two seconds later.
    pressWhenVisible(shown, collectButton(), {.after = 0, .report = 2}, std::move(onComplete));
}

// --- in between

FeatureGameAutoClosePopUp::FeatureGameAutoClosePopUp(const std::string& uiName, int closeTime, double infoValue)
    : FeatureGamePopUp(uiName, 0), _closeTime(closeTime), _infoValue(infoValue) {}

TextField* FeatureGameAutoClosePopUp::closeTimeText() const { return find<TextField>("closeTimeText"); }
TextField* FeatureGameAutoClosePopUp::infoText() const { return find<TextField>("infoText"); }

void FeatureGameAutoClosePopUp::setCloseTime(int value) {
    // The countdown writes its progress back, so closeTime() returns what is left and not the
    // number given to the constructor.
    _closeTime = value;
    if (TextField* text = closeTimeText()) text->setText(NumberUtil::toShortString(value, {.fixed = 0}));
}

void FeatureGameAutoClosePopUp::setInfoValue(double value) {
    _infoValue = value;
    if (TextField* text = infoText()) text->setText(NumberUtil::toCurrency(value));
}

void FeatureGameAutoClosePopUp::onOpen() {
    FeatureGamePopUp::onOpen();
    constexpr double SECONDS = 5; // fixed; _closeTime is only the number from which it counts
    // From 10 the number falls by ten within the five seconds. int() cuts off the fraction, so 0
    // already shows once the value is below 1, shortly before the popup completes.
    shown.tween(_closeTime, 0, [this](double value) { setCloseTime(int(value)); },
                {.seconds = SECONDS, .onComplete = [this] { complete(); }});
    // Fills both texts now, so that they don't show the layout's own words until the tween's first
    // step.
    setCloseTime(_closeTime);
    setInfoValue(_infoValue);
}

void FeatureGameAutoClosePopUp::test(std::function<void()>) {}

}
