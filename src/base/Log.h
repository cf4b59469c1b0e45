#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace dunmire {

/// The types of log lines; the developer console shows each in its own colour.
struct LogType {
    static constexpr std::string_view INFO = "Info", WARNING = "warning", DEBUG = "Debug", ERROR = "Error",
                                      TEST = "Test";
};

/// Logs one line. Without a sink (see setLogSink), warnings and errors go to stderr and the rest is dropped.
void logLine(std::string_view type, std::string_view text);
inline void logInfo(std::string_view text) { logLine(LogType::INFO, text); }
inline void logWarning(std::string_view text) { logLine(LogType::WARNING, text); }
inline void logError(std::string_view text) { logLine(LogType::ERROR, text); }

using LogSink = std::function<void(std::string_view type, std::string_view text)>;
/// Replaces the sink that receives all log lines. Returns the old one, so that the caller can restore it.
LogSink setLogSink(LogSink sink);

}
