// One spin of the machine, from the player's tap to the coins. The steps stand in the order in which they
// happen.

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "datas/BingoChance.h"
#include "datas/QuestData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

namespace dunmire {

void SlotGame::spin() {
    if (isBusy() || !isInReach()) return;
    Qel::soundManager().play(SoundName::SPIN);
    auto price = double(_bar->totalBet());
    if (Qel::userData().coin < price) {
        if (isAutoSpin()) {
            setAutoSpin(false);
            _bar->setBetEnabed(true);
        }
        Qel::eventBus().dispatch(SlotEvent::MONEY_NOT_ENOUGH);
        return;
    }
    _isForceStopping = false;
    add(Busy::round);
    _bar->setBetEnabed(false);
    Qel::userData().addToCoin(-price);
    sendSpin();
    startRound();
}

/// The server sees the coins as they are after the bet was paid.
void SlotGame::sendSpin() {
    _asked = {_bar->bet(), _bar->line()};
    SpinService& service = Qel::conn().spinService();
    service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGame::spin_onResult);
    service.send(_asked->bet, _asked->line);
}

void SlotGame::startRound() {
    lineContext()->hideAllLine(); // the lines that welcome the player may still be visible
    effectContext()->closeEffect();
    Qel::eventBus().dispatch(SlotEvent::SPIN, _bar->totalBet());
}

void SlotGame::spin_onResult(ServiceEvent& event) {
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGame::spin_onResult);
    // Use the stake of the request; the bar may have changed. Results injected by a theme have no request.
    const Stake stake = std::exchange(_asked, {}).value_or(Stake{_bar->bet(), _bar->line()});
    int error = event.error();
    // a reply without a window counts as no answer
    if (error == 0 && event.data()["result"].empty()) error = SpinService::TIMEOUT;
    if (error != 0) {
        // the message only lets the player leave the game; the server settles the coins
        Qel::showRefreshMessage(Qel::getStringAndCombine(4, {error}));
        return;
    }
    _isStopping = false;
    if (auto* theme = getContext<DefaultEffect>(ContextName::CUSTOM_EFFECT)) theme->prepareReply(event.data());
    _result = _bingoHandler->createSpinResult(stake.bet, stake.line, event.data(), isScatter() && isFreeSpin());
    _isOwed = _isEarned = true;
    if (autoStop) stopAllReel();
    if (_isForceStopping) alive.after(0.01, [this] { stopForce(); });
}

// --- the reels stop

void SlotGame::stopAllReel() {
    _stops.strips = reelsContext()->isRealSymbols();
    _suspense = isLuckySpin() ? nullptr : nearWin();
    _stopIndex = _suspense ? _suspense->column : _stops.columns;
    orderStops(_stops.first(_stopIndex), SlotEvent::SOTP_REEL);
    _stopping = _suspense ? Stopping::first : Stopping::rest;
    EventDispatcher& bus = Qel::eventBus();
    bus.on(SlotEvent::STOP_REEL_COMPLETE, this, &SlotGame::reel_onLanded);
    bus.on(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGame::reels_onRested);
    bus.dispatch(SlotEvent::SPIN_RESULT, _result);
}

/// The near win for which it is worth holding reels back, or null.
Ref<BingoChance> SlotGame::nearWin() const {
    auto chance = _bingoHandler->checkBigBingoChance(_bar->line(), _result->reels());
    return chance && chance->holdsBack(_stops.columns) ? chance : nullptr;
}

void SlotGame::orderStops(const std::vector<ReelStop>& stops, const char* event) {
    const Value window = event == SlotEvent::SOTP_REEL ? _result->data()["result"] : Value();
    for (const ReelStop& stop : stops) Qel::eventBus().dispatch(event, stop.order(window));
}

void SlotGame::reel_onLanded(Event& event) {
    Qel::soundManager().play(_stopping == Stopping::heldBack ? SoundName::CHANCE_STOP : SoundName::STOP);
    if (_stopping != Stopping::heldBack) return;
    const int reel = event.data().integer();
    if (reel != _suspense->endColumn || reel == _stops.columns) return;
    // the near win is decided, so the remaining reels stop sooner
    orderStops(_stops.decided(reel), SlotEvent::RESET_REEL_DELAY);
    endSuspense();
}

/// Called when the first reels rest and show a near win: the others turn fast and stop one after the other.
void SlotGame::holdBack() {
    Qel::soundManager().play(SoundName::CHANCE);
    orderStops(_stops.anticipated(std::exchange(_stopIndex, _stops.columns)), SlotEvent::SOTP_REEL);
    _stopping = Stopping::heldBack;
    showNearWin(*_suspense);
    Qel::eventBus().dispatch(SlotEvent::CHANCE, _suspense);
}

/// Frames those cells of a near win that have landed already.
void SlotGame::showNearWin(const BingoChance& chance) {
    for (const auto& win : chance.bingoData) {
        for (int cell : win->winLine) {
            if (cell % _stops.columns < chance.column) frameContext()->showFrame(cell);
        }
    }
}

void SlotGame::endSuspense() {
    _stopping = Stopping::rest;
    _suspense = nullptr;
    frameContext()->hideAllFrame();
    Qel::soundManager().stop(SoundName::CHANCE);
}

void SlotGame::stopForce() {
    _isForceStopping = true;
    // the server has not answered yet, or all reels are stopping already
    if (std::exchange(_isStopping, true)) return;
    if (_suspense) {
        orderStops(_stops.forced(std::exchange(_stopIndex, _stops.columns)), SlotEvent::SOTP_REEL);
        endSuspense();
    }
    Qel::eventBus().dispatch(SlotEvent::STOP_REELS_FORCE);
}

/// Ends listening to the reels: when they rest, or when the player leaves while they turn.
void SlotGame::forgetReels() {
    if (_suspense) endSuspense();
    _stopping = Stopping::none;
    Qel::eventBus().off(SlotEvent::STOP_REEL_COMPLETE, this, &SlotGame::reel_onLanded);
    Qel::eventBus().off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGame::reels_onRested);
}

// --- the window is open: what was won?

void SlotGame::reels_onRested() {
    if (_stopping == Stopping::first) return holdBack();
    forgetReels();
    _isStopping = true;
    EventDispatcher& bus = Qel::eventBus();
    bus.dispatch(SlotEvent::ALL_SLOT_REEL_COMPLETE, _result);
    Ref<SpinResult> result = _result;
    const auto& wins = result->bingos();
    const double before = addsUpFreeSpins ? freeSpinWin() : 0;
    if (wins.empty()) {
        setWin(before);
        oneRound_onComplete();
        return;
    }
    int first = wins[0]->type;
    if (result->getScatterBingo() || first == BingoData::TYPE_LINE || first == BingoData::TYPE_JP ||
        first == BingoData::TYPE_TABLE) {
        setWin(before + result->win());
    } else if (first == BingoData::TYPE_BONUS1) {
        setWin(before); // the bonus game has not been played yet
    }
    result->isAutoSpin = isAutoSpin() || _luckySpin.running();
    // registered before SHOW_WIN, because a theme may answer at once
    on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGame::bingo_effect_onComplete);
    if (!getContext(ContextName::CUSTOM_EFFECT)) effectContext()->playAll(result);
    bus.dispatch(SlotEvent::SHOW_WIN, result);
}

void SlotGame::bingo_effect_onComplete() {
    off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGame::bingo_effect_onComplete);
    if (_result->getScatterBingo()) {
        scatterWin();
        return;
    }
    int type = _result->bingos().empty() ? 0 : _result->bingos()[0]->type;
    switch (type) {
    case BingoData::TYPE_LINE:
    case BingoData::TYPE_TABLE: oneRound_onComplete(); break;
    case BingoData::TYPE_JP:
        Qel::eventBus().dispatch(WinEffectEvent::JACKPOT_COMPLETED);
        oneRound_onComplete();
        break;
    case BingoData::TYPE_BONUS1: enterBonusGame(_result, 1.5); break;
    case BingoData::TYPE_LUCKY: luckyWin(); break;
    default: logError(fmt::format("unknow bingo type = {}", type)); oneRound_onComplete();
    }
}

// --- the round is paid

void SlotGame::oneRound_onComplete(bool idle, Ref<SpinResult> result) {
    if (result) _result = result;
    _isOwed = _isEarned = false;
    if (_result->win() != 0) Qel::userData().addToCoin(_result->win());
    // setExp() may raise the level: the root view then switches auto-spin off and waits for the machine to rest
    Qel::userData().setExp(Qel::userData().exp() + double(_result->exp));
    remove(Busy::round);
    remove(Busy::bonus);
    idle ? remove(Busy::theme) : add(Busy::theme);
    if (isInSession()) return luckyRound_onComplete();
    normalRound_onComplete();
    // if the bonus game has won free spins, these have begun the session already
    if (_isWaiting) startSession();
}

/// The follow-up of a round. The next automatic spin starts before ROLL_COMPLETE reports the end of this one.
void SlotGame::normalRound_onComplete() {
    if (!_isPause) {
        // a theme may call this during a bonus game, when the machine's screen is closed
        if (!isBusy() && !isInReach()) setAutoSpin(false);
        bool lucky = _result && !_result->findBingosByType(BingoData::TYPE_LUCKY).empty();
        if (_isQuestComplete && _result && !lucky && offerQuest("complete")) {
            // the follow-up runs again when the quest's window closes
        } else if (isAutoSpin()) {
            spin();
        } else if (!has(Busy::round) && !_luckySpin.running()) {
            _bar->setBetEnabed(true);
        }
    }
    Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
}

void SlotGame::setPause(bool value) {
    _isPause = value;
    if (!value) normalRound_onComplete();
}

void SlotGame::setBusy(bool value) {
    if (value) {
        add(Busy::theme);
    } else {
        remove(Busy::theme);
        remove(Busy::round);
    }
}

// --- quests, which quest machines show between two rounds

void SlotGame::userData_onQuestComplete() {
    _isQuestComplete = true;
    if (!isBusy()) showQuestPrompt("complete");
}

/// Shows the quest's window, but not before free spins, which it would cover: the follow-up runs again after
/// them. Returns true if the machine must wait for the window to close.
bool SlotGame::offerQuest(const char* type) {
    if (!has(Busy::theme) && !_luckySpin.running()) shown.run(showQuestAfterPopups(type));
    return has(Busy::prompt);
}

/// The quest's window would lie below popups and over the loading screen, so it opens after the last of them.
Script SlotGame::showQuestAfterPopups(const char* type) {
    auto isQuestOpen = [] { return Qel::contextManager().hasContext(ContextName::QUEST); };
    while ((Qel::isCovered() && !isQuestOpen()) || Qel::popupManager().hasNext()) co_await nextFrame();
    // the last popup may have led the player to another machine
    if (!isBusy() && !isDisposed()) showQuestPrompt(type);
}

void SlotGame::showQuestPrompt(const char* type) {
    if (!Console::hasCommand(CommandName::SHOW_QUEST)) return; // else no window would end the wait
    add(Busy::prompt);
    Qel::contextManager().on(UIEvent::DISPOSE_COMPLETED, this, &SlotGame::contexts_onDisposed);
    // if a quest window is open, no second one opens, because it would ask for the reward twice
    if (Qel::contextManager().hasContext(ContextName::QUEST)) return;
    _isCompletePrompt = std::string_view(type) == "complete";
    QuestData* quest = _isCompletePrompt ? Qel::userData().completedQuest() : Qel::userData().slotQuest();
    Console::callCommand(CommandName::SHOW_QUEST, type, Value(quest));
}

void SlotGame::contexts_onDisposed(Event& event) {
    if (event.data().text() != "quest") return;
    Qel::contextManager().off(UIEvent::DISPOSE_COMPLETED, this, &SlotGame::contexts_onDisposed);
    remove(Busy::prompt);
    if (std::exchange(_isCompletePrompt, false)) {
        _isQuestComplete = false;
        normalRound_onComplete();
    } else if (_isQuestComplete && !isBusy()) {
        showQuestPrompt("complete"); // the quest was completed while the player read about it
    }
}

}
