#include "base/Redact.h"

#include "base/Loose.h"

namespace dunmire {

namespace {

/// Names of secret fields: tokens, passwords, gift tokens (anyone who reads one can redeem the gift), links
/// that contain tokens, and proofs of purchase.
bool secret(std::string_view name) {
    static constexpr std::string_view NAMES[] = {"password",   "fan_gift",          "share_gift",
                                                 "signature",  "notification_gift", "al_applink_data",
                                                 "signedData", "target_url",        "receipt"};
    return std::ranges::find(NAMES, name) != std::end(NAMES) || name.find("token") != name.npos ||
           name.find("Token") != name.npos;
}

/// Removes secrets whose field name is harmless: the "id" of a login, and "data" of gift commands, which is a
/// gift token.
void redactRecord(Value& record) {
    constexpr int LOGIN = 1, GIFTS[] = {21, 22, 23, 29};
    if (!record.has("cid")) return;
    const int command = toInt32(record["cid"]);
    Value data = record["data"];
    if (command == LOGIN && data.isObject()) data.remove("id");
    if (std::ranges::find(GIFTS, command) != std::end(GIFTS) && data.isText()) record.remove("data");
}

/// Masks secret values in "name=value" pairs, as in the query of an address.
std::string redactPairs(std::string_view text) {
    std::string out;
    for (size_t equals; (equals = text.find('=')) != text.npos;) {
        const size_t before = text.substr(0, equals).find_last_of("?&/ \"'");
        const size_t name = before == text.npos ? 0 : before + 1;
        out += text.substr(0, equals + 1);
        const bool masked = secret(text.substr(name, equals - name));
        text.remove_prefix(equals + 1);
        if (!masked) continue;
        out += "***";
        text.remove_prefix(std::min(text.find_first_of("& \"'"), text.size()));
    }
    return out.append(text);
}

}

Value redact(const Value& value) {
    if (value.isList()) {
        Value copy = Value::list();
        for (const Value& item : value.items()) copy.push(redact(item));
        return copy;
    }
    // a record may be JSON text inside another record
    if (value.text().starts_with('{')) return redactText(value.text());
    if (!value.isObject()) return value;
    Value copy = Value::object();
    for (const auto& [key, member] : value.entries()) {
        if (!secret(key)) copy.set(key, redact(member));
    }
    redactRecord(copy);
    return copy;
}

std::string redactText(std::string_view text) {
    // only a login contains a password; its "id" identifies the player and is masked, too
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
            // in JSON inside a JSON string, the opening and the closing quote have equally many backslashes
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
    return redactPairs(out);
}

}
