/*
 * Wraps one JSONConnection, which sends the commands, and turns its failures into a single end of
 * the connection. Between connect() and disconnect() the three failure events lead to
 * connection_onError(), which disconnects first and then calls onReplaced or, through fail(),
 * onError. The service getters in the header go through registered() and add(), so the services
 * are held by the JSONConnection.
 */
#include "net/SlotConnection.h"

#include "base/Log.h"
#include "base/Redact.h"
#include "definition/PacketError.h"
#include "orvo/engine/EngineEvents.h"
#include "orvo/engine/net/JSONConnection.h"

namespace dunmire {

// connect() and disconnect() both loop over this list, so each listener that is added is also
// removed.
static constexpr const char* FAILURES[] = {"error", "ioError", "securityError"};

SlotConnection::SlotConnection(const Setup& setup, ServiceSurroundings surroundings)
    : _protocol(setup.protocol), _surroundings(std::move(surroundings)),
      _jsonConnection(make<JSONConnection>(setup.protocol + setup.gateway, setup.debugMode)) {}

SlotConnection::~SlotConnection() { disconnect(); }

void SlotConnection::connect() {
    // A second call while connected returns here; otherwise the listeners would be added twice.
    if (std::exchange(_isConnected, true)) return;
    _jsonConnection->connect();
    for (const char* failure : FAILURES)
        _jsonConnection->on(failure, this, &SlotConnection::connection_onError);
}

void SlotConnection::disconnect() {
    _isConnected = false;
    _jsonConnection->disconnect();
    for (const char* failure : FAILURES)
        _jsonConnection->off(failure, this, &SlotConnection::connection_onError);
}

void SlotConnection::fail(const std::string& text) {
    disconnect();
    // The callback is copied because it may replace onError while it runs.
    if (auto tell = onError) tell(text);
}

void SlotConnection::connection_onError(ErrorEvent& event) {
    logError(fmt::format("Error:{}, msg = {}", event.id, redactText(event.text)));
    // Without an onReplaced callback, even a replaced session ends as an ordinary failure.
    if (event.id != SESSION_REPLACED || !onReplaced) return fail(event.text);
    disconnect();
    onReplaced();
}

void SlotConnection::initialize(const std::string& token, const std::string& ssid) {
    auto orNone = [](const std::string& text) { return text.empty() ? Value() : Value(text); };
    _jsonConnection->initialize(orNone(token), orNone(ssid));
}

Value SlotConnection::getAuthParam() const { return _jsonConnection->getAuthParam(); }
bool SlotConnection::isBusy() const { return _jsonConnection->isBusy(); }
bool SlotConnection::debugMode() const { return _jsonConnection->debugMode(); }
// service() in the header casts the result to the type that belongs to the id without checking it,
// so an id must only ever be registered with that type.
Service* SlotConnection::registered(int cmdId) const { return _jsonConnection->getService(cmdId); }
void SlotConnection::add(Ref<Service> service) { _jsonConnection->registerService(std::move(service)); }

}
