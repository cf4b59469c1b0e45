/*
 * Keeps a Socket.IO session alive over one WebSocket. connect() opens the socket, the server's
 * open packet is answered with a connect packet, and the server's own connect packet then makes
 * the session usable for emit() and onEvent. One timer, renewed by readable packets, watches for
 * silence; when it fires, or the socket closes, lost() drops the socket and plans the next
 * connect().
 */
#include "net/SocketIoClient.h"

#include "base/Log.h"
#include "base/Loose.h"

namespace dunmire {

SocketIoClient::SocketIoClient(WebSockets& sockets, Timers& timers, Setup setup)
    : _sockets(sockets), _setup(std::move(setup)), _pause(_setup.shortestPause), _timers(timers) {}

void SocketIoClient::connect() {
    if (_socket) return;
    if (!_setup.url.starts_with("wss://"))
        return logWarning("Socket.IO needs an address that begins with wss://, not " + _setup.url);
    // Forgets the interval of the previous connection, so that the greeting is measured by the set
    // time-out alone.
    _silence = 0;
    expect(_setup.timeout);
    _socket = _sockets.connect(_setup.url + (_setup.url.ends_with('/') ? "" : "/") + SocketIo::PATH,
                               {.onText = [this](const std::string& text) { socket_onText(text); },
                                .onClose = [this](const std::string&) { lost(); }});
}

/// Sets the time-out for the server's next packet; after it the connection counts as lost.
void SocketIoClient::expect(double milliseconds) {
    // Replaces the earlier timer, so only the latest deadline counts.
    _timers.cancel(_patience);
    _patience = _timers.after(milliseconds, [this] { lost(); });
}

void SocketIoClient::socket_onText(const std::string& text) {
    // Holds a reference because a callback may release the last other one.
    Ref<SocketIoClient> kept(this);
    auto packet = SocketIo::read(text);
    // An unreadable packet returns before the timer is renewed, so it doesn't count as a sign of
    // life.
    if (!packet) return logWarning("Socket.IO: " + packet.error());
    if (_silence > 0) expect(_silence);
    switch (packet->kind) {
    case SocketIo::Kind::open:
        // With a pingInterval of 25000 and a pingTimeout of 20000, 45000 ms of silence are
        // allowed. The value applies from the next packet on; until then the connection time-out
        // keeps running.
        _silence = toNumber(packet->data["pingInterval"]) + toNumber(packet->data["pingTimeout"]);
        _socket->send(SocketIo{.kind = SocketIo::Kind::connect}.write());
        return;
    case SocketIo::Kind::ping: return _socket->send(SocketIo{.kind = SocketIo::Kind::pong}.write());
    case SocketIo::Kind::connect:
        _connected = true;
        _pause = _setup.shortestPause;
        // If the server gave no usable interval, the connection time-out must stop here, or it
        // would end a working session. The negated comparison also covers NaN.
        if (!(_silence > 0)) _timers.cancel(_patience);
        if (_setup.onConnect) _setup.onConnect();
        return;
    case SocketIo::Kind::event:
        if (_connected && _setup.onEvent) _setup.onEvent(packet->name, packet->data);
        return;
    case SocketIo::Kind::close: return lost();
    case SocketIo::Kind::disconnect:
    case SocketIo::Kind::refused: return lost(true);
    case SocketIo::Kind::pong:
    case SocketIo::Kind::other: return;
    }
}

void SocketIoClient::lost(bool forGood) {
    Ref<SocketIoClient> kept(this);
    _timers.end();
    // connect() returns at once while a socket is set, so the planned attempt depends on this.
    _socket = nullptr;
    if (!forGood) {
        _timers.after(_pause, [this] { connect(); });
        // With the default settings the pauses are 1000, 2000, 4000 and then 5000 ms, until a
        // successful connection resets them.
        _pause = std::min(_pause * 2, _setup.longestPause);
    }
    // The reconnection is already planned here, so a close() from within onDisconnect cancels it.
    // A failed attempt that never connected reports nothing.
    if (std::exchange(_connected, false) && _setup.onDisconnect) _setup.onDisconnect();
}

void SocketIoClient::emit(const std::string& name, Value arguments) {
    // Events emitted without a session are dropped, not queued.
    if (_connected) _socket->send(SocketIo::event(name, std::move(arguments)).write());
}

void SocketIoClient::close() {
    _timers.end();
    if (_connected) _socket->send(SocketIo{.kind = SocketIo::Kind::disconnect}.write());
    _connected = false;
    if (_socket) _socket->close();
    _socket = nullptr;
}

}
