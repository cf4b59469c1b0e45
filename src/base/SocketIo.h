#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// The texts by which Socket.IO sides talk over a WebSocket: revision 5 of its protocol, on revision 4 of
/// Engine.IO. For the namespace "/" alone, without acknowledgements and binary data.
///
/// A client connects to the server's address with PATH behind it and hears `open`; it sends `connect` and
/// hears `connect`; from then on both send events. The client answers each `ping` with a `pong`, and may give
/// the server up when none has come for pingInterval and pingTimeout together.
struct SocketIo {
    static constexpr const char* PATH = "socket.io/?EIO=4&transport=websocket";

    enum class Kind {
        open,  ///< data: {"pingInterval", "pingTimeout"} in milliseconds, "sid" and more
        close, ///< of the whole connection
        ping,
        pong,
        connect,    ///< data from a server: {"sid"}
        disconnect, ///< from the namespace
        refused,    ///< instead of the server's connect; data: {"message"}
        event,      ///< name and data, the list of its arguments
        other       ///< nothing that is of interest here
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
