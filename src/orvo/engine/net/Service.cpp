#include "orvo/engine/net/Service.h"

#include "orvo/engine/net/JSONConnection.h"

namespace dunmire {

void Service::deleteSelf() {
    if (_net) _net->unregisterService(_cmdId);
}

void Service::unregister() {
    removeListeners();
    _net = {};
}

void Service::call(const Value& args) {
    if (_net) _net->call(_cmdId, args);
}

void Service::onResult(int, const Value&) {}

Value Service::getDebugData(const Value&) { return {}; }

}
