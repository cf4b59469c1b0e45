#pragma once
#include "base/Object.h"

#include <functional>
#include <memory>
#include <string>

namespace dunmire {

/// What a connection tells; each is called from poll().
struct WebSocketEvents {
    std::function<void()> onOpen = {};
    std::function<void(const std::string& text)> onText = {};
    /// Once, and the last call: the error, or empty when one side has closed in good order.
    std::function<void(const std::string& error)> onClose = {};
};

/// A connection that carries text messages. Throwing it away closes it, and nothing is called any more.
class WebSocket : public Object {
public:
    virtual void send(std::string text) = 0; ///< before it is open, the text waits
    virtual void close() = 0;
    virtual bool open() const = 0;
};

/// Connects to "ws:" and "wss:" addresses, trusting whom Http trusts. Connecting again after a loss is the
/// caller's business.
class WebSockets {
public:
    virtual ~WebSockets() = default;
    [[nodiscard]] virtual Ref<WebSocket> connect(const std::string& url, WebSocketEvents events) = 0;
    virtual void poll() = 0;
};

}
