#include "base/SocketIo.h"

#include "base/Json.h"

#include <algorithm>

namespace dunmire {

namespace {

using Kind = SocketIo::Kind;

struct Prefix {
    Kind kind;
    std::string_view text;
};
/// An Engine.IO packet of type 4 contains a Socket.IO packet, so its prefix has two digits.
constexpr Prefix PREFIXES[] = {{Kind::open, "0"},   {Kind::close, "1"},    {Kind::ping, "2"},
                               {Kind::pong, "3"},   {Kind::connect, "40"}, {Kind::disconnect, "41"},
                               {Kind::event, "42"}, {Kind::refused, "44"}};

}

Result<SocketIo> SocketIo::read(std::string_view text) {
    const size_t size = text.starts_with('4') ? 2 : 1;
    auto prefix = std::ranges::find(PREFIXES, text.substr(0, size), &Prefix::text);
    if (prefix == std::end(PREFIXES)) return SocketIo{};

    SocketIo packet{.kind = prefix->kind};
    text.remove_prefix(size);
    if (text.starts_with('/')) return SocketIo{}; // the packet belongs to another namespace
    // a ping may contain the text "probe", which is ignored
    if (packet.kind == Kind::ping || packet.kind == Kind::pong) return packet;
    if (text.empty() && packet.kind != Kind::event) return packet;
    // skip the acknowledgement id, because acknowledgements are not supported
    text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));
    auto data = parseJson(text);
    if (!data) return Error{data.error()};
    packet.data = std::move(*data);
    if (packet.kind != Kind::event) return packet;
    if (!packet.data[0].isText()) return Error{"a Socket.IO event has no name"};
    packet.name = packet.data[0].text();
    packet.data.removeAt(0);
    return packet;
}

std::string SocketIo::write() const {
    auto prefix = std::ranges::find(PREFIXES, kind, &Prefix::kind);
    if (prefix == std::end(PREFIXES)) return "6"; // unknown kind: send a noop packet
    std::string text(prefix->text);
    if (kind != Kind::event) return data.isNone() ? text : text + toJson(data);
    Value list = Value::list({name});
    for (const Value& argument : data.items()) list.push(argument);
    return text + toJson(list);
}

}
