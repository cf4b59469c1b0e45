// Lucky spins, free spins and bonus games: what branches off from a round, and how it comes back to it.

#include "GameManager.h"
#include "Qel.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "datas/WinWeight.h"
#include "definition/SNSId.h"
#include "events/SlotEvent.h"
#include "events/UserDataEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Text.h"
#include "simulation/MachineRules.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/effects/WinEffect.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

/// Removes the current popup, so that the next one is shown. A message that can only be answered by leaving the
/// game must stay.
void closeCurrent(PopUpManager& popups) {
    PopUpCommand* shown = popups.current();
    if (shown && !dynamic_cast<RefreshMessagePopUp*>(shown)) popups.remove(*shown);
}

}

bool SlotGame::isFreeSpin() const {
    if (_luckySpin.running()) return true;
    return _result && !_result->bingos().empty() && _result->bingos()[0]->type == BingoData::TYPE_LUCKY;
}

// --- free spins: a queue of grants, played one after the other as one session

void SlotGame::scatterWin() {
    LuckyGrant grant{.count = _result->scatter(),
                     .bet = bet(),
                     .currentBet = bet(),
                     .currentLine = line(),
                     .isScatter = true};
    const bool running = _luckySpin.running();
    if (running) {
        _luckySpin.setLeft(grant.count + 1); // the end of this round subtracts one
        _bar->setLucky(_luckySpin.total() - 1);
    }
    bool starts = !running && grant.count > 0;
    oneRound_onComplete(!starts);
    if (starts) startLucky(grant);
}

void SlotGame::luckyWin() {
    LuckyGrant grant{
        .count = int(_result->bingos()[0]->payout), .bet = bet(), .currentBet = bet(), .currentLine = line()};
    const bool running = _luckySpin.running();
    // Lucky spins that are won on the last spin of a session must extend it before the round ends. Otherwise
    // two sessions would end each other.
    if (running && grant.count > 0) startLucky(grant);
    bool starts = !running && grant.count > 0;
    oneRound_onComplete(!starts);
    if (starts) startLucky(grant);
}

FeatureGameStartingPopUp* SlotGame::startLucky(const LuckyGrant& grant) {
    LuckyGrant more = grant;
    if (more.isScatter && _luckySpin.running()) {
        // the running session knows the bet and the lines that come back after it
        const LuckyData present(_luckySpin.block());
        more.currentBet = present.currentBet();
        more.currentLine = present.currentLine();
    }
    const bool isRunning = isInSession();
    _luckySpin.grant(LuckyData(more).block());
    if (!isRunning) return startSession();
    add(Busy::session);
    remove(Busy::theme);
    _isScatter = _luckySpin.isScatter();
    _bar->setLucky(_bar->lucky() + grant.count);
    return nullptr;
}

/// Begins the session of the spins that were granted. Returns the popup that announces them, if there is one.
FeatureGameStartingPopUp* SlotGame::startSession() {
    add(Busy::session);
    remove(Busy::theme);
    _isWaiting = false;
    const LuckyData grant(_luckySpin.block());
    _isScatter = grant.isScatter();
    _bar->setLucky(_luckySpin.total());
    Value strips = _setting->payTable().free_spin_reel_symbols();
    if (!strips.isNone()) reelsContext()->setReelSymbol(strips);
    setBet(grant.bet());
    if (!Qel::hasData("ui_freespin_starting")) {
        enterLuckySpin();
        return nullptr;
    }
    // lucky spins are given one by one, and announced together
    const int count = grant.isScatter() ? grant.count() : _luckySpin.total();
    auto popup = make<FeatureGameStartingPopUp>("ui_freespin_starting", count,
                                                grant.isScatter() ? SNSId::SCATTER : SNSId::LUCKY);
    popup->setOnComplete([self = WeakRef<SlotGame>(this)] {
        if (self && !self->isDisposed()) self->enterLuckySpin();
    });
    _luckyStarting = WeakRef(popup.get());
    Qel::popupManager().push(popup);
    return popup.get();
}

/// Shows the session on the control bar, which forgets it during a bonus game.
void SlotGame::showSession() {
    _bar->setBetEnabed(false); // free spins are played at the bet they were granted at
    if (_isScatterLook) {
        _bar->startFreespin();
        _bar->freeSpin();
    } else {
        _bar->startLucky();
        _bar->luckySpin();
    }
}

/// Free spins have a music of their own, if the machine has one.
std::string SlotGame::music() const {
    if (isInSession()) {
        for (const std::string& own : {_setting->sound_free_spin(), _setting->sound_feature_game(),
                                       _setting->sound_freespin_bg(), _setting->sound_scatter_bg()})
            if (Qel::soundManager().hasSound(own)) return own;
    }
    return _setting->music_bg();
}

void SlotGame::enterLuckySpin() {
    _isScatterLook = _isScatter;
    showSession();
    // a theme starts sound_scatter_bg itself
    if (const std::string own = music(); own != _setting->music_bg() && own != _setting->sound_scatter_bg())
        alive.after(1, [own] { Qel::soundManager().play(own); });
    effectContext()->closeEffect();
    Qel::eventBus().dispatch(SlotEvent::ENTER_LUCKY_SPIN, _luckySpin.left());
    alive.after(2, [this] { luckySpin(); });
}

/// Starts one free or lucky spin.
void SlotGame::luckySpin() {
    if (!_luckySpin.running()) return; // a theme may have played several spins at once
    _isForceStopping = false;
    add(Busy::round);
    _bar->setLucky(_bar->lucky() - 1);
    auto& waiting = Qel::userData().lucky;
    if (!waiting.empty() && !_isScatter) waiting.erase(waiting.begin());
    // if hasFixedFreeSpins is set, the theme plays free spins on windows of its own, and asks the server for
    // each and announces it
    if (MachineRules::of(_setting->id()).hasFixedFreeSpins && _isScatter) return;
    sendSpin();
    startRound();
}

/// The popup that adds up the wins of the running session.
FeatureGameClearingPopUp& SlotGame::luckyClearing() {
    if (!_luckyClearing) {
        std::string table = _isScatter ? "ui_freespin_clearing" : "ui_lucky_clearing";
        _luckyClearing = make<FeatureGameClearingPopUp>(table, _isScatter ? SNSId::SCATTER : SNSId::LUCKY);
    }
    return *_luckyClearing;
}

double SlotGame::freeSpinWin() const { return _luckyClearing ? _luckyClearing->totalWin() : 0; }

/// Called after each round of a session, when its coins are paid.
void SlotGame::luckyRound_onComplete() {
    luckyClearing().addWinCoin(_result->win());
    _luckyClearing->setCount(_luckyClearing->count() + 1);
    const LuckyData present(_luckySpin.block());
    _luckySpin.played();
    if (!_luckySpin.running()) {
        finishSession(present);
        return;
    }
    if (!_luckySpin.block().same(present.block())) {
        _isScatter = _luckySpin.isScatter();
        setBet(LuckyData(_luckySpin.block()).bet());
    }
    Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
    alive.after(0.5, [this] { luckySpin(); });
}

void SlotGame::finishSession(const LuckyData& ended) {
    _luckyClearing->setOnComplete([self = WeakRef<SlotGame>(this), total = _luckyClearing->totalWin()] {
        if (self && !self->isDisposed()) self->luckyClearing_onComplete(total);
    });
    alive.after(1, [popup = std::exchange(_luckyClearing, nullptr)] { Qel::popupManager().push(popup); });
    setBet(ended.currentBet());
    setLine(ended.currentLine());
    if (_isScatterLook)
        _bar->endFreespin();
    else
        _bar->endLucky();
    Qel::eventBus().dispatch(SlotEvent::END_LUCKY_SPIN);
}

void SlotGame::luckyClearing_onComplete(double totalWin) {
    reelsContext()->setReelSymbol(_setting->payTable().reel_symbols());
    Qel::soundManager().play(_setting->music_bg());
    Qel::userData().dispatch(UserDataEvent::QUEST_UPDATE);
    setWin(totalWin);
    // Busy::theme stays, because a bonus game on the last spin may have won more free spins
    remove(Busy::session);
    Qel::eventBus().dispatch(SlotEvent::LUKCY_SPIN_COMPLETE);
    auto goOn = [this] {
        if (WinWeight::getType(_win, bet()) == WinWeight::BIG_WIN) {
            Qel::eventBus().dispatch(WinEffectEvent::BIG_WIN_COMPLETED);
        }
    };
    if (isOpened()) {
        goOn();
        normalRound_onComplete();
        return;
    }
    whenReopened([this, goOn] {
        goOn();
        alive.after(1, [this] { normalRound_onComplete(); });
    });
}

// --- bonus games

void SlotGame::enterBonusGame(Ref<SpinResult> result, double delay) {
    add(Busy::bonus);
    _result = result;
    // The spin's own win is credited now, because the bonus game writes what it pays into the same result.
    if (std::exchange(_isOwed, false)) {
        if (_result->win() != 0) Qel::userData().addToCoin(_result->win());
        if (isInSession()) luckyClearing().addWinCoin(_result->win());
        _result->setWin(0);
    }
    // a theme may open the bonus game without dispatching BINGO_EFFECT_COMPLETE before
    off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGame::bingo_effect_onComplete);
    alive.run(openBonusGameIn(delay));
    Qel::eventBus().dispatch(SlotEvent::OPEN_BONUS_GAME);
}

Script SlotGame::openBonusGameIn(double delay) {
    co_await seconds(delay);
    co_await Qel::gameManager().untilSeen(); // the player may be coming back to the game
    openBonusGame();
}

void SlotGame::openBonusGame() {
    _bar->startBonus();
    ContextManager& contexts = Qel::contextManager();
    MenuScreens::closeAll();
    contexts.close(ContextName::PAYTABLE);
    if (!contexts.hasContext(ContextName::BONUS_GAME)) {
        Value payouts = _setting->bonusPayout();
        auto game =
            Qel::slotManager().getBonusClass(_setting->id())({_setting->name(), payouts, _setting->index()});
        game->on(IContext::STEP_FAILED, this, &SlotGame::bonus_onFailed);
        contexts.addContext(ContextName::BONUS_GAME, game, {.create = false});
        contexts.create(ContextName::BONUS_GAME, {}, false);
    }
    contexts.open(ContextName::BONUS_GAME, _result);
    Qel::eventBus().on(SlotEvent::BONUS_COMPLETE, this, &SlotGame::bonus_onComplete);
    if (_setting->payTable().bonus_effect() == 1) contexts.close(ContextName::SLOT_GAME);
    closeCurrent(Qel::popupManager());
    closeCurrent(Qel::systemPopupManager());
    effectContext()->closeEffect();
}

/// The bonus game's layout can't be built. The player still gets what the game is worth: coins, or free spins
/// after the round.
void SlotGame::bonus_onFailed() {
    Qel::contextManager().dispose(ContextName::BONUS_GAME);
    const BonusWorth worth = worthOf(*_setting, _result->bonus());
    const auto stake = double(_result->bet());
    _result->setWin(worth.score * stake);
    if (!_result->isTest()) Qel::conn().exitBonusGameService().send(worth.score);
    const int spins = worth.spins.get<int>("count");
    if (spins > 0) {
        const bool isScatter = worth.spins.get<bool>("scatter");
        Qel::eventBus().once(SlotEvent::ROLL_COMPLETE, [=, self = WeakRef<SlotGame>(this)](Event&) {
            if (self && !self->isDisposed())
                self->startLucky({spins, stake, self->bet(), self->line(), isScatter});
        });
    }
    Qel::eventBus().dispatch(
        SlotEvent::BONUS_COMPLETE,
        Value::object({{"win", _result->win()}, {"idle", spins == 0}, {"spinResult", _result}}));
}

void SlotGame::bonus_onComplete(Event& event) {
    Qel::eventBus().off(SlotEvent::BONUS_COMPLETE, this, &SlotGame::bonus_onComplete);
    _bar->endBonus();
    if (isInSession()) showSession();
    // the machine's scenery opens first, or the machine would stand in the dark for a moment
    if (!isOpened()) Qel::contextManager().open(ContextName::BACKGROUND);
    Qel::contextManager().close(ContextName::BONUS_GAME);
    _isOwed = true;
    auto goOn = [this, completed = event.data()] { bonusRound_onComplete(completed); };
    if (isOpened()) {
        alive.after(0.5, [this, goOn] {
            Qel::soundManager().play(music()); // if the screen was closed, onOpened() does this
            goOn();
        });
        return;
    }
    whenReopened(goOn);
    Qel::contextManager().open(ContextName::SLOT_GAME);
}

void SlotGame::whenReopened(std::function<void()> call) {
    _onReopened.push_back(std::move(call));
    Qel::contextManager().on(UIEvent::OPEN_COMPLETED, this, &SlotGame::contexts_onOpened);
}

void SlotGame::contexts_onOpened(Event& event) {
    if (event.data().text() != "slot_game") return;
    Qel::contextManager().off(UIEvent::OPEN_COMPLETED, this, &SlotGame::contexts_onOpened);
    for (const auto& goOn : std::exchange(_onReopened, {})) goOn();
}

void SlotGame::bonusRound_onComplete(const Value& completed) {
    setWin(completed.get<double>("win"));
    bool idle = completed.get<bool>("idle", true);
    if (_result->lineWinWeight() != WinWeight::BIG_WIN) {
        oneRound_onComplete(idle);
        return;
    }
    if (!_bonusWin) _bonusWin = make<WinEffect>(*_setting);
    _bonusWin->initialize(_result, BingoData::TYPE_LINE, [self = WeakRef<SlotGame>(this), idle] {
        if (!self || self->isDisposed()) return;
        Qel::eventBus().dispatch(WinEffectEvent::BIG_WIN_COMPLETED);
        // if `idle` is false, no automatic spin starts before the theme has gone on
        self->oneRound_onComplete(idle);
    });
    _bonusWin->playWinEffectPopUp();
}

}
