#include "base/Redact.h"

#include "base/Loose.h"

namespace dunmire {

namespace {

/// Tokens of every kind; and the tokens of gifts, which whoever reads them could redeem.
bool secret(std::string_view name) {
    return name == "password" || name.find("token") != name.npos || name.find("Token") != name.npos ||
           name == "fan_gift" || name == "share_gift" || name == "notification_gift";
}

/// A login by social network (2) or by Google (3) carries the access token as its id. Records hold the
/// command's number, so that other commands keep their ids.
bool tokenLogin(const Value& record) {
    const Value& data = record["data"];
    double type = toNumber(data["type"]);
    return data.isObject() && toNumber(record["cid"]) == 1 && (type == 2 || type == 3);
}

}

Value redact(const Value& value) {
    if (value.isList()) {
        Value copy = Value::list();
        for (const Value& item : value.items()) copy.push(redact(item));
        return copy;
    }
    if (!value.isObject()) return value;
    Value copy = Value::object();
    for (const auto& [key, member] : value.entries()) {
        if (!secret(key)) copy.set(key, redact(member));
    }
    if (tokenLogin(value)) {
        Value data = copy["data"];
        data.remove("id");
    }
    return copy;
}

std::string redactText(std::string_view text) {
    // a record with a password is a login, whose "id" can be an access token
    const bool login = text.find("password\"") != text.npos || text.find("password\\\"") != text.npos;
    std::string out;
    while (true) {
        size_t quote = text.find('"');
        if (quote == text.npos) break;
        out += text.substr(0, quote + 1);
        text.remove_prefix(quote + 1);

        size_t end = text.find_first_of("\\\"");
        std::string_view name = text.substr(0, end);
        if (!secret(name) && !(login && name == "id")) continue;
        size_t colon = text.find_first_not_of(" \t\r\n\\\"", name.size());
        if (colon == text.npos || text[colon] != ':') continue;
        size_t value = std::min(text.find_first_not_of(" \t\r\n", colon + 1), text.size());
        size_t rest = text.find_first_of(",}] \t\r\n", value);
        if (size_t open = text.find_first_not_of('\\', value); open != text.npos && text[open] == '"') {
            // in a text inside a text, the marks at both ends have the same number of backslashes before them
            size_t slashes = open - value, run = 0;
            for (rest = open + 1; rest < text.size() && (text[rest] != '"' || run > slashes); ++rest)
                run = text[rest] == '\\' ? run + 1 : 0;
            ++rest;
        }
        out += text.substr(0, value);
        out += "***";
        text.remove_prefix(std::min(rest, text.size()));
    }
    out += text;
    return out;
}

}
