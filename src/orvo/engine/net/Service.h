#pragma once
#include "base/Event.h"

#include <deque>
#include <functional>

namespace dunmire {

class JSONConnection;

/// One command of the server: sends it, and turns each answer into an event. When the connection lets it go,
/// all who listen to it are forgotten.
class Service : public EventDispatcher {
public:
    int cmdId() const { return _cmdId; }
    using OnAnswer = std::function<void(int error, const Value& data)>;
    /// Calls back with the answer to the command that was sent last, before the event. An event reaches all who
    /// listen by then, also for an earlier command; this is for what may be booked once only.
    void onAnswer(OnAnswer onAnswer);
    /// For a service that answers one request only: the next use begins with a new one, without old listeners.
    virtual void deleteSelf();
    virtual void onResult(int error, const Value& data);
    /// Answers in place of the server when there is none: {"error", "data"}, or none for no answer.
    virtual Value getDebugData(const Value& data);

protected:
    explicit Service(int cmdId) : _cmdId(cmdId) {}
    /// Queues nothing while the service isn't registered.
    virtual void call(const Value& args = 0);

private:
    friend class JSONConnection;
    void unregister();
    void answer(int error, const Value& data);
    const int _cmdId;
    std::deque<std::vector<OnAnswer>> _waiting; ///< for each command under way; the server answers in order
    WeakRef<JSONConnection> _net;
};

}
