#pragma once
#include "base/Value.h"

#include <functional>

namespace dunmire {

class Service;

/// Sends commands to a server by number, and passes the answers to the registered services.
class IConnection {
public:
    virtual void connect() = 0;
    virtual void disconnect() = 0;
    /// Sets the session that all later packets contain; empty values mean no session.
    virtual void initialize(const Value& token, const Value& ssid) = 0;

    using OnResult = std::function<void(int error, const Value& data)>;
    using DebugService = std::function<Value(const Value& data)>;
    virtual void registerCallback(int cmdId, OnResult onResult, DebugService debugService = {}) = 0;
    virtual void registerService(Ref<Service> service) = 0;
    virtual void unregisterService(int cmdId) = 0;
    virtual Service* getService(int cmdId) const = 0;
    virtual void call(int cmdId, const Value& data = {}) = 0;

protected:
    ~IConnection() = default;
};

}
