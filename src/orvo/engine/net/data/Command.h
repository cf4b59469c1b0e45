/*
 * Wraps one record of a packet, with the same field names for a request and its answer; the record
 * is stored as given, and Packet::unpack() makes sure that it is an object before it creates a
 * command.
 */
#pragma once
#include "base/Loose.h"

namespace dunmire {

/// A command in a packet, or its answer.
class Command {
public:
    static constexpr const char *COMMAND_FIELD = "cid", *ERROR_FIELD = "error", *DATA_FIELD = "data";

    static Command pack(int cmdId, const Value& data) {
        return unpack(Value::object({{COMMAND_FIELD, cmdId}, {DATA_FIELD, data}}));
    }
    static Command unpack(Value record) { return Command(std::move(record)); }

    int cmdId() const { return toInt32(_record[COMMAND_FIELD]); }
    int error() const { return toInt32(_record[ERROR_FIELD]); }
    const Value& data() const { return _record[DATA_FIELD]; }
    const Value& record() const { return _record; }

private:
    explicit Command(Value record) : _record(std::move(record)) {}
    Value _record;
};

}
