/*
 * Plays one celebration at a time. open() takes the effect for the type of win, which is made at
 * first use and kept until dispose(), and hands it finish() as its callback. finish() clears
 * _current and tells the bus that the celebration is over; a start that fails ends the same way.
 */
#include "views/scene/contexts/casino/slots/games/WinEffectContext.h"

#include "Qel.h"
#include "base/Guard.h"
#include "datas/BingoData.h"
#include "events/SlotEvent.h"
#include "views/scene/effects/viproom/BaseEffect.h"
#include "views/scene/effects/viproom/Celebration.h"

namespace dunmire {

WinEffectContext::WinEffectContext(std::string table, std::string key)
    : Context(std::move(table), std::move(key)) {}
WinEffectContext::~WinEffectContext() = default;

viproom::Celebration& WinEffectContext::celebration(int type) {
    auto& effect = _effects[type];
    if (effect) return *effect;
    if (type == BingoData::TYPE_SCATTER)
        effect = make<viproom::ScatterEffect>(*this);
    else if (type == BingoData::TYPE_VIPJP)
        effect = make<viproom::JackpotEffect>(*this);
    else
        effect = make<viproom::WinEffect>(*this);
    return *effect;
}

void WinEffectContext::open(const Value& args) {
    Context::open(args);
    if (_current) _current->stop();
    // finish() may clear _current while play() or stop() is still running, so the rest of the
    // method works with its own reference.
    Ref<viproom::Celebration> effect(&celebration(args.get<int>("type")));
    _current = effect;
    // if the theme lacks the celebration's layout, the round goes on without it
    if (!root() || !guarded([&] { effect->play(args, [this] { finish(); }); })) {
        effect->stop();
        // If stop() has already called finish(), _current is null, and the completion isn't
        // dispatched twice.
        if (_current) finish();
        return;
    }
    Qel::eventBus().dispatch(SlotEvent::SHOW_BINGO_EFFECT, effect);
}

void WinEffectContext::finish() {
    _current = nullptr;
    Qel::eventBus().dispatch(SlotEvent::BINGO_EFFECT_COMPLETE);
}

void WinEffectContext::close(const Value& args) {
    if (_current) _current->stop();
    Context::close(args);
}

void WinEffectContext::dispose(const Value& args) {
    for (const auto& [type, effect] : _effects) effect->stop();
    Context::dispose(args);
    _effects.clear();
}

}
