#pragma once
#include "base/Result.h"
#include "orvo/engine/net/data/Command.h"

#include <vector>

namespace dunmire {

/// Wraps commands in numbered packets with the session's data, and checks that an answer has the last packet's
/// number.
class Packet {
public:
    static constexpr const char *SN_FIELD = "sn", *TOKEN_FIELD = "token", *SESSION_ID_FIELD = "sid",
                                *ERROR_ID_FIELD = "error", *COMMANDS_FIELD = "cmds";

    void setToken(Value token) { _token = std::move(token); }
    void setSessionId(Value ssid) { _sessionId = std::move(ssid); }
    Value getAuthParam() const; ///< {"ssid", "token"}, the fields of an upload

    size_t length() const { return _cmds.size(); }
    void addCommand(Command command) { _cmds.push_back(std::move(command)); }
    /// Creates the next packet with all waiting commands.
    Value getPacket();

    struct Failure {
        std::string message; ///< empty if the answer is valid
        int id = 0;
    };
    Failure unpack(const Value& data, std::vector<Command>& commands) const;
    void clear();

private:
    Value _token, _sessionId;
    int32_t _sn = 0;
    std::vector<Command> _cmds;
};

}
