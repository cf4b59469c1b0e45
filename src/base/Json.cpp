/*
 * Converts JSON text to a Value tree and back, with one recursive function for each direction.
 * Reading goes through simdjson's DOM, which lives only as long as the parser in parseJson(), so
 * the whole tree is converted before that returns. Writing appends to one string that all levels
 * share, and toJson() checks its encoding once at the end.
 */
#include "base/Json.h"

#include "base/Loose.h"
#include "base/Utf8.h"

#include <simdjson.h>

namespace dunmire {

namespace {

Value convert(simdjson::dom::element element) {
    switch (element.type()) {
    case simdjson::dom::element_type::OBJECT: {
        Value object = Value::object();
        for (auto [key, value] : simdjson::dom::object(element)) object.set(key, convert(value));
        return object;
    }
    case simdjson::dom::element_type::ARRAY: {
        simdjson::dom::array items = element;
        std::vector<Value> list;
        list.reserve(items.size());
        for (auto item : items) list.push_back(convert(item));
        return Value::list(std::move(list));
    }
    case simdjson::dom::element_type::STRING: return std::string_view(element);
    case simdjson::dom::element_type::BOOL: return bool(element);
    case simdjson::dom::element_type::INT64: return int64_t(element);
    // simdjson uses this type only for whole numbers too large for int64_t, from
    // 9223372036854775808 up.
    case simdjson::dom::element_type::UINT64: return uint64_t(element);
    case simdjson::dom::element_type::DOUBLE: return double(element);
    case simdjson::dom::element_type::NULL_VALUE: break;
    }
    // JSON null becomes the empty Value, which write() turns back into null.
    return {};
}

void writeText(std::string& out, std::string_view text) {
    out += '"';
    for (char c : text) {
        switch (c) {
        case '"': out += "\\\""; break;
        case '\\': out += "\\\\"; break;
        case '\n': out += "\\n"; break;
        case '\r': out += "\\r"; break;
        case '\t': out += "\\t"; break;
        default:
            // The cast matters where char is signed: the bytes of UTF-8 sequences would be
            // negative and be escaped as control characters.
            if (static_cast<unsigned char>(c) < 0x20)
                out += fmt::format("\\u{:04x}", int(c));
            else
                out += c;
        }
    }
    out += '"';
}

void write(std::string& out, const Value& value) {
    switch (value.kind()) {
    case Value::Kind::none:
    case Value::Kind::handle: out += "null"; break;
    case Value::Kind::boolean: out += value.boolean() ? "true" : "false"; break;
    // numberText() would write NaN or Infinity here, which JSON doesn't have.
    case Value::Kind::number: out += std::isfinite(value.number()) ? numberText(value.number()) : "null"; break;
    case Value::Kind::text: writeText(out, value.text()); break;
    case Value::Kind::list: {
        out += '[';
        const char* separator = "";
        for (const Value& item : value.items()) {
            // Gives an empty string for the first item and a comma from then on, so no comma
            // trails.
            out += std::exchange(separator, ",");
            write(out, item);
        }
        out += ']';
        break;
    }
    case Value::Kind::object: {
        out += '{';
        const char* separator = "";
        for (const auto& [key, item] : value.entries()) {
            out += std::exchange(separator, ",");
            writeText(out, key);
            out += ':';
            write(out, item);
        }
        out += '}';
        break;
    }
    }
}

}

Result<Value> parseJson(std::string_view text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    simdjson::dom::parser parser;
    simdjson::dom::element document;
    // By default simdjson copies the text into a padded buffer if it needs one, so the view needs
    // no spare bytes after its end.
    auto failure = parser.parse(text.data(), text.size()).get(document);
    if (failure) return Error{simdjson::error_message(failure)};
    return convert(document);
}

std::string toJson(const Value& value) {
    std::string out;
    write(out, value);
    // text from outside may be invalid UTF-8, and a JSON reader would reject the whole document
    return isUtf8(out) ? out : asUtf8(out);
}

}
