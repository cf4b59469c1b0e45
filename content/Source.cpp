/*
 * Reads JSON files and names the line of a mistake when parsing fails. `readJson` uses the real
 * parser first; only if that reports an error does `lineOfMistake` send a `Walk` over the same
 * text. The walk follows brackets, commas and colons itself and gives single strings, numbers and
 * words to the parser for judgement.
 */
#include "content/Source.h"

#include "base/Json.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

namespace {

/// Walks through JSON as far as it is right. The parser itself doesn't tell where it fails.
class Walk {
public:
    explicit Walk(std::string_view text) : _text(text) {}

    bool value() {
        space();
        const size_t start = _at;
        if (next() == '{' || next() == '[') return list(next() == '{' ? '}' : ']');
        if (next() == '"') return text();
        // `strchr` also finds the terminating zero, so without the check of `next()` this would
        // run on past the end of the text.
        while (std::isalnum(static_cast<unsigned char>(next())) || (next() && std::strchr("+-.", next())))
            ++_at;
        return (_at > start && parseJson(_text.substr(start, _at - start))) || fail(start);
    }
    /// Only blanks may follow the value.
    bool end() {
        space();
        return _at == _text.size() || fail(_at);
    }
    size_t mistake() const { return _mistake; }

private:
    bool list(char end) {
        ++_at;
        space();
        if (take(end)) return true;
        while (true) {
            // In "[1,", a line break and "]", the mistake is thus reported in the line of the
            // comma, not in that of the bracket.
            const size_t before = _at;
            space();
            // a comma before the end is one too many
            if (next() == end) return fail(before);
            if (end == '}' && !(text() && colon())) return false;
            if (!value()) return false;
            const size_t after = _at;
            space();
            if (take(end)) return true;
            if (!take(',')) return fail(after); // the comma is missing behind the last value
        }
    }
    bool text() {
        const size_t start = _at;
        if (!take('"')) return fail(start);
        for (; next() != '"'; ++_at) {
            // Skips the escaped character, so that \" doesn't end the string. A string that is
            // still open at the end of its line is reported at its opening quote.
            if (next() == '\\') ++_at;
            if (next() == '\n' || _at >= _text.size()) return fail(start);
        }
        ++_at;
        return parseJson(_text.substr(start, _at - start)) || fail(start);
    }
    bool colon() {
        space();
        return take(':') || fail(_at);
    }

    char next() const { return _at < _text.size() ? _text[_at] : '\0'; }
    bool take(char wanted) {
        const bool is = next() == wanted;
        _at += is;
        return is;
    }
    void space() {
        while (next() && std::strchr(" \t\r\n", next())) ++_at;
    }
    // Callers pass a false result on without calling this again, so the innermost place is kept.
    bool fail(size_t place) {
        _mistake = place;
        return false;
    }

    std::string_view _text;
    size_t _at = 0, _mistake = 0;
};

}

int lineOfMistake(std::string_view text) {
    Walk walk(text);
    if (walk.value()) walk.end();
    return 1 + int(std::ranges::count(text.substr(0, walk.mistake()), '\n'));
}

Value readJson(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    auto value = parseJson(text.str());
    if (!value)
        throw std::runtime_error(
            fmt::format("{}, line {}: {}", file.string(), lineOfMistake(text.str()), value.error()));
    return *value;
}

}
