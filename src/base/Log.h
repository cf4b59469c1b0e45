#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

/// The types that log lines carry; the developer console gives each its colour.
struct LogType {
    static constexpr std::string_view INFO = "Info", WARNING = "warning", DEBUG = "Debug", ERROR = "Error",
                                      TEST = "Test";
};

/// One line for the log. Until somebody takes the lines (setLogSink), warnings and errors go to stderr.
void logLine(std::string_view type, std::string_view text);
inline void logInfo(std::string_view text) { logLine(LogType::INFO, text); }
inline void logWarning(std::string_view text) { logLine(LogType::WARNING, text); }
inline void logError(std::string_view text) { logLine(LogType::ERROR, text); }

using LogSink = std::function<void(std::string_view type, std::string_view text)>;
/// Returns the sink that was there, for whoever wants to put it back.
LogSink setLogSink(LogSink sink);

}
