#pragma once
#include "base/Object.h"

#include <functional>
#include <memory>
#include <string>

namespace dunmire {

/// Callbacks of a connection, called from WebSockets::poll().
struct WebSocketEvents {
    std::function<void()> onOpen = {};
    std::function<void(const std::string& text)> onText = {};
    /// The last callback, called once: with the error, or an empty text if the connection was closed properly.
    std::function<void(const std::string& error)> onClose = {};
};

/// A connection for text messages. Releasing it closes the connection; its callbacks are not called any more.
class WebSocket : public Object {
public:
    virtual void send(std::string text) = 0; ///< before the connection is open, the text waits
    virtual void close() = 0;
    virtual bool open() const = 0;
};

/// Connects to "ws:" and "wss:" URLs; trusts the same certificates as Http. It never reconnects by itself.
class WebSockets {
public:
    virtual ~WebSockets() = default;
    [[nodiscard]] virtual Ref<WebSocket> connect(const std::string& url, WebSocketEvents events) = 0;
    virtual void poll() = 0;
};

}
