/*
 * Builds a bingo hall's screen from layout data and runs its rounds on one stake for all machines.
 * The constructor creates the child contexts, onCreated() the modules, and onOpened() sets the
 * opening stake; after that the parts talk mostly through the event bus. spin() takes the stake at
 * once, results_onCome() passes the answer on, reels_onComplete() pays and opens the effect layer,
 * and effect_onComplete() frees the screen for the next round. The handlers for resting reels and
 * finished effects are registered just before they are needed and remove themselves when they run,
 * so each serves one round.
 */
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/BingoChance.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "utils/BingoHandler.h"
#include "utils/RoomRules.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/module/ISlotGameModule.h"
#include "views/scene/contexts/casino/module/slots/controller/SpinAndAutoButtonModule.h"
#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/BingoEffectContext.h"

#include <algorithm>

namespace dunmire {

namespace {

constexpr const char* LAYOUTS = "ui_slot";

// The constructor registers these fonts and dispose() unregisters them, so both must read the same
// list.
Value hallFonts() { return Qel::getData(LAYOUTS)["registerBitmapFont"]; }

}

SlotGameContext::SlotGameContext() : RoomScreen("ui_slot_game") {
    if (!hallFonts().isNone()) Qel::uiManager()->registerBitmapFontByNames(hallFonts());
    for (const Value& kind : Qel::getData(LAYOUTS)["actionType"].items())
        _actionType.push_back(int(kind.integer()));
    // A background table of its own takes precedence over the row in the shared layout; with
    // neither, no background is added here.
    if (Qel::hasData("ui_background"))
        addContext(ContextName::BACKGROUND, make<ScenesContext>("ui_background"));
    else if (Qel::hasDataRow(LAYOUTS, ContextName::BACKGROUND))
        addContext(ContextName::BACKGROUND, make<ScenesContext>(LAYOUTS, ContextName::BACKGROUND));
    for (const Value& row : Qel::getDataRow(LAYOUTS, "createContexts").items()) {
        Ref<Context> context(dynamic_cast<Context*>(ORVO::create(row["_class"].text()).get()));
        if (!context) throw std::runtime_error("unknown class of a screen: " + row["_class"].text());
        addContext(row["name"].text(), context);
    }
    // The effect layer goes to the global context manager, where reels_onComplete() opens it by
    // name.
    Qel::contextManager().addContext(ContextName::EFFECT, make<BingoEffectContext>());
}

SlotGameContext::~SlotGameContext() = default;

void SlotGameContext::onCreated() {
    placeBar(); // before the modules are made, because they remember the places of their parts
    for (const Value& row : Qel::getDataRow(LAYOUTS, "createModules").items()) {
        Ref<Object> made = ORVO::create(row["_class"].text());
        auto* module = dynamic_cast<ISlotGameModule*>(made.get());
        if (!module) throw std::runtime_error("unknown class of a module: " + row["_class"].text());
        // The map keeps the module alive, and module() finds it under this name.
        _slotModules[row["name"].text()] = made;
        if (row.has("data")) module->setData(row["data"]);
    }
}

// Returns null if the layout names no such module, so callers must check.
ISlotGameModule* SlotGameContext::module(std::string_view name) const {
    const auto found = _slotModules.find(name);
    return found == _slotModules.end() ? nullptr : dynamic_cast<ISlotGameModule*>(found->second.get());
}

/// Moves the control bar to the bottom of the screen. The bar is everything in the layout from "buttonbg" on.
void SlotGameContext::placeBar() {
    Sprite* layout = root();
    const int first = layout ? layout->indexOf(layout->child("buttonbg")) : -1;
    if (first < 0) return;
    const float bottom =
        Qel::uiManager()->topLayer().globalToLocal({0, Engine::current().stage().stageHeight()}).y;
    // Never negative: on a stage shorter than the layout the bar keeps its place.
    const float drop = std::max(0.f, bottom - float(Qel::uiManager()->height()));
    // The bar already stands _barDrop lower, so it moves only by the difference and repeated calls
    // don't add up. If the drop was 60 and is now 40, each part moves up by 20.
    for (size_t i = size_t(first); i < layout->childCount(); ++i)
        layout->child(i)->setY(layout->child(i)->y() + drop - _barDrop);
    _barDrop = drop;
}

void SlotGameContext::setAlign(const std::string& align) {
    RoomScreen::setAlign(align);
    placeBar();
}

// --- coming and going

void SlotGameContext::onOpened() {
    _barEnds.fit(*root());
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { _barEnds.fit(*root()); });
    enter();
    // if the screen opens again, as after the collections, bet and machines are as the player has left them
    if (!_args.isNone()) {
        // openingStake() counts all lines while the bet is per line: a stake of 500 gives 100 on
        // each of the 5 lines, which is then matched to a level. Without levels _betIndex stays as
        // it is.
        if (const Value levels = _setting->bet_level(); !levels.empty()) {
            const double bet = RoomRules::openingStake(Qel::userData().coin) / LINES;
            _betIndex = RoomRules::levelOf(levels, double(RoomRules::betLevel(levels, bet)));
        }
        // Does nothing while the bet ladder is empty, so setMaxBet() must have run before.
        setBetIndex(_betIndex);
        setLine(LINES);
        setSlotCount(1);
        setWin(0);
        const Value jackpots = _args["data"]["jp"];
        Qel::eventBus().dispatch(SlotEvent::JACKPOT_INIT, jackpots.isList() ? jackpots : Value::list());
    }
    serveForceStop(root()->child("forceStopButton"), shown, [this] { stopForce(); });
    // Comes last, so that listeners find bet, lines and machines already set.
    Qel::eventBus().dispatch(SlotEvent::OPEN_SLOT);
}

void SlotGameContext::dispose(const Value& args) {
    EventDispatcher& bus = Qel::eventBus();
    // The screen may go in the middle of a round, while one of these handlers still waits for its
    // event.
    bus.off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    bus.off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    if (!hallFonts().isNone()) Qel::uiManager()->unregisterBitmapFontByNames(hallFonts());
    for (const auto& [name, made] : _slotModules) dynamic_cast<ISlotGameModule&>(*made).dispose();
    _slotModules.clear();
    RoomScreen::dispose(args);
}

// --- what is played for

void SlotGameContext::setMaxBet(int64_t value) {
    _maxBet = value;
    _betArray.clear();
    for (const Value& level : _setting->bet_level().items()) _betArray.push_back(int64_t(level.number()));
    // Fixed levels take the place of the computed ladder, and the present bet is left alone.
    if (!_betArray.empty()) return;
    _betArray = roomBetLadder(_maxBet, BET_COUNT, MIN_BET);
    // A full ladder keeps the player's position and announces the new amount there. A shorter one
    // leaves the bet unchanged.
    if (int(_betArray.size()) == BET_COUNT) setBetIndex(_betIndex);
}

void SlotGameContext::setBetIndex(int value) {
    const int count = int(_betArray.size());
    if (count == 0) return;
    // Values beyond an end jump to the opposite end, however far off they are: with 16 steps, -1
    // gives 15, and 16 or 20 gives 0. betMax() uses -1 to reach the last step.
    _betIndex = value < 0 ? count - 1 : value >= count ? 0 : value;
    setBet(double(_betArray[size_t(_betIndex)]));
}

void SlotGameContext::setBet(double value) {
    const Value levels = _setting->bet_level();
    // The bet may differ from `value` if the machine has levels, so the events send what was
    // really set.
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
    // The limit is at least 1, so a single machine is accepted even if slot() is 0.
    if (value <= 0 || value > std::max(1, _setting->slot()) || _isBusy) return;
    _slotCount = value;
    Qel::eventBus().dispatch(SlotEvent::SLOT_COUNT_CHANGE, _slotCount);
    Qel::eventBus().dispatch(SlotEvent::TOTAL_BET_CHANGE, totalBet());
}

// Changes only the win that is shown; reels_onComplete() credits the coins separately.
void SlotGameContext::setWin(double value) {
    _win = value;
    Qel::eventBus().dispatch(SlotEvent::SHOW_TOTAL_WIN, _win);
}

void SlotGameContext::betMax() {
    setBetIndex(-1);
    spin();
}

// The button module holds the count of automatic spins; without that module there are none.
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
    if (_isBusy || !isInReach()) return;
    // Computed once, so that the check, the payment, the experience and the event agree. A stake
    // of 500 costs 500 coins and adds 500 experience.
    const double total = totalBet();
    if (Qel::userData().coin < total) return Qel::eventBus().dispatch(SlotEvent::MONEY_NOT_ENOUGH);
    ask();
    Qel::userData().addToCoin(-total);
    Qel::userData().setExp(Qel::userData().exp() + total);
    Qel::soundManager().play(_setting->sound_spin());
    Qel::eventBus().dispatch(SlotEvent::SPIN, total);
}

void SlotGameContext::results_onCome(const Value& reply) {
    _results = reply["resultData"];
    Value chances = Value::list();
    for (const Value& result : _results.items()) {
        const auto chance = _bingoHandler->checkBigBingoChance(_lines, result.handle<SpinResult>()->reels());
        // A machine without a chance gets an empty entry, so that the index still names the
        // machine: a chance on the second of three gives empty, chance, empty.
        chances.push(chance ? Value(chance) : Value());
    }
    Value(reply).set("bingoChance", chances);
    // Registered before the result goes out, so that reels coming to rest during the dispatch are
    // not missed.
    Qel::eventBus().on(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, reply);
}

void SlotGameContext::reels_onComplete() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotGameContext::reels_onComplete);
    const double win = collect();
    Qel::userData().addToCoin(win);
    setWin(win);
    // Registered before the effect layer opens, because a celebration with nothing to show could
    // end at once.
    bus.on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    bus.dispatch(SlotEvent::SHOW_SLOT_BINGO_EFFECT);
    Qel::contextManager().open(ContextName::EFFECT, _results);
}

void SlotGameContext::effect_onComplete() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &SlotGameContext::effect_onComplete);
    // Reset before the events, because spin() refuses to start while _isBusy is set, and clearing
    // _results afterwards could hit the next round.
    _isBusy = false;
    _results = {};
    // SPIN_COMPLETE starts the next automatic spin
    bus.dispatch(SlotEvent::SPIN_COMPLETE);
    // Listeners of this event may already find the next automatic spin running.
    bus.dispatch(SlotEvent::ROLL_COMPLETE);
}

// Only asks the reels to stop; the round is still paid through reels_onComplete().
void SlotGameContext::stop() { Qel::eventBus().dispatch(SlotEvent::STOP_REELS_FORCE); }

}
