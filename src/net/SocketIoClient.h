#pragma once
#include "base/SocketIo.h"
#include "base/Timers.h"
#include "platform/WebSocket.h"

#include <functional>

namespace dunmire {

/// A connection to a Socket.IO server that comes back by itself when it is lost, after a pause that grows with
/// each attempt in vain. Only a server that has said goodbye to this client is left alone.
class SocketIoClient : public Object {
public:
    struct Setup {
        std::string url;        ///< "wss://host:port/": nothing else is connected to
        double timeout = 30000; ///< milliseconds from an attempt to the server's greeting
        double shortestPause = 1000, longestPause = 5000;
        std::function<void()> onConnect = {}; ///< also after each return
        std::function<void(const std::string& name, const Value& arguments)> onEvent = {};
        std::function<void()> onDisconnect = {};
    };
    SocketIoClient(WebSockets& sockets, Timers& timers, Setup setup);

    void connect();
    void emit(const std::string& name, Value arguments);
    /// Nothing is called any more.
    void close();

private:
    void socket_onText(const std::string& text);
    void lost(bool forGood = false);
    void expect(double milliseconds);

    WebSockets& _sockets;
    const Setup _setup;
    Ref<WebSocket> _socket;
    bool _connected = false;
    double _pause, _silence = 0; ///< the longest that a living server is silent
    Timers::Id _patience = 0;
    TimerScope _timers;
};

}
