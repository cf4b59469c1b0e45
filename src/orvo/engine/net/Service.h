#pragma once
#include "base/Event.h"

#include <deque>
#include <functional>

namespace dunmire {

class JSONConnection;

/// One command of the server: sends it and dispatches its answer as an event. unregisterService() and
/// disconnect() remove all listeners.
class Service : public EventDispatcher {
public:
    int cmdId() const { return _cmdId; }
    using OnAnswer = std::function<void(int error, const Value& data)>;
    /// Calls back with the answers to the last sent commands, as many as given, before their events are
    /// dispatched. Use it for whatever must happen only once, such as booking coins: the event also reaches
    /// listeners that wait for a later command.
    void onAnswer(const OnAnswer& onAnswer, size_t count = 1);
    /// Unregisters a service that answers only one request, so that the next use starts without old listeners.
    virtual void deleteSelf();
    virtual void onResult(int error, const Value& data);
    /// The answer in debug mode, in place of the server's: {"error", "data"}, or an empty value for no answer.
    virtual Value getDebugData(const Value& data);

protected:
    explicit Service(int cmdId) : _cmdId(cmdId) {}
    /// Sends the command. Does nothing if the service isn't registered.
    virtual void call(const Value& args = 0);

private:
    friend class JSONConnection;
    void unregister();
    void answer(int error, const Value& data);
    const int _cmdId;
    /// The callbacks of each unanswered command; the server answers in the same order
    std::deque<std::vector<OnAnswer>> _waiting;
    WeakRef<JSONConnection> _net;
};

}
