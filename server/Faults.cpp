/*
 * Turns text lines into faults and hands them out to commands. add() parses a line and keeps its
 * text, from which list() prints it again. take() returns the first fault in the list that fits
 * the command and the stage.
 */
#include "server/Faults.h"

#include "base/Json.h"
#include "base/Loose.h"

#include <algorithm>

namespace dunmire::server {

// Cuts the next word off the line. At the end of the line the search gives npos, which min()
// limits to the size, so the word is empty.
static std::string_view takeWord(std::string_view& line) {
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(" \t"));
    line.remove_prefix(word.size());
    return word;
}

Status Faults::add(std::string_view line) {
    while (!line.empty() && std::isspace(static_cast<unsigned char>(line.back()))) line.remove_suffix(1);
    Fault fault{.text = std::string(line)};
    // Removed before the parsing, or it would count as part of the JSON data.
    if (line.ends_with(" once")) {
        fault.once = true;
        line.remove_suffix(5);
    }
    const auto wrong = [&] { return Error{fmt::format("\"{}\" is not of the form\n{}", fault.text, HELP)}; };

    const std::string_view command = takeWord(line), kind = takeWord(line);
    const auto number = parseNumber(command);
    if (command != "*" && !number) return wrong();
    fault.command = command == "*" ? 0 : int(*number);
    // A command has at most one fault, so a new one replaces the old. For "off" this removal is
    // all that happens.
    std::erase_if(_faults, [&](const Fault& other) { return other.command == fault.command; });
    if (kind == "off") return {};

    // In the order of the enum Kind, because the position is cast to it.
    constexpr std::string_view KINDS[] = {"error", "late", "garbage", "drop"};
    const auto known = std::ranges::find(KINDS, kind);
    if (known == std::end(KINDS)) return wrong();
    fault.kind = Kind(known - std::begin(KINDS));
    if (fault.kind == Kind::error || fault.kind == Kind::late) {
        const auto value = parseNumber(takeWord(line));
        if (!value) return wrong();
        fault.number = *value;
    }
    if (line.find_first_not_of(" \t") != line.npos) {
        auto data = parseJson(line);
        if (!data) return wrong();
        fault.data = *data;
    }
    _faults.push_back(std::move(fault));
    return {};
}

std::optional<Faults::Fault> Faults::take(int command, Stage stage) {
    // With "* drop" added before "201 late 35", command 201 gets the drop.
    auto found = std::ranges::find_if(_faults, [&](const Fault& fault) {
        return (fault.command == 0 || fault.command == command) &&
               (fault.kind == Kind::error) == (stage == Stage::command);
    });
    if (found == _faults.end()) return {};
    Fault fault = *found;
    if (fault.once) _faults.erase(found);
    return fault;
}

std::string Faults::list() const {
    std::string lines;
    for (const Fault& fault : _faults) lines += fault.text + "\n";
    return lines;
}

}
