/*
 * Plays a timed show over a greyed screen, counts the jackpot up and lets the player collect or
 * share it. setData() already starts to prepare the share, which then waits until
 * countUp_onComplete() has brought in the buttons; share_onPrepared() connects them. Both buttons
 * lead to collect(), which fades the show, gives the screen its colour back and completes the
 * popup. _isCounted and _isCollected let these two steps run once, whichever of timer, tap, button
 * or test() comes first.
 */
#include "views/scene/contexts/casino/slots/popups/JackpotPopUp.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SNSData.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "base/Random.h"
#include "definition/SNSId.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/popups/TreasureFlight.h"

namespace dunmire {

// Counting and buttons have scopes of their own because both end before the popup does: one when
// the count is done or skipped, the other on collecting.
JackpotPopUp::JackpotPopUp()
    : PopUpCommand("ui_pop_common", "jackpot_pop_ui"), _counting(Qel::scheduler()), _buttons(Qel::scheduler()) {
}

JackpotPopUp::~JackpotPopUp() = default;

JackpotPopUp& JackpotPopUp::setData(Data data) {
    _data = std::move(data);
    SNSData& sns = Qel::snsData();
    // Must come first, because the id, title and description below are read from the entry chosen
    // here.
    sns.setSNS(SNSId::JACKPOT);
    const std::string win = NumberUtil::toCurrency(_data.win);
    _shareProcess = Qel::externalAPI().createShare({.type = sns.id(),
                                                    .title = sns.getTitleString(),
                                                    .picture = _data.jackpotUrl,
                                                    .description = sns.getDescriptionString(win),
                                                    .number = win});
    // the share waits for one job of this popup: its buttons must be visible
    _shareProcess->prepare(
        [self = WeakRef<JackpotPopUp>(this)] {
            if (self) self->share_onPrepared();
        },
        1);
    return *this;
}

void JackpotPopUp::setCoin(double value) {
    _coin = value;
    if (auto* text = find<TextField>("winText")) text->setText(NumberUtil::toCurrency(value));
}

void JackpotPopUp::fade(std::string_view name, float alpha, double seconds) {
    shown.tween(&part(name), {{"alpha", alpha}}, {.seconds = seconds});
}

// --- the show

void JackpotPopUp::onOpen() {
    PopUpCommand::onOpen();
    if (auto* container = find<Sprite>("jackpotContainer"); container && _data.image)
        container->add(_data.image);
    setCoin(0);
    // Everything starts transparent but in place, so that show() can fade the parts in one after
    // another.
    for (const char* name : {"jackpotContainer", "winText", "mask", "ink", "logo", "hands", "eyes"})
        part(name).setAlpha(0);
    for (const char* name : {"collectButton", "shareButton"}) part(name).setVisible(false);
    grayBeneath();
    playSounds();
    shown.run(show());
}

// Counted from the opening, the ink starts at 2 seconds, the logo and the jackpot at 2.3, the
// pulse of the glow at 4 and the counting at 5. Left alone, the count ends at 15.
Script JackpotPopUp::show() {
    fade("mask", 0.2f, 4);
    part("l_mask").setVisible(true);
    part("l_mask").setScaleX(180);
    part("l_mask").setScaleY(120);
    auto glow = make<GlowFilter>(0xFF2200, 1.f, 0.f);
    part("logo").setFilter(glow);
    startScenery(find<Sprite>("eyes"));
    if (auto* particles = find<ParticleAction>("particle")) particles->start();
    if (auto* hands = find<Sprite>("hands")) {
        for (const auto& hand : hands->children()) {
            // A random delay for each hand keeps them from moving in step. Children that aren't
            // clips are skipped.
            shown.after(Qel::random().next(), [this, clip = Ref<Clip>(dynamic_cast<Clip*>(hand.get()))] {
                if (!clip) return;
                shown.animate(*clip);
                clip->play();
            });
        }
    }
    co_await seconds(2);
    if (auto* ink = find<Clip>("ink")) {
        shown.animate(*ink);
        ink->play();
    }
    fade("ink", 0.8f, 0.1);
    co_await seconds(0.3);
    fade("logo", 1, 2);
    fade("jackpotContainer", 1, 2);
    co_await seconds(1.7);
    shown.tween(glow.get(), {{"blur", 3}}, {.seconds = 1, .repeat = 0, .reverse = true});
    co_await seconds(1);
    for (const char* name : {"winText", "hands", "eyes"}) fade(name, 1, 2);
    _counting.tween(0, _data.win, [this](double value) { setCoin(value); },
                    {.seconds = 10, .onComplete = [this] { countUp_onComplete(); }});
    // Connected only when the count starts, so earlier taps don't skip the show.
    _counting.on(Engine::current().stage(), SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) countUp_onComplete();
    });
}

void JackpotPopUp::playSounds() {
    Qel::soundManager().play("jackpot_effect_background");
    shown.after(1, [] { Qel::soundManager().play("jackpot_effect_background2"); });
    shown.after(2, [] { Qel::soundManager().play("jackpot_effect_bon"); });
    soundAt("jackpot_effect_laughter", 2);
    _clapping = {soundAt("jackpot_effect_clap_hands", 5), soundAt("jackpot_effect_clap_hands2", 6)};
}

/// Loads the sound now and plays it at `second`.
Ref<BaseSound> JackpotPopUp::soundAt(const char* name, double second) {
    Ref<BaseSound> sound = Qel::soundManager().play(name);
    if (!sound) return {};
    // Paused at once and resumed later, when the mute setting is read again, so a player who mutes
    // in the meantime doesn't hear it.
    sound->pause();
    shown.after(second, [sound] {
        if (!Qel::soundManager().effectMute()) sound->resume();
    });
    return sound;
}

void JackpotPopUp::stopMusic() {
    for (const char* sound : {"jackpot_effect_background", "jackpot_effect_background2"}) {
        if (Qel::soundManager().hasSound(sound)) Qel::soundManager().stop(sound);
    }
}

void JackpotPopUp::countUp_onComplete() {
    // The tween's end, a tap and test() all lead here; the first one wins.
    if (std::exchange(_isCounted, true)) return;
    _counting.end();
    for (const Ref<BaseSound>& sound : std::exchange(_clapping, {})) {
        if (!sound) continue;
        // Fades on the game's scheduler, so the clapping still dies away if the popup closes
        // within that second. The emptied list keeps dispose() from cutting it off.
        Qel::scheduler().tween(sound.get(), {{"volume", 0}},
                               {.seconds = 1, .onComplete = [sound] { sound->stop(); }});
    }
    // A tap can stop the count at any number, so the full win is written here.
    setCoin(_data.win);
    for (const char* name : {"collectButton", "shareButton"}) {
        part(name).setVisible(true);
        part(name).setAlpha(0);
        fade(name, 1, 1);
    }
    // One second is the length of the buttons' fade. This finishes the one job that setData()
    // announced to prepare().
    shown.after(1, [this] {
        if (_shareProcess) _shareProcess->finishPrepareJob();
    });
}

// --- the buttons

void JackpotPopUp::share_onPrepared() {
    // The preparation can end after the popup was closed or collected, when there are no buttons
    // left to connect.
    if (!isShown() || _isCollected) return;
    _buttons.on(part("collectButton"), SceneEvent::TRIGGERED, [this](Event&) { collect(); });
    DisplayObject* button = &part("shareButton");
    Qel::addNativeMouseEvent(button, [this] { share(); });
    // The native listener isn't held by the scope, so its removal is tied to the scope's end by
    // hand.
    _buttons.defer([weak = WeakRef<DisplayObject>(button)] {
        if (weak) Qel::removeNativeMouseEvent(weak.get());
    });
}

void JackpotPopUp::releaseButtons() {
    _buttons.end();
    // collect(), onClose() and dispose() all call this; taking the process out first means it is
    // disposed once.
    if (auto process = std::exchange(_shareProcess, {})) process->dispose();
}

void JackpotPopUp::share() {
    logLine(LogType::DEBUG, "jackpot share:");
    // If the share doesn't start, the popup stays open and both buttons keep working.
    if (_shareProcess && _shareProcess->execute({})) collect();
}

void JackpotPopUp::collect() {
    if (std::exchange(_isCollected, true)) return;
    releaseButtons();
    auto* container = find<Sprite>("jackpotContainer");
    if (const Ref<DisplayObject> item{container ? container->child(size_t(0)) : nullptr})
        flyToCollections(item);
    for (const char* name :
         {"mask", "ink", "logo", "hands", "eyes", "particle", "winText", "collectButton", "shareButton"})
        fade(name, 0, 0.5);
    if (auto* glow = dynamic_cast<GlowFilter*>(part("logo").filter())) {
        // The pulse from show() has no end and would go on writing the same blur, so it is removed
        // before the glow fades out.
        Qel::scheduler().removeTweens(glow);
        shown.tween(glow, {{"blur", 0}}, {.seconds = 0.2});
    }
    // Starts from the current value, since the screen may be only partly grey. It takes 0.4
    // seconds, so the filters are gone before complete() at 0.5.
    shown.tween(mainColorValue(), 0, [this](double value) { setMainColorValue(int(value)); },
                {.seconds = 0.4, .onComplete = [this] { colorBeneath(); }});
    stopMusic();
    shown.after(0.5, [this] { complete(); });
}

// --- the screen beneath

void JackpotPopUp::grayBeneath() {
    Sprite* layer = root()->parent();
    Sprite* layers = layer ? layer->parent() : nullptr;
    // Layers with a lower index lie beneath: if the popup's layer is number 3, layers 0, 1 and 2
    // turn grey.
    for (int i = 0; layers && i < layers->indexOf(layer); ++i) {
        _beneath.emplace_back(layers->child(size_t(i)));
        _beneath.back()->setFilter(make<ColorMatrixFilter>());
    }
    shown.tween(0, 1000, [this](double value) { setMainColorValue(int(value)); }, {.seconds = 2});
}

void JackpotPopUp::setMainColorValue(int value) {
    _mainColorValue = value;
    for (const auto& layer : _beneath) {
        auto* filter = layer ? dynamic_cast<ColorMatrixFilter*>(layer->filter()) : nullptr;
        if (!filter) continue;
        // Adjustments add up, so each step starts from a neutral matrix. A value of 500 gives a
        // saturation of -0.35, and 1000 gives -0.7.
        filter->reset();
        filter->adjustSaturation(-0.0007f * float(value));
    }
}

void JackpotPopUp::colorBeneath() {
    // Emptying the list makes a second call harmless, as when onClose() follows collect().
    for (const auto& layer : std::exchange(_beneath, {})) {
        if (layer) layer->setFilter({});
    }
}

// --- its end

void JackpotPopUp::onClose() {
    PopUpCommand::onClose();
    stopMusic(); // the popup may be closed in the middle of the show
    setMainColorValue(0);
    releaseButtons();
    colorBeneath();
}

void JackpotPopUp::dispose() {
    releaseButtons(); // the popup may be disposed without having been shown
    // This scope runs on the game's scheduler, so a count that is still going must be ended here
    // before the popup's data is released.
    _counting.end();
    for (const Ref<BaseSound>& sound : std::exchange(_clapping, {})) {
        if (sound) sound->stop();
    }
    _data = {};
    PopUpCommand::dispose();
}

void JackpotPopUp::test(std::function<void()> onComplete) {
    // The count starts at 5 seconds, so this skips it after two. The buttons are fully visible at
    // 8, and collect() follows at 9.
    shown.after(7, [this] { countUp_onComplete(); });
    shown.after(9, [this, onComplete = std::move(onComplete)] {
        collect();
        if (onComplete) onComplete();
    });
}

}
