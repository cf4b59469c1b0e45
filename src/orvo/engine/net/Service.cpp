/*
 * Matches answers of one server command to the callbacks waiting for them. call() appends an empty
 * entry to _waiting before it sends, onAnswer() fills the newest entries, and answer() takes the
 * oldest.
 */
#include "orvo/engine/net/Service.h"

#include "base/Guard.h"
#include "orvo/engine/net/JSONConnection.h"

namespace dunmire {

void Service::deleteSelf() {
    if (_net) _net->unregisterService(_cmdId);
}

void Service::unregister() {
    removeListeners();
    _waiting.clear();
    _net = {};
}

void Service::call(const Value& args) {
    if (!_net) return;
    _waiting.emplace_back();
    _net->call(_cmdId, args);
}

void Service::onAnswer(const OnAnswer& onAnswer, size_t count) {
    // With three entries waiting and a count of 2, the loop starts at index 1; a count of 5 is cut
    // to 3.
    for (size_t i = _waiting.size() - std::min(count, _waiting.size()); i < _waiting.size(); ++i)
        _waiting[i].push_back(onAnswer);
}

void Service::answer(int error, const Value& data) {
    if (_waiting.empty()) return; // the command was sent from the console
    const auto callbacks = std::move(_waiting.front());
    // The entry leaves the queue before its callbacks run, so a callback can send the command
    // again.
    _waiting.pop_front();
    for (const OnAnswer& callback : callbacks) guarded([&] { callback(error, data); });
}

void Service::onResult(int, const Value&) {}

Value Service::getDebugData(const Value&) { return {}; }

}
