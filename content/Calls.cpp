/*
 * Finds calls in C++ source text that have texts as arguments, without a real parser. callsIn
 * looks for opening brackets, takes the name before each and cuts the arguments apart with upTo;
 * textsOf and operand turn each argument into patterns, where * stands for a part that cannot be
 * read from the code. Named constants come from a table that addConstants fills, so it has to run
 * first; an unknown name becomes *. fits compares a name with such a pattern.
 */
#include "content/Calls.h"

#include <algorithm>
#include <cctype>

namespace dunmire::content {

namespace {

bool isWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// The position after the string literal that begins at `at`.
size_t endOfText(std::string_view code, size_t at) {
    // A backslash skips the character after it, so an escaped quote does not end the literal.
    for (++at; at < code.size() && code[at] != '"'; ++at)
        if (code[at] == '\\') ++at;
    return at + 1;
}

/// The code up to one of the characters `signs`, ignoring those in brackets and in string literals.
std::string_view upTo(std::string_view code, std::string_view signs) {
    int depth = 0;
    for (size_t at = 0; at < code.size(); ++at) {
        if (code[at] == '"') {
            at = endOfText(code, at) - 1;
            continue;
        }
        if (code[at] == '\'' && at + 2 < code.size() && code[at + 2] == '\'') {
            at += 2;
            continue;
        }
        if (depth == 0 && signs.find(code[at]) != signs.npos) {
            // A double colon belongs to a qualified name and is skipped as a pair; only a single
            // one separates the branches of a choice.
            if (code[at] != ':') return code.substr(0, at);
            if (!code.substr(at).starts_with("::")) return code.substr(0, at);
            ++at;
            continue;
        }
        if (std::string_view("([{").find(code[at]) != std::string_view::npos) ++depth;
        // A closing bracket at depth 0 belongs to the code around the piece and ends it, even if
        // it is not among the signs. The last argument of a call ends this way.
        if (std::string_view(")]}").find(code[at]) != std::string_view::npos && depth-- == 0)
            return code.substr(0, at);
    }
    return code;
}

std::string_view trimmed(std::string_view code) {
    while (!code.empty() && std::isspace(static_cast<unsigned char>(code.front()))) code.remove_prefix(1);
    while (!code.empty() && std::isspace(static_cast<unsigned char>(code.back()))) code.remove_suffix(1);
    return code;
}

/// Replaces format placeholders by *: "coin{:02}" becomes "coin*".
std::string withoutPlaces(std::string_view text) {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        result += text[at] == '{' ? '*' : text[at];
        if (text[at] == '{') at = std::min(text.find('}', at), text.size());
    }
    return result;
}

/// Evaluates one operand of a concatenation of texts.
std::string operand(std::string_view code, const Constants& constants) {
    for (const std::string_view wrap : {"fmt::format(", "std::string("}) {
        if (!code.starts_with(wrap)) continue;
        // Of a format call only the first argument counts: fmt::format("coin{:02}", i) gives
        // coin*.
        const std::string_view inside = upTo(code.substr(wrap.size()), ",");
        return operand(trimmed(inside), constants);
    }
    if (code.starts_with('"')) return withoutPlaces(code.substr(1, endOfText(code, 0) - 2));
    const size_t colons = code.rfind("::");
    const auto constant = constants.find(colons == code.npos ? code : code.substr(colons + 2));
    return constant == constants.end() ? "*" : constant->second;
}

std::vector<std::string> textsOf(std::string_view code, const Constants& constants) {
    // The condition of a choice is dropped and both branches are collected: a ? "x" : "y" gives x
    // and y. The recursion resolves nested choices.
    if (const std::string_view condition = upTo(code, "?"); condition.size() < code.size()) {
        const std::string_view choice = code.substr(condition.size() + 1), first = upTo(choice, ":");
        if (first.size() == choice.size()) return {};
        std::vector<std::string> all = textsOf(trimmed(first), constants);
        std::ranges::move(textsOf(trimmed(choice.substr(first.size() + 1)), constants),
                          std::back_inserter(all));
        return all;
    }
    std::string sum;
    for (std::string_view rest = code; !rest.empty();) {
        const std::string_view next = upTo(rest, "+");
        const std::string text = operand(trimmed(next), constants);
        // Neighbouring unknown parts become one star: "coin" + i + j gives coin*, not coin**.
        if (text != "*" || !sum.ends_with('*')) sum += text;
        rest.remove_prefix(std::min(next.size() + 1, rest.size()));
    }
    // A lone * would fit every name, so it counts as no text.
    if (sum.empty() || sum == "*") return {};
    return {sum};
}

/// The name of the function before a bracket; for make<Popup>( it is Popup.
std::string functionBefore(std::string_view code) {
    std::string_view kind;
    if (code.ends_with('>')) {
        const size_t open = code.rfind('<');
        if (open == code.npos) return {};
        kind = code.substr(open + 1, code.size() - open - 2);
        code = code.substr(0, open);
    }
    size_t begin = code.size();
    while (begin > 0 && isWord(code[begin - 1])) --begin;
    const std::string_view name = code.substr(begin);
    return std::string(name == "make" ? kind : name);
}

}

void addConstants(std::string_view code, Constants& constants) {
    constexpr std::string_view SIGN = " = \"";
    for (size_t at = 0; (at = code.find(SIGN, at)) != code.npos; ++at) {
        size_t begin = at;
        while (begin > 0 && isWord(code[begin - 1])) --begin;
        const std::string_view name = code.substr(begin, at - begin);
        if (name.empty() || !std::ranges::all_of(name, [](char c) { return c == '_' || !std::islower(c); }))
            continue;
        const size_t text = at + SIGN.size();
        // For KEY = "ab", at is 3 and text is 7; endOfText starts at the quote at 6 and returns
        // 10, so the length is 10 - 1 - 7 = 2. A later definition of the same name replaces the
        // earlier one.
        constants.insert_or_assign(std::string(name),
                                   std::string(code.substr(text, endOfText(code, text - 1) - 1 - text)));
    }
}

const std::vector<std::string>& Call::texts(size_t argument) const {
    static const std::vector<std::string> NONE;
    return argument < arguments.size() ? arguments[argument] : NONE;
}

std::vector<Call> callsIn(std::string_view code, const Constants& constants) {
    std::vector<Call> calls;
    for (size_t at = 0; at < code.size(); ++at) {
        if (code.substr(at).starts_with("//")) at = std::min(code.find('\n', at), code.size());
        if (at < code.size() && code[at] == '"') at = endOfText(code, at) - 1;
        // An unterminated literal or a comment on the last line moves the position to the end or
        // beyond, so the range is checked before the character is read.
        if (at >= code.size() || code[at] != '(') continue;
        Call call{.function = functionBefore(code.substr(0, at)), .arguments = {}};
        if (call.function.empty()) continue;
        for (std::string_view rest = code.substr(at + 1); !rest.empty() && rest.front() != ')';) {
            const std::string_view argument = upTo(rest, ",;");
            // An argument without texts is kept as an empty list, so that the index given to
            // Call::texts stays the argument's position.
            call.arguments.push_back(textsOf(trimmed(argument), constants));
            rest.remove_prefix(argument.size());
            if (rest.starts_with(','))
                rest.remove_prefix(1);
            else
                break;
        }
        // The scan goes on right after the opening bracket, so calls nested in the arguments are
        // found on their own.
        if (std::ranges::any_of(call.arguments, [](const auto& texts) { return !texts.empty(); }))
            calls.push_back(std::move(call));
    }
    return calls;
}

bool fits(std::string_view name, std::string_view pattern) {
    const size_t star = pattern.find('*');
    if (star == pattern.npos) return name == pattern;
    if (!name.starts_with(pattern.substr(0, star))) return false;
    const std::string_view rest = pattern.substr(star + 1);
    // The star may stand for nothing or for any number of characters, so each possible end is
    // tried. For coin07 and coin*, the ends 4 and 5 leave characters over, and 6 fits.
    for (size_t from = star; from <= name.size(); ++from) {
        if (fits(name.substr(from), rest)) return true;
    }
    return false;
}

}
