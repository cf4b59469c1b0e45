/*
 * Runs the machines of a slot screen through a round. SPIN shows the opening effects, SPIN_RESULT
 * hands each machine its result and tells it to stop, and the last machine to stop triggers the
 * win effects and ALL_REEL_COMPLETE. The number of machines can change, in which case they move,
 * fade in or fade out, and those fading out stay in a list of their own until they are disposed
 * of. Positions and effect names come from two rows of the layout.
 */
#include "views/scene/contexts/casino/module/slots/SlotsModule.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/BingoChance.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/display/slot/Reels.h"

#include <algorithm>

namespace dunmire {

namespace {

constexpr double CHANGE_SECONDS = 0.5;
const std::vector<int> ANIMATIONS{UIBaseManager::TWEEN, UIBaseManager::CLIP};

struct Place {
    float x, y, scale;
    explicit Place(const Value& row)
        : x(float(row.get<double>("x"))), y(float(row.get<double>("y"))),
          scale(float(row.get<double>("scale", 1))) {}
};

}

// Adds up the payouts of all wins while looking for special symbols; a later special win replaces
// an earlier one. Without one, the sum picks the key: with keys "0", "10" and "50", a payout of 20
// gives "10" and one of 50 gives "50".
std::string slotEffect(const SpinResult* result, const Value& effectSetting, PayTableData& payTable) {
    std::string kind = "line";
    int64_t payout = 0;
    if (!result) return kind;
    for (const auto& win : result->bingos()) {
        payout += win->payout;
        for (const auto& [symbol, name] : {std::pair(payTable.bonusId(), "bonus"),
                                           {payTable.scatterId(), "scatter"},
                                           {payTable.luckyId(), "lucky"},
                                           {payTable.vipJackpotId(), "vip_jp"},
                                           {payTable.jackpotId(), "jp"}}) {
            // A symbol id of 0 means that the table has no such symbol, so it must not match a
            // win.
            if (symbol && symbol == win->winId) {
                kind = name;
                break;
            }
        }
    }
    if (kind != "line" || payout <= 0) return kind;
    int64_t highest = 0;
    for (const auto& [key, children] : effectSetting.entries()) {
        // Keys that are not numbers, such as "bonus", are read as 0 and so cannot raise the
        // highest value.
        const int64_t from = std::atoll(key.c_str());
        if (from <= payout) highest = std::max(highest, from);
    }
    return std::to_string(highest);
}

SlotsModule::SlotsModule()
    : _slotSetting(Qel::getDataRow("ui_slot", "slotSetting")),
      _effectSetting(Qel::getDataRow("ui_slot", "effectSetting")) {
    setCount(1);
    whenBusSays(SlotEvent::SLOT_COUNT_CHANGE, [this](const Value& count) { setCount(int(count.integer())); });
    whenBusSays(SlotEvent::SPIN_RESULT, [this](const Value& reply) { handOut(reply); });
    whenBusSays(SlotEvent::SPIN, [this](const Value&) { spin(); });
}

// The base class goes first: it ends the scope that holds the fades, whose completion would
// otherwise reach into the lists emptied here.
void SlotsModule::dispose() {
    SlotGameModule::dispose();
    for (const Machine& machine : _slots) Qel::uiManager()->disposeInstance(machine.instance);
    for (const auto& instance : _leaving) Qel::uiManager()->disposeInstance(instance);
    _slots.clear();
    _leaving.clear();
}

// --- their places

void SlotsModule::setCount(int count) {
    if (count == int(_slots.size())) return;
    // the layout has no places for this number of machines
    if (count < 1 || count > int(_slotSetting.size())) return screen().setSlotCount(int(_slots.size()));
    // The row at count - 1 holds the places for exactly that many machines: for 3 machines it is
    // row 2, with entries 0 to 2.
    const Value places = _slotSetting[size_t(count) - 1];
    while (int(_slots.size()) > count) {
        // The instance moves to the other list before it leaves this one, so a reference to it is
        // held during the fade and dispose() can still find it.
        _leaving.push_back(_slots.back().instance);
        _slots.pop_back();
        _connected.tween(_leaving.back().get(), {{"alpha", 0}},
                         {.seconds = CHANGE_SECONDS, .onComplete = [this, instance = _leaving.back().get()] {
                              // Looks the instance up again by its address instead of keeping an
                              // index, since other fades may have removed entries in the meantime.
                              const auto found = std::ranges::find(_leaving, instance, &Ref<Sprite>::get);
                              if (found == _leaving.end()) return;
                              Qel::uiManager()->disposeInstance(*found);
                              _leaving.erase(found);
                          }});
    }
    while (int(_slots.size()) < count) _slots.push_back(build(places[_slots.size()]));
    // Runs over old and new machines alike. Old ones glide to their places in the new arrangement,
    // while new ones already stand there and only fade in.
    for (size_t i = 0; i < _slots.size(); ++i) {
        const Place place(places[i]);
        _connected.tween(_slots[i].instance.get(),
                         {{"x", place.x}, {"y", place.y}, {"scaleX", place.scale}, {"scaleY", place.scale}},
                         {.seconds = CHANGE_SECONDS});
        _connected.tween(_slots[i].instance.get(), {{"alpha", 1}}, {.seconds = CHANGE_SECONDS});
    }
}

// Returns a machine that is complete but transparent; setCount fades it in. Children with "effect"
// in their names start hidden, because show() is what reveals them.
SlotsModule::Machine SlotsModule::build(const Value& row) const {
    Machine machine{Qel::uiManager()->createInstance<Sprite>("ui_slot_reels"), make<Reels>()};
    for (const auto& child : machine.instance->children()) {
        if (child->name().find("effect") != std::string::npos) child->setVisible(false);
    }
    machine.instance->child<Sprite>("reels")->add(machine.reels);
    const Place place(row);
    machine.instance->setPosition(place.x, place.y);
    machine.instance->setScale(place.scale);
    machine.instance->setAlpha(0);
    child<Sprite>("slots")->add(machine.instance);
    return machine;
}

// --- a round

void SlotsModule::spin() {
    clearEffects();
    for (const Machine& machine : _slots) {
        if (_effectSetting.has("spin")) show(machine, "spin");
    }
}

void SlotsModule::handOut(const Value& reply) {
    const Value results = reply["resultData"], chances = reply["bingoChance"];
    _spinStartCount = 0;
    // The shorter of the two lists decides, so neither a surplus result nor a machine without one
    // is touched, and the count matches the number of machines told to stop.
    _stopCount = int(std::min(results.size(), _slots.size()));
    for (size_t i = 0; i < size_t(_stopCount); ++i) {
        Reels& reels = *_slots[i].reels;
        // if the answer takes more than a second, SPIN_START has passed, and the stop button appears in the
        // next round only
        reels.on(SlotEvent::SPIN_START, this, &SlotsModule::reels_onStart);
        // The listeners are attached before stop(), so that a machine's stop cannot go by unheard.
        reels.on(SlotEvent::STOP_REEL_COMPLETE, this, &SlotsModule::reels_onStop);
        reels.setResult(Ref<SpinResult>(results[i].handle<SpinResult>()));
        reels.setBingoChance(Ref<BingoChance>(chances[i].handle<BingoChance>()));
        reels.stop();
    }
}

// Takes itself off after one call, so each machine counts once. Only the start that brings the
// count to the number of machines enables the stop button.
void SlotsModule::reels_onStart(Event& event) {
    event.current()->off(SlotEvent::SPIN_START, this, &SlotsModule::reels_onStart);
    if (++_spinStartCount == int(_slots.size())) Qel::eventBus().dispatch(SlotEvent::STOP_BUTTON_ENABLED);
}

void SlotsModule::reels_onStop(Event& event) {
    event.current()->off(SlotEvent::STOP_REEL_COMPLETE, this, &SlotsModule::reels_onStop);
    // With 3 machines the count goes 2, 1, 0, and only the third stop gets past this line.
    if (--_stopCount > 0) return;
    // The effects of the spin are still showing and must go before those of the result appear.
    clearEffects();
    PayTableData& payTable = Qel::gameManager().slotSetting()->payTable();
    for (const Machine& machine : _slots)
        show(machine, slotEffect(machine.reels->result(), _effectSetting, payTable));
    Qel::eventBus().dispatch(SlotEvent::ALL_REEL_COMPLETE);
}

// --- their effects

void SlotsModule::clearEffects() {
    for (const Machine& machine : _slots) {
        for (const auto& child : machine.instance->children()) {
            if (child->name().find("effect") == std::string::npos) continue;
            child->setVisible(false);
            stopMotion(*child);
        }
        Qel::uiManager()->stopActionBuilder(*machine.instance);
    }
}

// Reveals the children that the effect's row names and skips names this machine lacks. The action
// builder is started in either case, limited to tweens and clips.
void SlotsModule::show(const Machine& machine, const std::string& effect) {
    for (const Value& name : _effectSetting[effect].items()) {
        DisplayObject* child = machine.instance->child(name.text());
        if (!child) continue;
        child->setVisible(true);
        startMotion(*child);
    }
    Qel::uiManager()->startActionBuilder(*machine.instance, ANIMATIONS);
}

// --- scenery

ScenesModule::ScenesModule() { startScenery(&root()); }

// Stops what the constructor started, while the root still exists.
void ScenesModule::dispose() {
    stopScenery(&root());
    SlotGameModule::dispose();
}

}
