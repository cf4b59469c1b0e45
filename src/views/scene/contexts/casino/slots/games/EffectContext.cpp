/*
 * Plays the effects for a spin's wins, one type after the other, and reports the end to a callback
 * or to the machine's screen. playAll() collects the types and playNext() works through them, each
 * effect's end starting the next. Effects are created on first use and kept by type until
 * dispose(), while _current points to the one started last.
 */
#include "views/scene/contexts/casino/slots/games/EffectContext.h"

#include "Qel.h"
#include "events/SlotEvent.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"
#include "views/scene/effects/FeatureEffects.h"
#include "views/scene/effects/JackpotEffect.h"
#include "views/scene/effects/WinEffect.h"

#include <set>

namespace dunmire {

EffectContext::EffectContext(SlotSetting& setting, ISlotGame& slotGame)
    : Context(slotTable("reels_effect"), "reels_effect"), _setting(setting), _slotGame(slotGame) {}

EffectContext::~EffectContext() = default;

Ref<IEffect> EffectContext::createEffect(int type) const {
    switch (type) {
    case BingoData::TYPE_LINE: return make<WinEffect>(_setting, &_slotGame);
    case BingoData::TYPE_JP: return make<JackpotEffect>(_setting, &_slotGame);
    case BingoData::TYPE_BONUS1: return make<BonusEffect>(_setting, &_slotGame);
    case BingoData::TYPE_LUCKY: return make<LuckyEffect>(_setting, &_slotGame);
    default: return make<ReelEffect>(_setting, &_slotGame);
    }
}

void EffectContext::playAll(Ref<SpinResult> result, const std::vector<int>& filter,
                            std::function<void()> callback) {
    if (!callback) callback = [this] { finish(); };
    std::set<int> types;
    for (const auto& win : result->bingos()) types.insert(win->type);
    // Filtered before the jackpot test, so an excluded jackpot does not suppress the other wins.
    for (int type : filter) types.erase(type);
    // a jackpot is celebrated alone, without the other wins
    if (types.contains(BingoData::TYPE_JP))
        return playEffect(result, BingoData::TYPE_JP, whileAlive(std::move(callback)));
    // The list is reversed because playNext() takes from its end: types 1, 3 and 5 are passed as
    // 5, 3, 1 and play from 1 upwards.
    playNext(result, {types.rbegin(), types.rend()}, std::move(callback));
}

/// Makes a callback do nothing after this context is disposed. Some effects report their end by a timer of
/// their own, which may fire after the player has left the machine.
std::function<void()> EffectContext::whileAlive(std::function<void()> call) {
    return [self = WeakRef<EffectContext>(this), call = std::move(call)] {
        if (self && !self->isDisposed()) call();
    };
}

/// Plays the types from the end of the list to its beginning.
void EffectContext::playNext(Ref<SpinResult> result, std::vector<int> types, std::function<void()> callback) {
    if (types.empty()) return callback();
    int type = types.back();
    types.pop_back();
    // The lambda holds copies of the result, the shortened list and the callback, since this call
    // has returned by the time the effect ends.
    playEffect(result, type, whileAlive([=, this] { playNext(result, types, callback); }));
}

void EffectContext::play(Ref<SpinResult> result, int type) {
    playEffect(std::move(result), type, whileAlive([this] { finish(); }));
}

void EffectContext::finish() { _slotGame.context().dispatch(SlotEvent::BINGO_EFFECT_COMPLETE); }

void EffectContext::playEffect(Ref<SpinResult> result, int type, std::function<void()> callback) {
    // Must come before initialize(): the same object may be reused for this type, and would
    // otherwise get its new win while still playing the old one.
    if (_current && _current->isPlaying()) _current->stop();
    Ref<IEffect>& effect = _effects[type];
    if (!effect) effect = createEffect(type);
    _current = effect;
    _current->initialize(std::move(result), type, std::move(callback));
    // The extra Ref keeps the effect alive during play(), even if its callback runs at once and
    // replaces _current.
    Ref<IEffect>(_current)->play();
}

void EffectContext::closeEffect() {
    Ref<IEffect> effect = std::exchange(_current, nullptr);
    if (effect && effect->isPlaying()) effect->stop();
}

void EffectContext::dispose(const Value& args) {
    _current = nullptr;
    // The map is emptied before the loop, so nothing that stop() sets off can change the container
    // being walked.
    for (const auto& [type, effect] : std::exchange(_effects, {})) {
        if (effect->isPlaying()) effect->stop();
        effect->dispose();
    }
    Context::dispose(args);
}

}
