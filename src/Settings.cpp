/*
 * Loads the settings file and then lets command line arguments replace single values; every
 * failure is returned as an error that names its cause.
 */
#include "Settings.h"

#include "base/Json.h"
#include "platform/Files.h"

namespace dunmire {

Result<Settings> Settings::read(Files& files) {
    const std::string path = files.package() + "/settings.json";
    auto text = files.read(path);
    if (!text) return Error{text.error()};
    auto values = parseJson(*text);
    if (!values) return Error{path + ": " + values.error()};
    return Settings(std::move(*values));
}

Status Settings::readArguments(int count, char** arguments) {
    // Element 0 is the program's own name. Arguments before a faulty one stay applied.
    for (int i = 1; i < count; ++i) {
        std::string_view argument = arguments[i];
        // Only the first "=" separates, so a value may contain more. In "--gateway=host/path" it
        // is at 9, and the name is the 7 characters from 2.
        size_t equals = argument.find('=');
        if (!argument.starts_with("--") || equals == argument.npos)
            return Error{fmt::format("\"{}\" should look like --name=value", argument)};
        std::string_view value = argument.substr(equals + 1);
        // lists and objects are given as JSON, all other values as text
        auto parsed = value.starts_with('[') || value.starts_with('{') ? parseJson(value) : Value(value);
        if (!parsed) return Error{fmt::format("{}: {}", argument, parsed.error())};
        set(argument.substr(2, equals - 2), *parsed);
    }
    return {};
}

}
