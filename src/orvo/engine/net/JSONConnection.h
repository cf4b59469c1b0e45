#pragma once
#include "base/Event.h"
#include "base/Timers.h"
#include "orvo/engine/net/IConnection.h"
#include "orvo/engine/net/data/Packet.h"

#include <map>
#include <string>

namespace dunmire {

class HttpJob;
struct HttpAnswer;

/// The connection to the game server. It collects the commands of a frame, or of the time until the last packet
/// is answered, posts them as one packet, and passes each answer to the service with its number.
///
/// Only one packet is sent at a time. Every failure dispatches an ErrorEvent ("error", "ioError",
/// "securityError"); then nothing is sent until disconnect() and connect(). In debug mode the services answer
/// themselves.
class JSONConnection : public EventDispatcher, public IConnection {
public:
    JSONConnection(std::string gateway, bool debugMode);
    ~JSONConnection() override;

    void connect() override;
    void disconnect() override;
    void initialize(const Value& token, const Value& ssid) override;
    void registerCallback(int cmdId, OnResult onResult, DebugService debugService = {}) override;
    void registerService(Ref<Service> service) override;
    void unregisterService(int cmdId) override;
    Service* getService(int cmdId) const override;
    void call(int cmdId, const Value& data = {}) override;

    bool debugMode() const { return _debugMode; }
    bool isBusy() const { return _isBusy; } ///< commands wait for the next frame or for their answer
    const std::string& gateway() const { return _gateway; }
    Value getAuthParam() const { return _packet.getAuthParam(); }

protected:
    virtual void sendData(const Value& packetData);
    /// Called for an answer without a registered service.
    virtual void noneServiceCallback(int cmdId, int error, const Value& data);

private:
    void start(size_t added);
    void onEnterFrame();
    void stopWaiting();
    void loader_onComplete(HttpAnswer& answer);
    void doDebugService(const Value& packet);
    void doCommandCallback(int cmdId, const Command& command);
    void finish();
    void fail(const std::string& type, const std::string& text, int id = 0);

    const std::string _gateway;
    const bool _debugMode;
    bool _connected = false, _isBusy = false;
    /// Incremented by disconnect(), so that answers and callbacks of an earlier session are ignored
    unsigned _session = 0;
    Packet _packet;
    std::map<int, Ref<Service>> _service;
    Ref<HttpJob> _job;
    unsigned _commands[2] = {}; ///< registrations of its console commands
    TimerScope _timers;
};

}
