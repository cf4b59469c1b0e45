/*
 * Listens on the application's bus and passes what it hears to the social network and the cloud
 * analytics. Most handlers reduce the event's data to a plain detail and hand it to log, which
 * writes to both services. Levels, spins and purchases are followed only after the progress event
 * "initialize" has completed, because their handlers are registered there.
 */
#include "bridges/Analytics.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "app/AnalyticsEvent.h"
#include "base/Json.h"
#include "base/Loose.h"
#include "datas/ItemPack.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "events/UserDataEvent.h"

namespace dunmire {

Analytics::Analytics(CloudAnalytics& cloud) : _cloud(cloud) {
    EventDispatcher& bus = Qel::eventBus();
    bus.on(AnalyticsEvent::ANALYTICS, this, &Analytics::bus_onAnalytics);
    bus.on(AnalyticsEvent::ANALYTICS_ERROR, this, &Analytics::bus_onError);
    bus.on(AnalyticsEvent::PROGRESS_COMPLETE, this, &Analytics::bus_onComplete);
    bus.on(AnalyticsEvent::PROGRESS_FAIL, this, &Analytics::bus_onFail);
    bus.on(ServiceEvent::USER_ID, this, &Analytics::bus_onUserId);
}

// Both services get the same event name. The detail travels as the third argument to the one and
// as "item_name" to the other, while the numeric value stays 0.
void Analytics::log(const std::string& type, const Value& detail) {
    Qel::externalAPI().logFBEvent(type, 0, detail.text());
    _cloud.logEvent(type, Value::object({{"item_name", detail}}));
}

void Analytics::bus_onAnalytics(AnalyticsEvent& event) {
    const Value detail = event.data().isText() ? event.data() : Value();
    const double day = toNumber(detail);
    // The day is read from the text of the event. Day "3" is recorded as "retention3" without a
    // detail, while day "7" is recorded as "retention" with the detail "7".
    if (event.name() != "retention" || day >= 7) return log(event.name(), detail);
    // during the first week after installation each day has an event of its own
    const std::string type = event.name() + detail.text();
    Qel::externalAPI().logFBEvent(type);
    _cloud.logEvent(type, {});
}

void Analytics::bus_onError(AnalyticsEvent& event) {
    const Value& data = event.data();
    // The detail is brought to text whatever the sender attached: the number 404 becomes "404", an
    // object becomes its JSON, and no data stays none.
    log(event.name(), data.isNone()                      ? Value()
                      : data.isText() || data.isNumber() ? Value(toText(data))
                                                         : Value(toJson(data)));
}

void Analytics::bus_onComplete(AnalyticsEvent& event) {
    if (event.name() == "initialize") {
        Qel::userData().on(UserDataEvent::UPDATE_LEVEL, this, &Analytics::user_onLevel);
        Qel::eventBus().on(SlotEvent::SPIN, this, &Analytics::bus_onSpin);
        Qel::eventBus().on(ServiceEvent::PURCHASE_COMPLETE, this, &Analytics::bus_onPurchase);
    }
    log(event.name(), event.data().isText() ? event.data() : Value());
}

void Analytics::bus_onFail(AnalyticsEvent& event) {
    // The failed step goes into the detail, so that all failures share one event name. A step
    // "load" with data 3 gives "load_3", and without data just "load".
    log("progressFail", event.data().isNone() ? event.name() : event.name() + "_" + toText(event.data()));
}

void Analytics::bus_onUserId(Event& event) {
    _cloud.setUserId(event.data().text());
    // The handler removes itself, so only the first user id is passed on.
    Qel::eventBus().off(ServiceEvent::USER_ID, this, &Analytics::bus_onUserId);
}

void Analytics::user_onLevel(Event& event) {
    const int level = event.data().get<int>("current");
    Qel::externalAPI().logFBLevelEvent(level);
    _cloud.logEvent("level_up", Value::object({{"level", level}}));
}

void Analytics::bus_onPurchase(Event& event) {
    const auto* pack = event.data().handle<ItemPack>();
    // Without an item pack there is no price to report. A purchase goes to the social network
    // only, with the pack's price in dollars.
    if (!pack) return;
    Qel::externalAPI().logFBAppPurchaseEvent(pack->product().usd(), "USD", pack->product().id());
}

void Analytics::bus_onSpin(Event& event) {
    const SlotSetting* machine = Qel::gameManager().slotSetting();
    // A spin without a current machine is still recorded, under an empty name.
    const std::string name = machine ? machine->name() : "";
    Qel::externalAPI().logFBEvent(SLOT_SPIN, event.data().number(), name);
    _cloud.logEvent(SLOT_SPIN, Value::object({{"item_name", name}, {"value", event.data()}}));
}

}
