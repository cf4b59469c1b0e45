/*
 * Runs a room of up to four machines that spin together on one bet. A round goes from spin()
 * through startRound() to results_onCome(), which gives the machines their results;
 * reel_onComplete() counts them as they come to rest and queues the celebrations, celebrate()
 * plays these one by one, and oneRound_onComplete() pays and may call spin() again. _isBusy and
 * _isFreeSpin guard the stakes: while either is set, the setters for bet, lines and machines do
 * nothing. _isFreeSpin changes only between rounds, so during the last free spin it is still true
 * although _freeSpinCount is already 0.
 */
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "utils/BingoHandler.h"
#include "utils/RoomRules.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"
#include "views/scene/contexts/casino/slots/games/SlotContext.h"
#include "views/scene/contexts/casino/slots/games/VipJackpotContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGameController.h"
#include "views/scene/contexts/casino/slots/games/VipTournamentContext.h"
#include "views/scene/contexts/casino/slots/games/WinEffectContext.h"

namespace dunmire {

VipSlotGame::VipSlotGame() : RoomScreen("ui_slot", "slotGame"), _freeSpinPanel(make<FreeSpinContext>(*this)) {
    _slotCount = MACHINES;
    _isBusy = true; // until the room has opened
    // The bet buttons of a machine without bet levels build their ladder before the room opens.
    setMaxBet(LevelSetting(Qel::services(), Qel::userData().level).maxbet());
    // A room without a data row for one of these layers does without it.
    for (const char* name : {ContextName::BACKGROUND, ContextName::FOREGROUND}) {
        if (Qel::hasDataRow("ui_slot", name)) addContext(name, make<ScenesContext>("ui_slot", name));
    }
    addContext(ContextName::TOURNAMENT, make<VipTournamentContext>());
    addContext(ContextName::JACKPOT, make<VipJackpotContext>(*this));
    // these three share a layer: the top bar opens last, to lie above the control bar's force-stop area
    addContext(ContextName::SLOT_GAME_CONTROLLER, make<VipSlotGameController>(*this));
    addContext(ContextName::FREE_SPIN, _freeSpinPanel);
    addContext(ContextName::TOP_BANNER, make<TopBanner>());
    for (int i = 0; i < MACHINES; ++i) {
        _machines[size_t(i)] = make<SlotContext>(*this, i);
        addContext("slot_" + std::to_string(i), _machines[size_t(i)]);
        // The machines report here separately; reel_onComplete() waits until those that play have
        // done so.
        _machines[size_t(i)]->on(SlotEvent::ALL_REEL_COMPLETE, this, &VipSlotGame::reel_onComplete);
    }
    Qel::contextManager().addContext(ContextName::EFFECT, make<WinEffectContext>());
}

VipSlotGame::~VipSlotGame() = default;

VipSlotGame* VipSlotGame::current() { return dynamic_cast<VipSlotGame*>(Qel::slotGame()); }

Context* VipSlotGame::background() const { return getContext(ContextName::BACKGROUND); }

// --- coming and going

void VipSlotGame::onOpened() {
    shown.on(Qel::eventBus(), SlotEvent::SHOW_BINGO_EFFECT,
             [](Event&) { Qel::contextManager().close(ContextName::PAYTABLE); });
    // all four machines are open now
    const int playing = _args.isNone() ? _slotCount : 1;
    // arrange() opens and closes machines by comparing with _slotCount, so this must first match
    // what is really open. With arguments it then goes from 4 to 1 and closes machines 3, 2 and 1.
    _slotCount = MACHINES;
    arrange(playing);
    enter();
    // Must come before initialize(), whose setters would otherwise be refused.
    _isBusy = false;
    if (!_args.isNone()) {
        initialize(_args["data"]);
        getContext<VipJackpotContext>(ContextName::JACKPOT)->setJackpot(_args["data"]);
    }
    Qel::eventBus().dispatch(SlotEvent::OPEN_SLOT, _args);
}

/// Sets the room up from the server's reply on entering, and resumes free spins of the last visit.
void VipSlotGame::initialize(const Value& reply) {
    setLine(maxLines());
    // The stake is for a whole machine, while the bet is per line, so it is divided by
    // round_bet(), the factor that machineBet() multiplies by. A round_bet() of 0 counts as 1.
    setBet(RoomRules::openingStake(Qel::userData().coin) / std::max(1, _setting->round_bet()));
    const int left = reply.get<int>("scatter");
    if (left <= 0) return;
    constexpr double USUAL_BET = 300'000;
    // Machines and bet must be restored before _isFreeSpin is set, because from then on isFixed()
    // refuses changes. The free spins are played on the stake they were won with.
    setSlotCount(reply.get<int>("slotCount", 1));
    setBet(reply.get<double>("bet", USUAL_BET));
    _isFreeSpin = true;
    _freeSpinCount = left;
    alive.run(welcomeBack());
}

/// Celebrates the free spins that are left, unless the player has begun to play them.
Script VipSlotGame::welcomeBack() {
    co_await Qel::gameManager().untilSeen();
    // This celebration doesn't pass through celebrate(), so its end completes no round.
    if (!_isBusy)
        Qel::contextManager().open(
            ContextName::EFFECT,
            Value::object({{"freeSpinCount", _freeSpinCount}, {"type", int(BingoData::TYPE_SCATTER)}}));
}

void VipSlotGame::dispose(const Value& args) {
    // The room may go while a celebration is showing, and the bus would still hold the listener
    // that celebrate() has added.
    Qel::eventBus().off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    RoomScreen::dispose(args);
}

void VipSlotGame::onDisposed() {
    for (auto& machine : _machines) {
        if (machine) machine->off(SlotEvent::ALL_REEL_COMPLETE, this, &VipSlotGame::reel_onComplete);
    }
    RoomScreen::onDisposed();
}

// --- what is played for

double VipSlotGame::machineBet() const { return double(_setting->round_bet()) * double(_bet); }
int VipSlotGame::maxLines() const { return _setting->lines(); }

void VipSlotGame::setBet(double value) {
    if (value == double(_bet) || isFixed()) return;
    // The value asked for need not be a level. BET_CHANGE is sent even if the level found is the
    // present one.
    _bet = RoomRules::betLevel(_setting->bet_level(), value);
    dispatch(SlotEvent::BET_CHANGE);
}

void VipSlotGame::setLine(int value) {
    if (value == _line || isFixed()) return;
    _line = std::min(value, maxLines());
    dispatch(SlotEvent::LINE_CHANGE);
}

void VipSlotGame::setSlotCount(int value) {
    // Clamped before the comparison, so that asking for 9 with four machines open changes nothing.
    value = std::clamp(value, 1, MACHINES);
    if (value != _slotCount && !isFixed()) arrange(value);
}

/// Opens and closes machines, and gives each its place.
void VipSlotGame::arrange(int count) {
    while (_slotCount > count) _machines[size_t(--_slotCount)]->close();
    while (_slotCount < count) _machines[size_t(_slotCount++)]->open();
    // Each number of machines has its own list of places; the list for 2 machines is at index 1.
    // Machines fill it from 0 up, and the loops above close the highest first, so those that play
    // are always 0 to count - 1.
    const Value places = Qel::getDataRow("ui_slot", "slotSetting")[size_t(count) - 1];
    for (int i = 0; i < count; ++i) {
        const Value& place = places[size_t(i)];
        _machines[size_t(i)]->setPosition(float(place.get<double>("x")), float(place.get<double>("y")),
                                          float(place.get<double>("scale", 1)));
    }
    // Sent even if the number is unchanged. The jackpots build their first display on it when the
    // room opens.
    dispatch(SlotEvent::SLOT_COUNT_CHANGE);
}

void VipSlotGame::setAutoSpin(bool value) {
    if (std::exchange(_isAutoSpin, value) != value) dispatch(SlotEvent::AUTO_CHANGE);
}

void VipSlotGame::startAuto() {
    // Set before spin(), which takes it back if the bet is out of reach or the coins don't
    // suffice.
    setAutoSpin(true);
    spin();
}

// --- a round

/// True if all machines that play are open. A machine that opens later would miss the start, and the round
/// would wait for its reels for ever.
bool VipSlotGame::isReady() const {
    return std::all_of(_machines.begin(), _machines.begin() + _slotCount,
                       [](const auto& machine) { return machine->isShow(); });
}

void VipSlotGame::spin() {
    // Drops a waiting retry, so that a second press while machines are opening doesn't leave two
    // timers running.
    shown.cancel(_waiting);
    if (_isBusy || _isLeft) return;
    if (!isReady()) {
        _waiting = shown.after(0.05, [this] { spin(); });
        return;
    }
    // Free spins skip the checks of reach and coins, since nothing is paid for them.
    if (!_isFreeSpin && !isInReach()) return setAutoSpin(false);
    Qel::soundManager().play(_setting->sound_spin());
    if (_isFreeSpin || Qel::userData().coin >= totalBet()) return startRound();
    setAutoSpin(false);
    Qel::eventBus().dispatch(SlotEvent::MONEY_NOT_ENOUGH);
}

void VipSlotGame::startRound() {
    const double total = totalBet();
    _isForceStop = false;
    // reel_onComplete() counts up from here to _slotCount.
    _resting = 0;
    ask();
    // Free spins earn experience too, at the same total, although they cost no coins.
    Qel::userData().setExp(Qel::userData().exp() + total);
    if (_isFreeSpin)
        setFreeSpinCount(_freeSpinCount - 1);
    else
        Qel::userData().addToCoin(-total);
    Qel::contextManager().close(ContextName::EFFECT);
    for (const auto& machine : _machines) machine->dispatch(SlotEvent::SPIN, total);
    Qel::eventBus().dispatch(SlotEvent::SPIN, total);
}

void VipSlotGame::results_onCome(const Value& reply) {
    for (int i = 0; i < _slotCount; ++i)
        _machines[size_t(i)]->stopAllReel(Ref<SpinResult>(reply["resultData"][size_t(i)].handle<SpinResult>()));
    Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, reply);
    // The player asked to stop before the answer was there. The request is repeated now that the
    // machines have their results.
    if (_isForceStop) alive.after(0.01, [this] { stopForce(); });
}

void VipSlotGame::stopForce() {
    _isForceStop = true;
    stop();
    Qel::eventBus().dispatch(SlotEvent::STOP_REELS_FORCE);
}

void VipSlotGame::stop() {
    setAutoSpin(false);
    for (int i = 0; i < _slotCount; ++i) _machines[size_t(i)]->stopForce();
}

void VipSlotGame::reel_onComplete() {
    // With three machines the first two calls return here and the third judges the round. The
    // number of machines can't change meanwhile, because isFixed() holds during a round.
    if (++_resting != _slotCount) return;
    std::vector<Ref<SpinResult>> results;
    for (int i = 0; i < _slotCount; ++i) results.push_back(_machines[size_t(i)]->result());
    const auto outcome = RoomRules::judge(results);
    // Added before the celebrations are chosen: a last free spin that wins 5 more leaves 5 and not
    // 0, so the series goes on and its total isn't shown yet.
    _freeSpinCount += outcome.freeSpins;
    for (int i = 0; i < _slotCount; ++i) {
        if (results[size_t(i)] && !results[size_t(i)]->bingos().empty()) _machines[size_t(i)]->playReelEffect();
    }
    // The round that wins the free spins isn't one itself, so its win stays out of this total and
    // is paid at once.
    if (_isFreeSpin) _freeSpinPanel->setTotalWin(_freeSpinPanel->totalWin() + outcome.win);

    // a round may have several celebrations, which are shown one after the other
    auto add = [this](int type, Value args) {
        args.set("type", type);
        _celebrations.push_back(args);
    };
    // A jackpot comes first and may be followed by one of the three cases below: the total of
    // finished free spins, new free spins, or a plain win.
    if (outcome.type == BingoData::TYPE_VIPJP)
        add(outcome.type, Value::object({{"win", outcome.jackpot}, {"iconCount", outcome.jackpotSymbols}}));
    if (_isFreeSpin && _freeSpinCount == 0)
        add(BingoData::TYPE_LINE, Value::object({{"win", _freeSpinPanel->totalWin()}}));
    else if (outcome.freeSpins > 0 || outcome.type == BingoData::TYPE_SCATTER)
        add(BingoData::TYPE_SCATTER, Value::object({{"freeSpinCount", _freeSpinCount}}));
    else if (outcome.type == BingoData::TYPE_LINE)
        add(outcome.type, Value::object({{"win", outcome.win}}));
    celebrate();
}

void VipSlotGame::celebrate() {
    if (_celebrations.empty()) return oneRound_onComplete();
    const Value next = _celebrations.front();
    _celebrations.pop_front();
    // Listens before opening, so that an effect which ends at once isn't missed.
    Qel::eventBus().on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    Qel::contextManager().open(ContextName::EFFECT, next);
}

void VipSlotGame::effect_onComplete() {
    Qel::eventBus().off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    // When the player has left, the waiting celebrations are skipped, but celebrate() still ends
    // the round and pays the win.
    if (_isLeft) _celebrations.clear();
    celebrate();
}

void VipSlotGame::oneRound_onComplete() {
    // Must be cleared before spin() below, which returns at once while the room is busy.
    _isBusy = false;
    for (const auto& machine : _machines) machine->setResult({});
    // the wins of free spins add up on their panel and are paid after the last one
    const double amount = _isFreeSpin && _freeSpinCount > 0 ? 0 : collect();
    Qel::userData().addToCoin(amount);
    // During free spins "win" is 0, so "roundWin" is sent beside it for listeners that count
    // rounds singly, such as the tournament.
    Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, Value::object({{"win", amount}, {"roundWin", roundWin()}}));
    _win = amount;
    // Must follow the payment above, which depends on the old value. Going from false to true
    // begins a series of free spins, and from true to false ends it.
    const bool wasFree = std::exchange(_isFreeSpin, _freeSpinCount > 0);
    if (!wasFree && _isFreeSpin) Qel::eventBus().dispatch(SlotEvent::ENTER_LUCKY_SPIN);
    if (wasFree && !_isFreeSpin) {
        _freeSpinPanel->closeFreeSpin();
        Qel::soundManager().play(_setting->music_bg());
    }
    if (!isInReach()) setAutoSpin(false);
    if (_isAutoSpin || _isFreeSpin)
        spin();
    else
        Qel::eventBus().dispatch(SlotEvent::SPIN_COMPLETE);
    // Sent after spin(), so the next round may already be running when listeners hear of this one.
    Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
}

void VipSlotGame::setFreeSpinCount(int value) {
    _freeSpinCount = value;
    _freeSpinPanel->setFreeSpinCount(value);
}

}
