/*
 * Runs a celebration from play() to stop(), and plays the themed layouts that some celebrations
 * rely on. play() stores the arguments and the callback and calls begin(), where a subclass builds
 * parts and schedules its show on _playing. A button, a timer, a finished share or the end of a
 * themed layout leads to stop(), directly or through leave(). stop() undoes everything and calls
 * back last. A BaseEffect reports its own end through complete(), which a celebration uses to stop
 * or to go on to its next phase.
 */
#include "views/scene/effects/viproom/Celebration.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/WinWeight.h"
#include "definition/SNSId.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/effects/viproom/BaseEffect.h"

#include <ranges>

namespace dunmire::viproom {

namespace {

constexpr const char* COMMON = "ui_slot_common";

// Prefixes the ending with the machine's name, so each machine can have its own sound. The result
// lets the caller end the sound early.
Ref<BaseSound> playMachineSound(const char* ending) {
    return Qel::soundManager().play(Qel::helperSetting().name() + ending);
}

}

// Only keeps the arguments and the callback. A subclass calls this first, starts its show, and
// calls complete() at the end.
void BaseEffect::play(const Value& args, std::function<void()> onComplete) {
    _args = args;
    _onComplete = std::move(onComplete);
}

void BaseEffect::complete() {
    // The callback is taken out before the call, so a second complete() does nothing, even one
    // made from within the callback.
    if (auto call = std::exchange(_onComplete, {})) call();
}

void BaseEffect::dispose() {
    // close() must come before Sprite::dispose(), while the children that it stops still exist. A
    // repeated dispose() skips it.
    if (!disposed()) close();
    Sprite::dispose();
}

// --- what all have in common

Celebration::Celebration(Context& layer) : _playing(Qel::scheduler()), _layer(layer) {}

void Celebration::play(const Value& args, std::function<void()> onComplete) {
    _args = args;
    _onComplete = std::move(onComplete);
    // This must be set before begin(), which may call stop() at once if a layout is missing.
    // stop() would otherwise return early and never call back.
    _isPlaying = true;
    begin();
}

void Celebration::stop() {
    if (!std::exchange(_isPlaying, false)) return;
    // Ending the scope or calling back may release the last other reference to this object, so it
    // holds itself until the method returns.
    Ref<Celebration> self(this);
    // Tweens and timers end before the parts that they move are disposed of.
    _playing.end();
    _closeButton = nullptr;
    if (Ref<Object> job = std::exchange(_job, {})) static_cast<IProcess&>(*job).dispose();
    const auto parts = std::exchange(_parts, {});
    // Parts go in the reverse order of their building, the newest first.
    for (const auto& part : std::views::reverse(parts)) {
        stopScenery(dynamic_cast<Sprite*>(part.get()));
        Qel::uiManager()->disposeInstance(part);
    }
    // The callback comes last, when all is cleared, so it may start the next celebration.
    if (auto call = std::exchange(_onComplete, {})) call();
}

void Celebration::leave() {
    constexpr double SECONDS = 0.5;
    for (const auto& part : _parts) _playing.tween(part.get(), {{"alpha", 0}}, {.seconds = SECONDS});
    _playing.after(SECONDS, [this] { stop(); });
}

DisplayObject* Celebration::keep(const std::string& table, const std::string& row) {
    // The part is recorded before build() checks its type, so an instance of the wrong type is
    // disposed of as well.
    _parts.push_back(Qel::uiManager()->createInstance(table, row));
    return _parts.back().get();
}

void Celebration::show(DisplayObject* part) {
    if (part) _layer.root()->add(Ref(part));
}

void Celebration::leaveWith(DisplayObject& closeButton) {
    _closeButton = &closeButton;
    _playing.on(closeButton, SceneEvent::TRIGGERED, [this](Event&) {
        if (!_closeButton->visible()) return;
        // Hiding the button makes further presses return above, so the fade starts only once.
        _closeButton->setVisible(false);
        leave();
    });
}

void Celebration::offerShare(int snsId, double win, const Sprite& in) {
    DisplayObject* close = in.child("closeButton");
    // "closeButton" is preferred and "collectButton" is the substitute. The one found is also what
    // test() presses.
    _closeButton = close ? close : in.child("collectButton");
    _job = Qel::externalAPI().createSnsShare({.snsId = snsId,
                                              .winString = NumberUtil::toCurrency(win),
                                              .shareButton = in.child("shareButton"),
                                              .collectButton = _closeButton,
                                              .onComplete = [self = WeakRef(this)] {
                                                  // The share may report its end after the celebration
                                                  // has stopped or has been released, so both are
                                                  // checked.
                                                  if (self && self->isPlaying()) self->leave();
                                              }});
}

void Celebration::test(std::function<void()>) {
    // The first press comes one second after patience(), and presses repeat until the button is
    // hidden. The timers belong to _playing, so stop() ends them too.
    _playing.after(patience(), [this] {
        _playing.every(1, [this] {
            if (_closeButton && _closeButton->visible()) _closeButton->dispatch(SceneEvent::TRIGGERED);
        });
    });
}

// --- coins

void WinEffect::begin() {
    const double win = _args.get<double>("win");
    const VipSlotGame* room = VipSlotGame::current();
    // A missing room or a bet below 1 counts as 1, which keeps the division valid. A win of 600 at
    // a total bet of 20 gives 30 bets.
    const double bet = room ? std::max(1.0, room->totalBet()) : 1;
    const std::string tier(WinWeight::getVipType(win / bet));
    if (tier != "soso") return celebrate(tier, win);
    playMachineSound("_soso");
    _playing.after(1, [this] { stop(); });
}

void WinEffect::celebrate(const std::string& tier, double win) {
    // The fanfare starts right here, as the capture is evaluated at once. Only its end is
    // deferred.
    _playing.defer([fanfare = playMachineSound("_win_effect")] { Qel::soundManager().end(fanfare); });
    auto& tree = *add<Sprite>(COMMON, "win_effect_1");
    for (const char* each : {"win", "bigwin", "superwin"}) {
        if (DisplayObject* title = tree.child(each)) title->setVisible(false);
    }
    // The tier is both the column of the colour rows and the name of the title to show.
    auto color = [&](const char* row) { return Color(toUint32(Qel::getData(COMMON)[row][tier])); };

    auto mask = make<FullscreenQuad>(color("winMask_color"));
    mask->setAlpha(0.8f);
    tree.insert(std::min<size_t>(1, tree.childCount()), mask);
    _playing.tween(mask.get(), {{"alpha", 0.1}}, {.seconds = 1, .delay = 0.2});
    // The first fade ends at 0.2 + 1 = 1.2 seconds. The pulse starts then, so two tweens don't
    // fight over the alpha.
    _playing.after(1.2, [this, mask] {
        constexpr double PULSE = 0.8;
        _playing.tween(mask.get(), {{"alpha", 0.3}}, {.seconds = PULSE, .repeat = 0, .reverse = true});
    });

    if (auto* text = tree.child<TextField>("winText")) {
        text->setFilter(make<GlowFilter>(color("winText_color"), 2.f));
        text->setText(NumberUtil::toCurrency(0));
        _playing.tween(
            0, win, [text = Ref<TextField>(text)](double now) { text->setText(NumberUtil::toCurrency(now)); },
            {.seconds = 2, .ease = ease::in, .delay = 0.5});
    }
    if (DisplayObject* title = tree.child(tier)) {
        title->setVisible(true);
        title->setAlpha(0);
        title->setScale(5);
        _playing.tween(title, {{"alpha", 1}}, {.seconds = 0.3});
        _playing.tween(title, {{"scaleX", 1}, {"scaleY", 1}}, {.seconds = 0.5, .ease = ease::in});
    }
    startScenery(&tree);
    // If the player closes at 4 seconds, leave() stops everything at 4.5, and this timer ends with
    // the scope.
    _playing.after(9, [this] { leave(); });
    _playing.after(2, [this] { leaveWith(*add(COMMON, "win_closeButton")); });
}

// --- free spins

void ScatterEffect::begin() {
    auto* base = add<BaseEffect>("ui_slot", "scatter_effect");
    if (!base) return stop();
    base->play(_args, [this] { stop(); });
}

// --- jackpots

void JackpotEffect::begin() {
    // more than five symbols on one machine win the greatest jackpot
    const int symbols = std::clamp(_args.get<int>("iconCount"), 3, 5);
    // Four symbols give "jackpotx4_effect", seven give "jackpotx5_effect", and fewer than three
    // use the layout for three.
    auto* base = add<BaseEffect>("ui_slot", fmt::format("jackpotx{}_effect", symbols));
    if (!base) return stop();
    // The end of the theme's show doesn't stop the celebration. It only brings the buttons, whose
    // common parent is where offerShare() looks for them.
    base->play(_args, [this] {
        const auto* close = add(COMMON, "jackpot_closeButton");
        add(COMMON, "jackpot_shareButton");
        offerShare(SNSId::JACKPOT, _args.get<double>("win"), *close->parent());
    });
}

}
