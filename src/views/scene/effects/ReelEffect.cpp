#include "views/scene/effects/ReelEffect.h"

#include "Qel.h"
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

ReelEffect::ReelEffect(SlotSetting& setting, ISlotGame* slotGame)
    : _slotSetting(setting), _slotGame(slotGame), _showing(Qel::scheduler()) {}

void ReelEffect::initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) {
    _result = std::move(result);
    _onComplete = std::move(onComplete);
    _bingos = _result->findBingosByType(type);
    if (_bingos.empty()) _bingos = _result->bingos();
}

void ReelEffect::play() {
    _isPlay = true;
    _showing.run(show());
}

void ReelEffect::stop() {
    _showing.end();
    _isPlay = false;
    dispatch(SlotEvent::REEL_EFFECT_COMPLETE);
}

void ReelEffect::complete() {
    if (auto call = std::exchange(_onComplete, nullptr)) call();
}

void ReelEffect::dispatch(const char* event, const Value& data) {
    (_slotGame ? _slotGame->context() : Qel::eventBus()).dispatch(event, data);
}

Script ReelEffect::show() {
    co_await seconds(0.1);
    while (!_bingos.empty()) {
        for (size_t i = 0; i < _bingos.size(); ++i) {
            dispatch(SlotEvent::SHOW_REEL_EFFECT, _bingos[i]);
            co_await seconds(2);
            dispatch(SlotEvent::REEL_EFFECT_COMPLETE);
            if (i + 1 == _bingos.size()) complete();
            co_await seconds(1.6);
        }
    }
    complete();
}

}
