#include "views/scene/contexts/casino/slots/games/BingoEffectContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Guard.h"
#include "datas/SpinResult.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"
#include "views/scene/effects/bingo/BingoEffect.h"

#include <algorithm>

namespace dunmire {

/// The hall's table has a row "reels_effect" of its own, because the common row is for a single machine's wins.
BingoEffectContext::BingoEffectContext() : Context(slotTable("reels_effect"), "reels_effect") {}
BingoEffectContext::~BingoEffectContext() = default;

void BingoEffectContext::open(const Value& args) {
    Context::open(args);
    int type = 0;
    double totalWin = 0, bigWin = 0;
    for (const Value& item : args.items()) {
        const auto* result = item.handle<SpinResult>();
        if (!result) continue;
        totalWin += result->win();
        bigWin = std::max(bigWin, result->win());
        if (!result->bingos().empty()) type = std::max(type, result->bingos().front()->type);
    }
    if (type == BingoData::TYPE_LINE)
        _effect = make<bingo::WinEffect>(*this);
    else if (type == BingoData::TYPE_VIPJP)
        _effect = make<bingo::JackpotEffect>(*this);
    const Ref<bingo::BingoEffect> effect = _effect;
    if (!effect || !root()) {
        constexpr double PAUSE = 0.5;
        shown.after(PAUSE, [this] { finish(); });
    } else if (const Value wins = Value::object({{"totalWin", totalWin}, {"bigWin", bigWin}});
               !guarded([&] { effect->play(wins, [this] { finish(); }); })) {
        effect->stop(); // if the theme lacks the effect's layout, the round goes on without it
    }
    if (!root()) return;
    // an invisible cover blocks touches on everything below during the celebration
    auto cover = make<FullscreenQuad>();
    cover->setAlpha(0);
    root()->insert(0, cover);
}

void BingoEffectContext::finish() {
    _effect = {};
    Qel::contextManager().close(ContextName::EFFECT);
    Qel::eventBus().dispatch(SlotEvent::BINGO_EFFECT_COMPLETE);
}

void BingoEffectContext::close(const Value& args) {
    if (const Ref<bingo::BingoEffect> effect = _effect) effect->stop();
    if (root()) root()->disposeAll();
    Context::close(args);
}

}
