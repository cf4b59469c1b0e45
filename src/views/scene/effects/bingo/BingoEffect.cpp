#include "views/scene/effects/bingo/BingoEffect.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "datas/WinWeight.h"
#include "definition/SNSId.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire::bingo {

namespace {

constexpr double FADE_SECONDS = 0.5;
constexpr double PATIENCE = 10; ///< seconds, for who doesn't press anything
constexpr const char* LAYOUTS = "ui_slot";

void hide(DisplayObject* button) {
    if (button) button->setVisible(false);
}

}

Ref<Sprite> BingoEffect::build(const std::string& table) {
    return Qel::hasData(table) ? Qel::uiManager()->createInstance<Sprite>(table) : Ref<Sprite>();
}

void BingoEffect::drop(Ref<Sprite>& layout) {
    if (!layout) return;
    stopScenery(layout.get());
    Qel::uiManager()->disposeInstance(std::exchange(layout, {}));
}

double BingoEffect::show(Sprite& layout) {
    UIManager& ui = *Qel::uiManager();
    _layer.root()->add(Ref<DisplayObject>(&layout));
    startScenery(&layout);
    ui.startActionBuilder(layout, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
    return ui.getActionTime(layout);
}

void BingoEffect::offerShare(int snsId, double win, DisplayObject* share, DisplayObject* collect) {
    if (!share || !collect) return;
    _job = Qel::externalAPI().createSnsShare({.snsId = snsId,
                                              .winString = NumberUtil::toCurrency(win),
                                              .shareButton = share,
                                              .collectButton = collect,
                                              .onComplete = [self = WeakRef<BingoEffect>(this)] {
                                                  if (self && self->isPlaying()) self->leave();
                                              }});
}

void BingoEffect::end() {
    if (Ref<Object> job = std::exchange(_job, {})) static_cast<IProcess&>(*job).dispose();
}

// --- line wins

void WinEffect::begin() {
    const ISlotGame* machine = Qel::slotGame();
    const double bet = machine ? machine->bet() * machine->line() : 0;
    const std::string tier = WinWeight::getBingoType(_args.get<double>("bigWin") / bet,
                                                     Qel::gameManager().slotSetting()->winWeight());
    _infoSprite = build(tier + "_effect_info");
    if (_infoSprite) {
        _fonts = Value::list({tier + "_effect_font"});
        Qel::uiManager()->registerBitmapFontByNames(_fonts);
        if (auto* text = _infoSprite->child<TextField>("winText"))
            text->setText(NumberUtil::toCurrency(_args.get<double>("totalWin")));
        hide(_infoSprite->child("shareButton"));
        hide(_infoSprite->child("collectButton"));
        if (const Value effects = Qel::getDataRow(LAYOUTS, "win_effect"); !effects.empty()) {
            _effectIndex = int(Qel::random().index(effects.size()));
            _effectSprite = build(effects[size_t(_effectIndex)].text());
        }
    }
    _playing.after(WAIT, [this] { start(); });
}

void WinEffect::start() {
    if (!_infoSprite) return stop();
    const double time = _effectSprite ? show(*_effectSprite) : 0;
    _layer.root()->add(_infoSprite);
    Qel::soundManager().play(fmt::format("bingo_win_effect_{}", _effectIndex + 1));
    _playing.after(time, [this] {
        show(*_infoSprite);
        offerShare(SNSId::BIG_WIN, _args.get<double>("totalWin"), _infoSprite->child("shareButton"),
                   _infoSprite->child("collectButton"));
    });
    _playing.after(time + PATIENCE, [this] { stop(); });
}

void WinEffect::leave() {
    if (_effectSprite) _playing.tween(_effectSprite.get(), {{"alpha", 0}}, {.seconds = FADE_SECONDS});
    _playing.tween(_infoSprite.get(), {{"alpha", 0}},
                   {.seconds = FADE_SECONDS, .onComplete = [this] { stop(); }});
}

void WinEffect::end() {
    BingoEffect::end();
    drop(_effectSprite);
    drop(_infoSprite);
    if (!_fonts.isNone()) Qel::uiManager()->unregisterBitmapFontByNames(std::exchange(_fonts, {}));
}

// --- jackpots

void JackpotEffect::begin() {
    _effectSprite = build("ui_jackpot_effect");
    if (_effectSprite) {
        setWin(0);
        hide(_effectSprite->child("closeButton"));
        hide(_effectSprite->child("shareButton"));
    }
    _playing.after(WAIT, [this] { start(); });
}

void JackpotEffect::setWin(double value) {
    _win = value;
    if (auto* text = _effectSprite->child<TextField>("winText")) text->setText(NumberUtil::toCurrency(_win));
}

void JackpotEffect::start() {
    if (!_effectSprite) return stop();
    const std::string machine = Qel::helperSetting().name();
    for (const std::string& sound : {machine + "_jackpot_effect", "jp_effect_" + machine}) {
        Qel::soundManager().play(sound);
        _playing.defer([sound] { Qel::soundManager().stop(sound); });
    }
    if (Qel::hasDataRow(LAYOUTS, "jackpotParticleAction")) {
        _jackpotParticleAction =
            Qel::uiManager()->createInstance<ParticleAction>(LAYOUTS, "jackpotParticleAction");
        _playing.after(1.5, [this] { _jackpotParticleAction->start(); });
    }
    const double time = show(*_effectSprite);
    if (_jackpotParticleAction)
        _effectSprite->insert(std::min<size_t>(1, _effectSprite->childCount()), _jackpotParticleAction);
    _playing.after(std::max(0.0, time - 2), [this] { count(); });
    _playing.after(time + PATIENCE, [this] { stop(); });
}

void JackpotEffect::count() {
    _counting = _playing.tween(_win, _args.get<double>("totalWin"), [this](double now) { setWin(now); },
                               {.seconds = 5, .onComplete = [this] { showButtons(); }});
    _playing.on(*_effectSprite, SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) showButtons();
    });
}

void JackpotEffect::showButtons() {
    if (std::exchange(_isComplete, true)) return;
    _playing.cancel(_counting);
    setWin(_args.get<double>("totalWin"));
    offerShare(SNSId::JACKPOT, _win, _effectSprite->child("shareButton"), _effectSprite->child("closeButton"));
}

void JackpotEffect::leave() {
    _playing.tween(_effectSprite.get(), {{"alpha", 0}},
                   {.seconds = FADE_SECONDS, .onComplete = [this] { stop(); }});
}

void JackpotEffect::end() {
    BingoEffect::end();
    if (_jackpotParticleAction) _jackpotParticleAction->close();
    _jackpotParticleAction = {};
    drop(_effectSprite);
}

}
