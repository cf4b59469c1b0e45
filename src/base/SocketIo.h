#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// A packet of Socket.IO (protocol revision 5 on Engine.IO revision 4) as WebSocket text. Only the namespace
/// "/" is supported, without acknowledgements and binary data.
///
/// A client connects to the server's address followed by PATH and receives `open`. It sends `connect` and
/// receives `connect`; then both sides send events. The client answers each `ping` with a `pong`. If no ping
/// comes for pingInterval + pingTimeout, the client may treat the connection as lost.
struct SocketIo {
    static constexpr const char* PATH = "socket.io/?EIO=4&transport=websocket";

    enum class Kind {
        open,  ///< data: {"pingInterval", "pingTimeout"} in milliseconds, "sid" and more
        close, ///< closes the whole connection
        ping,
        pong,
        connect,    ///< data from the server: {"sid"}
        disconnect, ///< leaves the namespace
        refused,    ///< the server's answer to a connect that it rejects; data: {"message"}
        event,      ///< name, and data with the list of arguments
        other       ///< unsupported packet, to be ignored
    };

    Kind kind = Kind::other;
    std::string name = {};
    Value data = {};

    static SocketIo event(std::string name, Value arguments) {
        return {.kind = Kind::event, .name = std::move(name), .data = std::move(arguments)};
    }

    static Result<SocketIo> read(std::string_view text);
    std::string write() const;
};

}
