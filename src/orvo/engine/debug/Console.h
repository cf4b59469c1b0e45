#pragma once
#include "base/Log.h"
#include "base/Value.h"

#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

class Scope;
class Stage;

/// A console command. Arguments that a developer types are passed as text.
struct ConsoleCommand {
    std::function<void(const Value& arguments)> run;
    int parameters = 0; ///< number of arguments; any other number is an error, except for omitted optional ones
    int optional = 0;   ///< how many of the last arguments can be omitted

    ConsoleCommand(int parameters, std::function<void(const Value& arguments)> run, int optional = 0)
        : run(std::move(run)), parameters(parameters), optional(optional) {}
    template <std::invocable<> F>
    ConsoleCommand(F run) : run([run = std::move(run)](const Value&) { run(); }) {}
};

/// The log, and the developer console, a panel above everything that shows the log and runs commands. Screens
/// register the commands that open them, and other code calls these by name, in any letter case.
class Console {
public:
    Console() = delete;
    /// Creates the panel. A second call does nothing.
    static void initialize(Stage& stage, bool showButton = true);

    static void println(std::string_view text, std::string_view type = LogType::DEBUG) { logLine(type, text); }

    using Registration = unsigned;
    /// Replaces an existing command of the same name. Returns the registration, for unregisterCommand().
    static Registration registerCommand(std::string_view command, ConsoleCommand callback);
    /// With a registration, the command is only removed if it hasn't been replaced since then.
    static void unregisterCommand(std::string_view command, Registration own = 0);
    /// Registers a command until the scope ends, unless another one has replaced it by then.
    static void serve(Scope& scope, const std::string& command, ConsoleCommand callback);
    static void modifyCommand(std::string_view command, ConsoleCommand callback);
    static bool hasCommand(std::string_view command);
    /// Calls a command. If it is unknown or fails, an error is logged.
    template <typename... Arguments>
    static void callCommand(std::string_view command, Arguments&&... arguments) {
        call(command, Value::list({Value(std::forward<Arguments>(arguments))...}));
    }
    static void call(std::string_view command, const Value& arguments);

    static void show();
    static void hide();
    static bool visible();
    static void setFontSize(int size);
    /// Shows or hides the "show" button in the corner.
    static void setShowButtonVisible(bool value, float alpha = 1);
};

}
