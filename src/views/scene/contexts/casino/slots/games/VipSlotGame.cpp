#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "utils/BingoHandler.h"
#include "utils/RoomRules.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"
#include "views/scene/contexts/casino/slots/games/MachineScreen.h"
#include "views/scene/contexts/casino/slots/games/SlotContext.h"
#include "views/scene/contexts/casino/slots/games/VipJackpotContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGameController.h"
#include "views/scene/contexts/casino/slots/games/VipTournamentContext.h"
#include "views/scene/contexts/casino/slots/games/WinEffectContext.h"
#include "views/scene/events/ServiceEvent.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

namespace {

constexpr double USUAL_STAKE = 30'000'000; ///< of one machine, when the player comes in

}

VipSlotGame::VipSlotGame()
    : Context("ui_slot", "slotGame"), _setting(Qel::gameManager().slotSetting()),
      _freeSpinPanel(make<FreeSpinContext>(*this)) {
    for (const char* name : {ContextName::BACKGROUND, ContextName::FOREGROUND}) {
        if (Qel::hasDataRow("ui_slot", name)) addContext(name, make<ScenesContext>("ui_slot", name));
    }
    addContext(ContextName::TOURNAMENT, make<VipTournamentContext>());
    addContext(ContextName::TOP_BANNER, make<TopBanner>());
    addContext(ContextName::JACKPOT, make<VipJackpotContext>(*this));
    addContext(ContextName::SLOT_GAME_CONTROLLER, make<VipSlotGameController>(*this));
    addContext(ContextName::FREE_SPIN, _freeSpinPanel);
    for (int i = 0; i < MACHINES; ++i) {
        _machines[size_t(i)] = make<SlotContext>(*this, i);
        addContext("slot_" + std::to_string(i), _machines[size_t(i)]);
        _machines[size_t(i)]->on(SlotEvent::ALL_REEL_COMPLETE, this, &VipSlotGame::reel_onComplete);
    }
    Qel::contextManager().addContext(ContextName::EFFECT, make<WinEffectContext>());
}

VipSlotGame::~VipSlotGame() = default;

VipSlotGame* VipSlotGame::current() { return dynamic_cast<VipSlotGame*>(Qel::slotGame()); }

Context* VipSlotGame::background() const { return getContext(ContextName::BACKGROUND); }

// --- coming and going

void VipSlotGame::open(const Value& args) {
    Context::open(args);
    _args = args;
}

void VipSlotGame::onOpened() {
    shown.on(Qel::eventBus(), SlotEvent::SHOW_BINGO_EFFECT,
             [](Event&) { Qel::contextManager().close(ContextName::PAYTABLE); });
    // all four have opened
    const int playing = _args.isNone() ? _slotCount : 1;
    _slotCount = MACHINES;
    arrange(playing);
    MachineScreen::preferSounds(*_setting, true);
    MachineScreen::lendSounds(*_setting, true);
    _isBusy = false;
    if (!_args.isNone()) initialize(_args["data"]);
    Qel::soundManager().play(_setting->music_bg());
    MachineScreen::playBackgroundSounds(*_setting, shown);
    if (!_args.isNone()) getContext<VipJackpotContext>(ContextName::JACKPOT)->setJackpot(_args["data"]);
    Qel::eventBus().dispatch(SlotEvent::OPEN_SLOT, _args);
}

/// With what the server says of this player in this room: free spins that were left go on.
void VipSlotGame::initialize(const Value& reply) {
    _bingoHandler = make<BingoHandler>(*_setting);
    Qel::conn().spinService().setDebugData(_bingoHandler.get(), 0);
    _maxBet = LevelSetting(Qel::services(), Qel::userData().level).maxbet();
    setLine(maxLines());
    setBet(USUAL_STAKE / std::max(1, _setting->round_bet()));
    const int left = reply.get<int>("scatter");
    if (left <= 0) return;
    constexpr double USUAL_BET = 300'000;
    setSlotCount(reply.get<int>("slotCount", 1));
    setBet(reply.get<double>("bet", USUAL_BET));
    _isFreeSpin = true;
    _freeSpinCount = left;
    Qel::contextManager().open(
        ContextName::EFFECT, Value::object({{"freeSpinCount", left}, {"type", int(BingoData::TYPE_SCATTER)}}));
}

void VipSlotGame::exitSlot() {
    if (std::exchange(_isLeft, true)) return;
    Qel::setBackButton(1, true);
    MachineScreen::leave(*this, {ContextName::PAYTABLE, ContextName::EFFECT});
}

void VipSlotGame::close(const Value& args) {
    Qel::soundManager().stop(_setting->music_bg());
    Context::close(args);
    Qel::contextManager().close(ContextName::PAYTABLE);
}

void VipSlotGame::dispose(const Value& args) {
    MachineScreen::preferSounds(*_setting, false);
    MachineScreen::lendSounds(*_setting, false);
    Qel::soundManager().play(SoundName::LEAVE);
    Qel::eventBus().off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    settle();
    Qel::conn().exitSlotService().send();
    Qel::conn().spinService().clear();
    // whoever takes the room away without its door takes the celebrations along
    Qel::contextManager().dispose(ContextName::EFFECT);
    Context::dispose(args);
    Qel::eventBus().dispatch(SlotEvent::DISPOSE);
}

void VipSlotGame::onDisposed() {
    for (auto& machine : _machines) {
        if (machine) machine->off(SlotEvent::ALL_REEL_COMPLETE, this, &VipSlotGame::reel_onComplete);
    }
    _bingoHandler = nullptr;
    MachineScreen::unload(*_setting);
}

/// Who is torn away in the middle of a round has the server's word for its result.
void VipSlotGame::settle() {
    if (const double owed = std::exchange(_owed, 0); owed > 0) Qel::userData().addToCoin(owed);
    if (!std::exchange(_isAsked, false)) return;
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &VipSlotGame::spin_onResult);
    MachineScreen::awaitSpin(
        [](const Value& reply) { Qel::userData().addToCoin(RoomRules::totalWin(reply["win"])); });
}

void VipSlotGame::showPaytable() {
    if (!_isLeft) MachineScreen::showPaytable(*_setting);
}

// --- what is played for

double VipSlotGame::machineBet() const { return double(_setting->round_bet()) * double(_bet); }
int VipSlotGame::maxLines() const { return _setting->lines(); }

void VipSlotGame::setBet(double value) {
    if (value == double(_bet) || isFixed()) return;
    _bet = RoomRules::betLevel(_setting->bet_level(), value);
    dispatch(SlotEvent::BET_CHANGE);
}

void VipSlotGame::setLine(int value) {
    if (value == _line || isFixed()) return;
    _line = std::min(value, maxLines());
    dispatch(SlotEvent::LINE_CHANGE);
}

void VipSlotGame::setSlotCount(int value) {
    value = std::clamp(value, 1, MACHINES);
    if (value != _slotCount && !isFixed()) arrange(value);
}

/// Opens and closes machines, and gives each its place.
void VipSlotGame::arrange(int count) {
    while (_slotCount > count) _machines[size_t(--_slotCount)]->close();
    while (_slotCount < count) _machines[size_t(_slotCount++)]->open();
    const Value places = Qel::getDataRow("ui_slot", "slotSetting")[size_t(count) - 1];
    for (int i = 0; i < count; ++i) {
        const Value& place = places[size_t(i)];
        _machines[size_t(i)]->setPosition(float(place.get<double>("x")), float(place.get<double>("y")),
                                          float(place.get<double>("scale", 1)));
    }
    dispatch(SlotEvent::SLOT_COUNT_CHANGE);
}

void VipSlotGame::setAutoSpin(bool value) {
    if (std::exchange(_isAutoSpin, value) != value) dispatch(SlotEvent::AUTO_CHANGE);
}

void VipSlotGame::startAuto() {
    setAutoSpin(true);
    spin();
}

// --- a round

/// Reels that are not there yet would miss the start, and the round would wait for them for ever.
bool VipSlotGame::isReady() const {
    return std::all_of(_machines.begin(), _machines.begin() + _slotCount,
                       [](const auto& machine) { return machine->isShow(); });
}

void VipSlotGame::spin() {
    shown.cancel(_waiting);
    if (_isBusy || _isLeft) return;
    if (!isReady()) {
        _waiting = shown.after(0.05, [this] { spin(); });
        return;
    }
    Qel::soundManager().play(_setting->sound_spin());
    if (_isFreeSpin || Qel::userData().coin >= totalBet()) return startRound();
    setAutoSpin(false);
    Qel::eventBus().dispatch(SlotEvent::MONEY_NOT_ENOUGH);
}

void VipSlotGame::startRound() {
    const double total = totalBet();
    _isForceStop = false;
    _isBusy = _isAsked = true;
    _resting = 0;
    SpinService& service = Qel::conn().spinService();
    service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &VipSlotGame::spin_onResult);
    service.sendVipSpin(_slotCount, RoomRules::levelOf(_setting->bet_level(), double(_bet)) + 1);
    Qel::userData().setExp(Qel::userData().exp() + total);
    if (_isFreeSpin)
        setFreeSpinCount(_freeSpinCount - 1);
    else
        Qel::userData().addToCoin(-total);
    Qel::contextManager().close(ContextName::EFFECT);
    for (const auto& machine : _machines) machine->dispatch(SlotEvent::SPIN, total);
    Qel::eventBus().dispatch(SlotEvent::SPIN, total);
}

void VipSlotGame::spin_onResult(ServiceEvent& event) {
    event.current()->off(ServiceEvent::SPIN_SLOT_RESULT, this, &VipSlotGame::spin_onResult);
    _isAsked = false;
    if (event.error() != 0) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {event.error()}));
    Value reply = event.data();
    _owed += RoomRules::totalWin(reply["win"]);
    Value results = Value::list();
    for (int i = 0; i < _slotCount; ++i) {
        // a window that is missing shows blanks, but its reels stop
        Value window = reply["result"][size_t(i)];
        if (int(window.size()) < _setting->reelCount())
            window = Value::list(std::vector<Value>(size_t(_setting->reelCount()), 0));
        const Value data = Value::object(
            {{"totalBet", machineBet()}, {"result", window}, {"win", reply["win"][size_t(i)].number()}});
        results.push(_bingoHandler->createSpinResult(_bet, _line, data, _isFreeSpin));
    }
    for (int i = 0; i < _slotCount; ++i)
        _machines[size_t(i)]->stopAllReel(Ref<SpinResult>(results[size_t(i)].handle<SpinResult>()));
    reply.set("resultData", results);
    Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, reply);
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
    if (++_resting != _slotCount) return;
    std::vector<Ref<SpinResult>> results;
    for (int i = 0; i < _slotCount; ++i) results.push_back(_machines[size_t(i)]->result());
    const auto outcome = RoomRules::judge(results);
    _freeSpinCount += outcome.freeSpins;
    for (int i = 0; i < _slotCount; ++i) {
        if (results[size_t(i)] && !results[size_t(i)]->bingos().empty()) _machines[size_t(i)]->playReelEffect();
    }
    if (_isFreeSpin) _freeSpinPanel->setTotalWin(_freeSpinPanel->totalWin() + outcome.win);

    if (_isFreeSpin && _freeSpinCount == 0)
        celebrate(Value::object({{"win", _freeSpinPanel->totalWin()}, {"type", int(BingoData::TYPE_LINE)}}));
    else if (outcome.type == BingoData::TYPE_LINE)
        celebrate(Value::object({{"win", outcome.win}, {"type", outcome.type}}));
    else if (outcome.type == BingoData::TYPE_SCATTER)
        celebrate(Value::object({{"freeSpinCount", _freeSpinCount}, {"type", outcome.type}}));
    else if (outcome.type == BingoData::TYPE_VIPJP)
        celebrate(Value::object(
            {{"win", outcome.jackpot}, {"iconCount", outcome.jackpotSymbols}, {"type", outcome.type}}));
    else
        oneRound_onComplete();
}

void VipSlotGame::celebrate(const Value& args) {
    _isCelebrating = true;
    Qel::eventBus().on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    Qel::contextManager().open(ContextName::EFFECT, args);
}

void VipSlotGame::effect_onComplete() {
    Qel::eventBus().off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &VipSlotGame::effect_onComplete);
    if (std::exchange(_isCelebrating, false)) oneRound_onComplete();
}

void VipSlotGame::oneRound_onComplete() {
    _isBusy = false;
    for (const auto& machine : _machines) machine->setResult({});
    // the wins of free spins wait on their panel for the last one
    const double amount = _isFreeSpin && _freeSpinCount > 0 ? 0 : std::exchange(_owed, 0);
    Qel::userData().addToCoin(amount);
    Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, Value::object({{"win", amount}}));
    _win = amount;
    const bool wasFree = std::exchange(_isFreeSpin, _freeSpinCount > 0);
    if (!wasFree && _isFreeSpin) Qel::eventBus().dispatch(SlotEvent::ENTER_LUCKY_SPIN);
    if (wasFree && !_isFreeSpin) {
        _freeSpinPanel->closeFreeSpin();
        Qel::soundManager().play(_setting->music_bg());
    }
    if (_isAutoSpin || _isFreeSpin)
        spin();
    else
        Qel::eventBus().dispatch(SlotEvent::SPIN_COMPLETE);
    Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
}

void VipSlotGame::setFreeSpinCount(int value) {
    _freeSpinCount = value;
    _freeSpinPanel->setFreeSpinCount(value);
}

}
