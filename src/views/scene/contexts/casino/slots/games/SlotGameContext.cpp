#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/BingoChance.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "utils/BingoHandler.h"
#include "utils/RoomRules.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/module/ISlotGameModule.h"
#include "views/scene/contexts/casino/module/slots/controller/SpinAndAutoButtonModule.h"
#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/BingoEffectContext.h"
#include "views/scene/contexts/casino/slots/games/MachineScreen.h"
#include "views/scene/events/ServiceEvent.h"
#include "views/scene/events/SlotEvent.h"

#include <algorithm>

namespace dunmire {

namespace {

constexpr const char* LAYOUTS = "ui_slot";
constexpr int VIP_ROOM = 7;

Value fonts() { return Qel::getDataRow(LAYOUTS, "registerBitmapFont"); }

/// A single machine answers without a list around its window and its win.
Value perMachine(const Value& answer, bool isOne) { return isOne ? Value::list({answer}) : answer; }

}

SlotGameContext::SlotGameContext() : Context("ui_slot_game"), _setting(Qel::gameManager().slotSetting()) {
    if (!fonts().isNone()) Qel::uiManager()->registerBitmapFontByNames(fonts());
    for (const Value& kind : Qel::getDataRow(LAYOUTS, "actionType").items())
        _actionType.push_back(int(kind.integer()));
    if (Qel::hasData("ui_background"))
        addContext(ContextName::BACKGROUND, make<ScenesContext>("ui_background"));
    else if (Qel::hasDataRow(LAYOUTS, ContextName::BACKGROUND))
        addContext(ContextName::BACKGROUND, make<ScenesContext>(LAYOUTS, ContextName::BACKGROUND));
    for (const Value& row : Qel::getDataRow(LAYOUTS, "createContexts").items()) {
        Ref<Context> context(dynamic_cast<Context*>(ORVO::create(row["_class"].text()).get()));
        if (!context) throw std::runtime_error("no screen of the class " + row["_class"].text());
        addContext(row["name"].text(), context);
    }
    Qel::contextManager().addContext(ContextName::EFFECT, make<BingoEffectContext>());
}

SlotGameContext::~SlotGameContext() = default;

void SlotGameContext::onCreated() {
    for (const Value& row : Qel::getDataRow(LAYOUTS, "createModules").items()) {
        Ref<Object> made = ORVO::create(row["_class"].text());
        auto* module = dynamic_cast<ISlotGameModule*>(made.get());
        if (!module) throw std::runtime_error("no module of the class " + row["_class"].text());
        _slotModules[row["name"].text()] = made;
        if (row.has("data")) module->setData(row["data"]);
    }
    _bingoHandler = make<BingoHandler>(*_setting);
    Qel::conn().spinService().setDebugData(_bingoHandler.get(), 0);
}

ISlotGameModule* SlotGameContext::module(std::string_view name) const {
    const auto found = _slotModules.find(name);
    return found == _slotModules.end() ? nullptr : dynamic_cast<ISlotGameModule*>(found->second.get());
}

// --- coming and going

void SlotGameContext::open(const Value& args) {
    Context::open(args);
    _args = args;
}

void SlotGameContext::onOpened() {
    MachineScreen::preferSounds(*_setting, true);
    MachineScreen::lendSounds(*_setting, true);
    setMaxBet(LevelSetting(Qel::services(), Qel::userData().level).maxbet());
    setBetIndex(_betIndex);
    setLine(LINES);
    setSlotCount(1);
    setWin(0);
    const Value jackpots = _args["data"]["jp"];
    Qel::eventBus().dispatch(SlotEvent::JACKPOT_INIT, jackpots.isList() ? jackpots : Value::list());
    Qel::soundManager().play(_setting->music_bg());
    MachineScreen::playBackgroundSounds(*_setting, shown);
    MachineScreen::serveForceStop(root()->child("forceStopButton"), shown, [this] { stopForce(); });
    Qel::eventBus().dispatch(SlotEvent::OPEN_SLOT);
}

void SlotGameContext::exitSlot() {
    if (std::exchange(_isLeft, true)) return;
    Qel::setBackButton(1, true);
    MachineScreen::leave(*this, {ContextName::PAYTABLE, ContextName::EFFECT});
}

void SlotGameContext::close(const Value& args) {
    Qel::soundManager().stop(_setting->music_bg());
    Context::close(args);
    Qel::contextManager().close(ContextName::PAYTABLE);
}

void SlotGameContext::dispose(const Value& args) {
    MachineScreen::preferSounds(*_setting, false);
    MachineScreen::lendSounds(*_setting, false);
    Qel::soundManager().play(SoundName::LEAVE);
    settle();
    Qel::conn().exitSlotService().send();
    Qel::conn().spinService().clear();
    if (!fonts().isNone()) Qel::uiManager()->unregisterBitmapFontByNames(fonts());
    for (const auto& [name, made] : _slotModules) dynamic_cast<ISlotGameModule&>(*made).dispose();
    _slotModules.clear();
    // whoever takes the machines away without their door takes the celebrations along
    Qel::contextManager().dispose(ContextName::EFFECT);
    Context::dispose(args);
    Qel::eventBus().dispatch(SlotEvent::DISPOSE);
}

void SlotGameContext::onDisposed() {
    _bingoHandler = nullptr;
    MachineScreen::unload(*_setting);
}

/// Who is torn away in the middle of a round has the server's word for its result.
void SlotGameContext::settle() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    bus.off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    if (const double owed = std::exchange(_owed, 0); owed > 0) Qel::userData().addToCoin(owed);
    if (!std::exchange(_isAsked, false)) return;
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGameContext::spin_onResult);
    MachineScreen::awaitSpin(
        [](const Value& reply) { Qel::userData().addToCoin(RoomRules::totalWin(reply["win"])); });
}

void SlotGameContext::showPaytable() {
    if (!_isLeft) MachineScreen::showPaytable(*_setting);
}

// --- what is played for

void SlotGameContext::setMaxBet(int64_t value) {
    _maxBet = value;
    _betArray.clear();
    for (const Value& level : _setting->bet_level().items()) _betArray.push_back(int64_t(level.number()));
    if (!_betArray.empty()) return;
    _betArray = roomBetLadder(_maxBet, BET_COUNT, MIN_BET);
    if (int(_betArray.size()) == BET_COUNT) setBetIndex(_betIndex);
}

void SlotGameContext::setBetIndex(int value) {
    const int count = int(_betArray.size());
    if (count == 0) return;
    _betIndex = value < 0 ? count - 1 : value >= count ? 0 : value;
    setBet(double(_betArray[size_t(_betIndex)]));
}

void SlotGameContext::setBet(double value) {
    const Value levels = _setting->bet_level();
    _bet = levels.empty() ? value : double(RoomRules::betLevel(levels, value));
    Qel::eventBus().dispatch(SlotEvent::BET_CHANGE, _bet);
    Qel::eventBus().dispatch(SlotEvent::TOTAL_BET_CHANGE, totalBet());
}

void SlotGameContext::setLine(int value) {
    _lines = value;
    Qel::eventBus().dispatch(SlotEvent::LINE_CHANGE, _lines);
    Qel::eventBus().dispatch(SlotEvent::TOTAL_BET_CHANGE, totalBet());
}

void SlotGameContext::setSlotCount(int value) {
    if (value <= 0 || value > std::max(1, _setting->slot()) || _isBusy) return;
    _slotCount = value;
    Qel::eventBus().dispatch(SlotEvent::SLOT_COUNT_CHANGE, _slotCount);
    Qel::eventBus().dispatch(SlotEvent::TOTAL_BET_CHANGE, totalBet());
}

void SlotGameContext::setWin(double value) {
    _win = value;
    Qel::eventBus().dispatch(SlotEvent::SHOW_TOTAL_WIN, _win);
}

void SlotGameContext::betMax() {
    setBetIndex(-1);
    spin();
}

bool SlotGameContext::isAutoSpin() const {
    const auto* button = dynamic_cast<SpinAndAutoButtonModule*>(module("SpinAndAutoButton"));
    return button && button->autoCount() > 0;
}

void SlotGameContext::setAutoSpin(bool value) {
    auto* button = dynamic_cast<SpinAndAutoButtonModule*>(module("SpinAndAutoButton"));
    if (button && !value) button->setAutoCount(0);
}

// --- a round

void SlotGameContext::spin() {
    if (_isBusy || _isLeft || Qel::popupManager().current()) return;
    const double total = totalBet();
    if (Qel::userData().coin < total) return Qel::eventBus().dispatch(SlotEvent::MONEY_NOT_ENOUGH);
    startRound(total);
}

void SlotGameContext::startRound(double total) {
    _isBusy = _isAsked = true;
    SpinService& service = Qel::conn().spinService();
    service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGameContext::spin_onResult);
    if (_setting->mode() >= VIP_ROOM)
        service.sendVipSpin(_slotCount, RoomRules::levelOf(_setting->bet_level(), _bet) + 1);
    else
        service.send(_bet, _lines);
    Qel::userData().addToCoin(-total);
    Qel::userData().setExp(Qel::userData().exp() + total);
    Qel::soundManager().play(_setting->sound_spin());
    Qel::eventBus().dispatch(SlotEvent::SPIN, total);
}

void SlotGameContext::spin_onResult(ServiceEvent& event) {
    event.current()->off(ServiceEvent::SPIN_SLOT_RESULT, this, &SlotGameContext::spin_onResult);
    _isAsked = false;
    if (event.error() != 0) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {event.error()}));
    Value reply = event.data();
    const bool isOne = !reply["win"].isList();
    const Value windows = perMachine(reply["result"], isOne), wins = perMachine(reply["win"], isOne);
    _owed = RoomRules::totalWin(wins);
    Value results = Value::list(), chances = Value::list();
    for (size_t i = 0; i < size_t(_slotCount); ++i) {
        // a window that is missing shows blanks, but its reels stop
        Value window = windows[i];
        if (int(window.size()) < _setting->reelCount())
            window = Value::list(std::vector<Value>(size_t(_setting->reelCount()), 0));
        const auto result = _bingoHandler->createSpinResult(
            int64_t(_bet), _lines, Value::object({{"result", window}, {"win", wins[i].number()}}));
        const auto chance = _bingoHandler->checkBigBingoChance(_lines, result->reels());
        results.push(result);
        chances.push(chance ? Value(chance) : Value());
    }
    reply.set("resultData", results);
    reply.set("bingoChance", chances);
    _results = results;
    Qel::eventBus().on(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, reply);
}

void SlotGameContext::reels_onComplete() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    const double win = std::exchange(_owed, 0);
    Qel::userData().addToCoin(win);
    setWin(win);
    bus.on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    bus.dispatch(SlotEvent::SHOW_SLOT_BINGO_EFFECT);
    Qel::contextManager().open(ContextName::EFFECT, _results);
}

void SlotGameContext::effect_onComplete() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    _isBusy = false;
    _results = {};
    // an automatic series goes on from here
    bus.dispatch(SlotEvent::SPIN_COMPLETE);
    bus.dispatch(SlotEvent::ROLL_COMPLETE);
}

void SlotGameContext::stop() { Qel::eventBus().dispatch(SlotEvent::STOP_REELS_FORCE); }

}
