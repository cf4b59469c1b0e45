#pragma once
#include "base/Log.h"
#include "base/Value.h"

#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

class Stage;

/// What runs when a command is called. Typed arguments arrive as text.
struct ConsoleCommand {
    std::function<void(const Value& arguments)> run;
    int parameters = 0; ///< more arguments than these are an error, and so are fewer, but for the optional ones
    int optional = 0;   ///< how many of them, from the last, may be left out

    ConsoleCommand(int parameters, std::function<void(const Value& arguments)> run, int optional = 0)
        : run(std::move(run)), parameters(parameters), optional(optional) {}
    template <std::invocable<> F>
    ConsoleCommand(F run) : run([run = std::move(run)](const Value&) { run(); }) {}
};

/// The log, and the panel above everything in which developers read it and type commands. Screens register the
/// commands that open them, and others call these by name; letter case doesn't matter in names.
class Console {
public:
    Console() = delete;
    /// A second call does nothing.
    static void initialize(Stage& stage, bool showButton = true);

    static void println(std::string_view text, std::string_view type = LogType::DEBUG) { logLine(type, text); }

    using Registration = unsigned;
    /// Replaces the command of that name, if there is one.
    static Registration registerCommand(std::string_view command, ConsoleCommand callback);
    /// With a registration, only as long as nobody has replaced it since.
    static void unregisterCommand(std::string_view command, Registration own = 0);
    static void modifyCommand(std::string_view command, ConsoleCommand callback);
    static bool hasCommand(std::string_view command);
    /// A command that fails or isn't there is an Error line, nothing more.
    template <typename... Arguments>
    static void callCommand(std::string_view command, Arguments&&... arguments) {
        call(command, Value::list({Value(std::forward<Arguments>(arguments))...}));
    }
    static void call(std::string_view command, const Value& arguments);

    static void show();
    static void hide();
    static bool visible();
    static void setFontSize(int size);
    /// The "show" toggle in the corner.
    static void setShowButtonVisible(bool value, float alpha = 1);
};

}
