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

namespace dunmire::viproom {

namespace {

constexpr const char* COMMON = "ui_slot_common";
constexpr double FADE_SECONDS = 0.5;

void playSound(const char* ending) { Qel::soundManager().play(Qel::helperSetting().name() + ending); }

void dispose(Ref<DisplayObject>& object) {
    if (object) Qel::uiManager()->disposeInstance(std::exchange(object, {}));
}

void dispose(Ref<BaseEffect>& effect) {
    if (!effect) return;
    effect->close();
    Qel::uiManager()->disposeInstance(std::exchange(effect, {}));
}

}

void BaseEffect::play(const Value& args, std::function<void()> onComplete) {
    _args = args;
    _onComplete = std::move(onComplete);
}

void BaseEffect::complete() {
    if (auto call = std::exchange(_onComplete, {})) call();
}

// --- what all have in common

Celebration::Celebration(Context& layer) : _layer(layer), _playing(Qel::scheduler()) {}

void Celebration::play(const Value& args, std::function<void()> onComplete) {
    _args = args;
    _onComplete = std::move(onComplete);
    _isPlaying = true;
    begin();
}

void Celebration::stop() {
    if (!std::exchange(_isPlaying, false)) return;
    Ref<Celebration> self(this);
    _playing.end();
    end();
    if (auto call = std::exchange(_onComplete, {})) call();
}

Ref<DisplayObject> Celebration::add(const char* table, const std::string& row) {
    Ref<DisplayObject> made = Qel::uiManager()->createInstance(table, row);
    _layer.root()->add(made);
    return made;
}

DisplayObject* Celebration::closeButton() const {
    DisplayObject* button = _layer.root() ? _layer.root()->child("closeButton") : nullptr;
    return button && button->visible() ? button : nullptr;
}

void Celebration::test(std::function<void()>) {
    _playing.after(patience(), [this] {
        _playing.every(1, [this] {
            if (DisplayObject* button = closeButton()) button->dispatch(SceneEvent::TRIGGERED);
        });
    });
}

// --- coins

void WinEffect::begin() {
    const double win = _args.get<double>("win");
    const VipSlotGame* room = VipSlotGame::current();
    const double bet = room ? std::max(1.0, room->totalBet()) : 1;
    const std::string tier(WinWeight::getVipType(win / bet));
    if (tier != "soso") return celebrate(tier, win);
    playSound("_soso");
    _playing.after(1, [this] { stop(); });
}

void WinEffect::celebrate(const std::string& tier, double win) {
    playSound("_win_effect");
    _tree = add(COMMON, "win_effect_1");
    auto& tree = static_cast<Sprite&>(*_tree);
    for (const char* each : {"win", "bigwin", "superwin"}) {
        if (DisplayObject* title = tree.child(each)) title->setVisible(false);
    }
    auto color = [&](const char* row) { return Color(toUint32(Qel::getData(COMMON)[row][tier])); };

    auto mask = make<FullscreenQuad>(color("winMask_color"));
    mask->setAlpha(0.8f);
    tree.insert(std::min<size_t>(1, tree.childCount()), mask);
    _playing.tween(mask.get(), {{"alpha", 0.1}}, {.seconds = 1, .delay = 0.2});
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
    _fade = _playing.after(9, [this] { leave(); });
    _playing.after(2, [this] {
        _button = add(COMMON, "win_closeButton");
        _playing.on(*_button, SceneEvent::TRIGGERED, [this](Event&) {
            if (!_button->visible()) return;
            _button->setVisible(false);
            _playing.cancel(_fade);
            leave();
        });
    });
}

void WinEffect::leave() {
    _playing.tween(_tree.get(), {{"alpha", 0}}, {.seconds = FADE_SECONDS, .onComplete = [this] { stop(); }});
}

void WinEffect::end() {
    dispose(_button);
    stopScenery(static_cast<Sprite*>(_tree.get()));
    dispose(_tree);
}

// --- free spins

void ScatterEffect::begin() {
    _base = Qel::uiManager()->createInstance<BaseEffect>("ui_slot", "scatter_effect");
    if (!_base) return stop();
    _layer.root()->add(_base);
    _base->play(_args, [this] { stop(); });
}

void ScatterEffect::end() { dispose(_base); }

// --- jackpots

void JackpotEffect::begin() {
    // more than five on one machine win the greatest one
    const int symbols = std::clamp(_args.get<int>("iconCount"), 3, 5);
    _base = Qel::uiManager()->createInstance<BaseEffect>("ui_slot", fmt::format("jackpotx{}_effect", symbols));
    if (!_base) return stop();
    _layer.root()->add(_base);
    _base->play(_args, [this] { offerShare(); });
}

void JackpotEffect::offerShare() {
    _close = add(COMMON, "jackpot_closeButton");
    _share = add(COMMON, "jackpot_shareButton");
    _job = Qel::externalAPI().createSnsShare({.snsId = SNSId::JACKPOT,
                                              .winString = NumberUtil::toCurrency(_args.get<double>("win")),
                                              .shareButton = _share.get(),
                                              .collectButton = _close.get(),
                                              .onComplete = [self = WeakRef<JackpotEffect>(this)] {
                                                  if (self) self->stop();
                                              }});
}

void JackpotEffect::end() {
    dispose(_base);
    dispose(_close);
    dispose(_share);
    if (Ref<Object> job = std::exchange(_job, {})) static_cast<IProcess&>(*job).dispose();
}

}
