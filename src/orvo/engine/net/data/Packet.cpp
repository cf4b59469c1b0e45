/*
 * Numbers outgoing packets and compares an answer with the last number. getPacket() raises _sn and
 * empties the command list, so after each call unpack() accepts just the answer to that newest
 * packet.
 */
#include "orvo/engine/net/data/Packet.h"

#include "base/Loose.h"

namespace dunmire {

Value Packet::getAuthParam() const { return Value::object({{"ssid", _sessionId}, {"token", _token}}); }

Value Packet::getPacket() {
    Value commands = Value::list();
    for (const Command& command : std::exchange(_cmds, {})) commands.push(command.record());
    return Value::object(
        {{SN_FIELD, ++_sn}, {TOKEN_FIELD, _token}, {SESSION_ID_FIELD, _sessionId}, {COMMANDS_FIELD, commands}});
}

Packet::Failure Packet::unpack(const Value& data, std::vector<Command>& commands) const {
    if (!data.isObject()) return {"the answer is not a packet", 0};
    // A missing number is refused separately, since a loose conversion could turn it into 0, the
    // value of _sn before the first packet.
    if (toNumber(data[SN_FIELD]) != _sn || data[SN_FIELD].isNone())
        return {fmt::format("sn is error , must is = {} , but = {}", _sn, toText(data[SN_FIELD])), 1};
    if (const int error = toInt32(data[ERROR_ID_FIELD]))
        return {fmt::format("packet error = {}", error), error};
    for (const Value& record : data[COMMANDS_FIELD].items()) {
        if (!record.isObject()) return {"an entry of \"cmds\" is not a command", 0};
        // Commands before a bad entry stay in the list, so the caller must look at the failure
        // first.
        commands.push_back(Command::unpack(record));
    }
    return {};
}

void Packet::clear() {
    _token = _sessionId = {};
    _sn = 0;
    _cmds.clear();
}

}
