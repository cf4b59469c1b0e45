/*
 * Keeps a jackpot meter in step with the bet, the number of machines and the server's answers.
 * JACKPOT_INIT delivers the amounts and opens a second scope with the other listeners, so nothing
 * is shown before there are amounts. Rising values are counted up, while falling ones and changes
 * of bet or machines appear at once. Each value shown goes out on the bus.
 */
#include "views/scene/contexts/casino/module/slots/controller/JackpotLogoModule.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "utils/RoomRules.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"

namespace dunmire {

JackpotLogoModule::JackpotLogoModule() : _open(Qel::scheduler()) {
    whenBusSays(SlotEvent::JACKPOT_INIT, [this](const Value& jackpots) { init(jackpots); });
    _connected.defer([this] { _open.end(); });
}

void JackpotLogoModule::init(const Value& jackpots) {
    // A repeated JACKPOT_INIT starts afresh; without this the listeners would pile up and each
    // event would be handled twice.
    _open.end();
    _jackpot = jackpots;
    bus_onCount(screen().slotCount());
    auto hear = [this](const char* event, std::function<void(const Value&)> call) {
        _open.on(Qel::eventBus(), event, [call = std::move(call)](Event& said) { call(said.data()); });
    };
    hear(SlotEvent::SLOT_COUNT_CHANGE, [this](const Value& count) { bus_onCount(int(count.integer())); });
    hear(SlotEvent::BET_CHANGE, [this](const Value&) { reset(); });
    hear(SlotEvent::SPIN_RESULT, [this](const Value& reply) { bus_onResult(reply); });
    hear(SlotEvent::SPIN_COMPLETE, [this](const Value&) { bus_onComplete(); });
}

// Places count from 1, so place 3 reads entry 2; a place of 0 means that no jackpot applies, and
// the meter shows 0.
double JackpotLogoModule::current() const {
    const Value levels = Qel::gameManager().slotSetting()->bet_level();
    const int place = RoomRules::jackpotPlace(int(levels.size()), screen().slotCount(),
                                              RoomRules::levelOf(levels, screen().bet()));
    return place > 0 ? _jackpot[size_t(place) - 1].number() : 0;
}

void JackpotLogoModule::show(double value) {
    _jackpotValue = value;
    // Turns hundredths into coins: 12345 goes out as 123.45.
    Qel::eventBus().dispatch(SlotEvent::JACKPOT_CHANCE, value * 0.01);
}

void JackpotLogoModule::reset() {
    _open.cancel(std::exchange(_counting, 0));
    show(current());
}

void JackpotLogoModule::update() {
    if (const double value = current(); value > _jackpotValue)
        countTo(value);
    else
        reset();
}

void JackpotLogoModule::countTo(double value) {
    _open.cancel(_counting);
    // Starts from the value now on show, which show() updates at each step, so a count that
    // replaces another continues without a jump.
    _counting = _open.tween(_jackpotValue, value, [this](double now) { show(now); }, {.seconds = 0.5});
}

void JackpotLogoModule::bus_onResult(const Value& reply) {
    // The new amounts are stored at once, but after a win the meter climbs to the amount won and
    // stays off the current one until SPIN_COMPLETE.
    _jackpot = reply["jp"];
    _jackpotResult = reply["jp_result"];
    if (_jackpotResult.isNone())
        update();
    else
        countTo(_jackpotResult.get<double>("jp"));
}

/// After a win the jackpot begins anew, with the amount that the server has sent.
void JackpotLogoModule::bus_onComplete() {
    // Taking the win out of the member makes sure that it is applied once only. With jp_index 2,
    // entry 1 gets the new amount.
    const Value won = std::exchange(_jackpotResult, {});
    const int place = won.get<int>("jp_index");
    if (place > 0 && place <= int(_jackpot.size())) _jackpot.set(size_t(place) - 1, won["new_jp"]);
    update();
}

void JackpotLogoModule::bus_onCount(int count) {
    if (auto* logos = child<Sprite>("jackpot_logo")) {
        for (int i = 1; i <= Qel::gameManager().slotSetting()->slot(); ++i) {
            if (DisplayObject* logo = logos->child("jackpotLogo_" + std::to_string(i)))
                logo->setVisible(i == count);
        }
    }
    reset();
}

}
