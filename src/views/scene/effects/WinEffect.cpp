#include "views/scene/effects/WinEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/BingoLineData.h"
#include "datas/PayTableData.h"
#include "datas/WinWeight.h"
#include "definition/MachineNames.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/effects/win/WinEffectPopUps.h"

namespace dunmire {

void WinEffect::play() {
    _lineStep = 0;
    _isEffectCompleted = _isFinishing = false;
    ReelEffect::play();
    celebrate();
}

void WinEffect::stop() {
    // the machine goes on without waiting for the end, so the popup must go and the music must return
    if (_isFinishing) endCelebration();
    ReelEffect::stop();
    _lineStep = LINE_SHOW_STEP; // the lines are over, but the machine may still wait for the celebration
}

void WinEffect::playEffect() { _showing.run(showLines()); }

Script WinEffect::showLines() {
    for (const Ref<BingoData>& win : _result->findBingosByType(BingoData::TYPE_LINE)) {
        auto* line = dynamic_cast<BingoLineData*>(win.get());
        if (line && lineContext()) lineContext()->showLine(line->lineIndex);
    }
    co_await seconds(0.3);
    ++_lineStep;
    if (!_bingos.empty()) playReels();
    complete();
}

// --- the celebration

void WinEffect::playWinEffectPopUp() {
    _isEffectCompleted = _isFinishing = false;
    ++_lineStep;
    celebrate();
}

void WinEffect::celebrate() {
    const int tier = _result->lineWinWeight();
    if (tier == WinWeight::SOSO) {
        playSmallWinSound();
        _ending.after(reelPlayTime(), [this] { celebration_onComplete(); });
    } else if (tier >= WinWeight::WIN && tier <= WinWeight::SUPER_WIN) {
        Qel::soundManager().pause(music());
        Ref<CoinEffectPopup> popup = createWinEffectPopUp(Qel::random().index(5));
        popup->setArgs(Value::object({{"win", _result->win()},
                                      {"payout", _result->payout()},
                                      {"slotId", _slotSetting->id()},
                                      {"type", tier}}));
        popup->setWinComplete([this] {
            Qel::soundManager().stop(SoundName::MONEY_ADD);
            celebration_onComplete();
        });
        push(popup, [this] { celebration_onComplete(); });
    } else {
        celebration_onComplete();
    }
}

/// Plays the sound of a small win. If a wild is among the winning symbols, its own sound is enough, unless the
/// machine spins automatically.
void WinEffect::playSmallWinSound() const {
    SoundManager& sounds = Qel::soundManager();
    SlotSetting* machine = Qel::gameManager().slotSetting();
    // 0 if the machine has no wild
    const int wild = machine ? machine->payTable().iconOfSymbol(machine->payTable().wildId()) : 0;
    if (!_result->isAutoSpin && wild && _result->hasSymbolInBingo(wild) &&
        sounds.hasSound(_slotSetting->sound_wild_icon()))
        return;
    const std::string name = _slotSetting->name();
    if (_result->scatter() != 0 && sounds.hasSound(name + names::SMALL_SCATTER_WIN))
        sounds.play(name + names::SMALL_SCATTER_WIN);
    else if (sounds.hasSound(name + names::SMALL_WIN))
        sounds.play(name + names::SMALL_WIN);
}

void WinEffect::celebration_onComplete() {
    _isEffectCompleted = true;
    complete();
}

void WinEffect::endCelebration() {
    _isFinishing = false;
    _ending.end();
    Qel::soundManager().resume(music());
}

// --- the end

/// Called whenever the lines or the celebration are over. Ends the effect when both are.
void WinEffect::complete() {
    if (_isComplete || _isFinishing || _lineStep < LINE_SHOW_STEP || !_isEffectCompleted) return;
    const int tier = _result->lineWinWeight();
    if (tier != WinWeight::SOSO && step() < completeStep()) return setStep(completeStep());
    _isFinishing = true;
    _showing.after(tier == WinWeight::SOSO || tier == WinWeight::BIG_WIN ? 0.01 : 0.05, [this] {
        endCelebration();
        ReelEffect::complete();
    });
}

void WinEffect::showAllFrameAndSymbol_onComplete() {
    ++_lineStep;
    celebration_onComplete();
}

}
