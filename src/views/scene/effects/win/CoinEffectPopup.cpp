/*
 * Runs a win show as a coroutine. onOpen() hides what the show reveals later, notes the time and
 * starts play(), which awaits the show() of the derived class and then reports the end. The shows
 * are built from at(), countUp(), fade() and show_shareButton(). The fanfare and the share process
 * outlive the steps that start them, so they are kept in members for dispose() to end. A popup
 * disposed before its show is over drops the completion callback without calling it.
 */
#include "views/scene/effects/win/CoinEffectPopup.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "datas/WinWeight.h"
#include "definition/SNSId.h"
#include "scene/Particles.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

CoinEffectPopup::CoinEffectPopup(std::string name) : PopUpCommand("ui_pop_common", std::move(name)) {}

CoinEffectPopup::~CoinEffectPopup() = default;

bool CoinEffectPopup::isBigWin() const { return args.get<int>("type") >= WinWeight::BIG_WIN; }

void CoinEffectPopup::setWin(double value) {
    _win = value;
    if (auto* text = find<TextField>("winText")) text->setText(NumberUtil::toCurrency(value));
}

void CoinEffectPopup::onOpen() {
    PopUpCommand::onOpen();
    _openedAt = Qel::scheduler().now();
    if (auto* text = find<TextField>("winText")) {
        TextFormat format = text->format();
        format.font = isBigWin() ? "pop_ui_bigwin_effect_Font" : "pop_ui_win_effect_Font";
        text->setFormat(format);
        text->setText("0");
    }
    // countUp() later shows the number and only the word that fits the tier, so the other word
    // stays hidden.
    for (const char* name : {"shareButton", "winText", "winWord", "bigwinWord"}) part(name).setVisible(false);
    startScenery(root());
    shown.run(play());
}

Script CoinEffectPopup::play() {
    try {
        co_await show();
    } catch (const std::exception& error) {
        // the popup goes on to its end, because the round waits for it
        logError("the show of " + name() + " failed: " + error.what());
    }
    if (auto* particles = find<ParticleSystem>("particle")) particles->stop();
    if (auto* particles = find<ParticleAction>("particle")) particles->particleStop();
    // The callback leaves its member before it runs, so it cannot be called a second time, even if
    // it disposes this popup.
    if (auto call = std::exchange(_win_onComplete, nullptr)) call();
}

void CoinEffectPopup::dispose() {
    stopScenery(root());
    Qel::soundManager().end(std::exchange(_fanfare, {}));
    if (auto share = std::exchange(_share, {})) share->dispose();
    _win_onComplete = nullptr;
    PopUpCommand::dispose();
}

// --- what the shows are made of

ScheduledWait CoinEffectPopup::at(double second) const {
    // Measuring from the opening keeps small delays from adding up: at(2.7), reached 1.8 seconds
    // after the opening, waits 0.9. A moment already past gives 0, and the show goes straight on.
    return seconds(std::max(_openedAt + second - Qel::scheduler().now(), 0.0));
}

void CoinEffectPopup::fade(std::string_view name, float alpha, double seconds) {
    shown.tween(&part(name), {{"alpha", alpha}}, {.seconds = seconds});
}

Script CoinEffectPopup::countUp() {
    winText().setVisible(true);
    winWord().setVisible(true);
    _fanfare = Qel::soundManager().play(isBigWin() ? SoundName::BIG_WIN : SoundName::YOU_WON);
    // The payout, not the win, sets how long the count takes. Each step goes through setWin(), so
    // win() and the text stay in step.
    co_await tween(0, args.get<double>("win"), [this](double value) { setWin(value); },
                   {.seconds = NumberUtil::getAddTimeByPayout(args.get<int>("payout"))});
}

double CoinEffectPopup::holdSeconds(double usual) const {
    auto* button = find<DisplayObject>("shareButton");
    // The visibility is read at the moment of the call, so the shows ask after the count:
    // holdSeconds(2.5) then gives 5 with the button and 2.5 without it.
    return button && button->visible() ? 5 : usual;
}

void CoinEffectPopup::show_shareButton() {
    auto* button = find<DisplayObject>("shareButton");
    if (!isBigWin() || !button) return;
    _share = Qel::externalAPI().createSnsShare({.snsId = SNSId::BIG_WIN,
                                                .winString = NumberUtil::toCurrency(args.get<double>("win")),
                                                .shareButton = button,
                                                .collectButton = button,
                                                // one share is enough
                                                .onComplete = [this] { fade("shareButton", 0, 0.3); }});
}

}
