#pragma once
#include "base/SocketIo.h"
#include "base/Timers.h"
#include "platform/WebSocket.h"

#include <functional>

namespace dunmire {

/// A connection to a Socket.IO server. After a loss it reconnects by itself; the pause grows with each failed
/// attempt. It does not reconnect if the server has closed it deliberately.
class SocketIoClient : public Object {
public:
    struct Setup {
        std::string url;        ///< "wss://host:port/"; other schemes are refused
        double timeout = 30000; ///< milliseconds from a connection attempt to the server's greeting
        double shortestPause = 1000, longestPause = 5000;
        std::function<void()> onConnect = {}; ///< also called after each reconnection
        std::function<void(const std::string& name, const Value& arguments)> onEvent = {};
        std::function<void()> onDisconnect = {};
    };
    SocketIoClient(WebSockets& sockets, Timers& timers, Setup setup);

    void connect();
    void emit(const std::string& name, Value arguments);
    /// Closes the connection. No callback is called afterwards.
    void close();

private:
    void socket_onText(const std::string& text);
    void lost(bool forGood = false);
    void expect(double milliseconds);

    WebSockets& _sockets;
    const Setup _setup;
    Ref<WebSocket> _socket;
    bool _connected = false;
    double _pause, _silence = 0; ///< milliseconds; _silence is the time-out for the next packet
    Timers::Id _patience = 0;
    TimerScope _timers;
};

}
