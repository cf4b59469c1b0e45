/*
 * Converts between Values, numbers and text by lenient rules, in which each kind of Value gives
 * some result. toNumber() relies on parseNumber() for text, the 32-bit integers are built on
 * toNumber(), and toText() uses numberText(). Text that is no number is an empty optional in
 * parseNumber(), NaN in toNumber() and 0 in the integers.
 */
#include "base/Loose.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

#include <fmt/format.h>

namespace dunmire {

namespace {

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

}

std::optional<double> parseNumber(std::string_view text) {
    text = trimmed(text);
    if (text.starts_with("0x") || text.starts_with("0X")) {
        double number = 0;
        if (text.size() == 2) return {};
        // Summed as a double, so long numbers lose precision instead of wrapping round: 0x1F is 1
        // * 16 + 15 = 31.
        for (char digit : text.substr(2)) {
            int value = 0;
            auto [end, failure] = std::from_chars(&digit, &digit + 1, value, 16);
            if (failure != std::errc()) return {};
            number = number * 16 + value;
        }
        return number;
    }
    // Needed for "+Infinity"; strtod would take the plus sign itself.
    if (text.starts_with('+')) text.remove_prefix(1);
    double sign = text.starts_with('-') ? -1 : 1;
    if (text == "Infinity" || text == "-Infinity") return sign * INFINITY;
    // strtod also accepts "inf" and "nan", which are not numbers in data files
    if (text.empty() || text.find_first_not_of("0123456789+-.eE") != text.npos) return {};
    std::string digits(text);
    char* end = nullptr;
    double number = std::strtod(digits.c_str(), &end);
    // The character check lets "1.2.3" and "1e" through; strtod stops early on them, so they are
    // refused here.
    if (end != digits.c_str() + digits.size()) return {};
    return number;
}

bool truthy(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::none: return false;
    case Value::Kind::boolean: return value.boolean();
    case Value::Kind::number: return value.number() != 0 && !std::isnan(value.number());
    case Value::Kind::text: return !value.text().empty();
    // Lists and objects count as true even when empty.
    default: return true;
    }
}

double toNumber(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::none: return 0;
    case Value::Kind::boolean: return value.boolean() ? 1 : 0;
    case Value::Kind::number: return value.number();
    case Value::Kind::text:
        // parseNumber() refuses blank text, so this has to come first to make it 0.
        if (trimmed(value.text()).empty()) return 0;
        return parseNumber(value.text()).value_or(NAN);
    default: return NAN;
    }
}

uint32_t toUint32(const Value& value) {
    double number = toNumber(value);
    if (!std::isfinite(number)) return 0;
    // Wraps modulo 2^32: 4294967297 becomes 1. fmod keeps the sign, so the cast goes through
    // int64_t, where -1 is valid and then becomes 4294967295.
    double wrapped = std::fmod(std::trunc(number), 4294967296.0);
    return uint32_t(int64_t(wrapped));
}

int32_t toInt32(const Value& value) { return int32_t(toUint32(value)); }

std::string numberText(double number) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
    // Covers -0, which fmt would write with its sign.
    if (number == 0) return "0";
    if (number == std::trunc(number) && std::abs(number) < 1e21) return fmt::format("{:.0f}", number);
    return fmt::format("{}", number);
}

std::string toText(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::none: return "null";
    case Value::Kind::boolean: return value.boolean() ? "true" : "false";
    case Value::Kind::number: return numberText(value.number());
    case Value::Kind::text: return value.text();
    case Value::Kind::list: {
        std::string text;
        const char* separator = "";
        for (const Value& item : value.items()) {
            text += std::exchange(separator, ",");
            // An empty item keeps its comma, and nested lists run together: [1, null, [2, 3]]
            // gives "1,,2,3".
            if (!item.isNone()) text += toText(item);
        }
        return text;
    }
    case Value::Kind::object:
    case Value::Kind::handle: break;
    }
    return "[object Object]";
}

}
