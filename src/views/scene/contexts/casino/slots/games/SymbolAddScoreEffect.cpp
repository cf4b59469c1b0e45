/*
 * Counts up a total symbol by symbol. play() sets the pace, by the end of the clip's run or else
 * by a half-second timer, and each step() takes one entry off the list for visit(), which aims the
 * beam, tells the listeners and adds the score. The step after the last symbol finds the list
 * empty and calls finish().
 */
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"

#include "Qel.h"
#include "SoundManager.h"
#include "scene/Clip.h"
#include "scene/Sprite.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

SymbolAddScoreEffect::SymbolAddScoreEffect(Setup setup)
    : _its(std::move(setup)), _score(_its.initScore), _playing(Qel::scheduler()) {}

void SymbolAddScoreEffect::play() {
    _its.effectObject->setPosition(_its.totalPoint);
    _width = _its.effectObject->width();
    _beam = Ref<Clip>(dynamic_cast<Clip*>(_its.effectObject->child(size_t(0))));
    if (_beam) {
        _beam->setCurrentFrame(0);
        _beam->play();
        _playing.animate(*_beam);
        // when the clip has ended a run, the beam goes on to the next symbol
        _playing.on(*_beam, SceneEvent::COMPLETE, [this](Event&) { step(); });
    } else {
        _playing.every(0.5, [this] { step(); });
    }
    step();
}

void SymbolAddScoreEffect::step() {
    if (_pause) return;
    if (_its.scoreDataList.empty()) return finish();
    Ref<SymbolPointAndScoreData> next = _its.scoreDataList.front();
    _its.scoreDataList.pop_front();
    visit(*next);
}

void SymbolAddScoreEffect::visit(const SymbolPointAndScoreData& symbol) {
    // Keeps this object alive to the end of the method, even if a PLAY_EFFECT listener drops the
    // last other reference.
    Ref<SymbolAddScoreEffect> kept(this);
    const Point way{_its.totalPoint.x - symbol.point.x, _its.totalPoint.y - symbol.point.y};
    // 0.09 and 0.02 correct the clip, whose light begins a little before its picture and is slightly tilted
    if (_width > 0) _its.effectObject->setScale(std::hypot(way.x, way.y) / _width + 0.09f);
    // `way` runs from the symbol to the total, so half a turn is added to point the beam at the
    // symbol.
    _its.effectObject->setRotation(std::atan2(way.y, way.x) + 3.14159265f - 0.02f);
    _sound = _sound % 4 + 1;
    Qel::soundManager().play(_its.sound.empty() ? "light_" + std::to_string(_sound) : _its.sound);
    dispatch(PLAY_EFFECT, const_cast<SymbolPointAndScoreData*>(&symbol));
    _score += symbol.score;
    showScore();
}

void SymbolAddScoreEffect::showScore() {
    // A listener may pause during PLAY_EFFECT: the score is still added, but its text waits until
    // setPause(false).
    if (!_pause && _its.scoreText) _its.scoreText->setText(NumberUtil::toCurrency(_score));
}

void SymbolAddScoreEffect::setPause(bool value) {
    if (_pause == value) return;
    _pause = value;
    if (_pause || !_its.effectObject) return;
    showScore();
    // the clip may have ended its run during the pause
    if (_beam && _beam->currentFrame() == _beam->frameCount() - 1) step();
}

void SymbolAddScoreEffect::finish() {
    Ref<SymbolAddScoreEffect> kept(this);
    _playing.end();
    _beam = nullptr;
    // The callback is emptied before the call, so a second finish() can't run it again.
    if (auto call = std::exchange(_its.onComplete, nullptr)) call();
    _its.effectObject = nullptr;
    _its.scoreText = nullptr;
}

}
