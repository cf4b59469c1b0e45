/*
 * Sends log lines to one process-wide sink that can be swapped at run time.
 */
#include "base/Log.h"

#include <cstdio>

namespace dunmire {

namespace {

LogSink& currentSink() {
    static LogSink sink;
    return sink;
}

}

void logLine(std::string_view type, std::string_view text) {
    // The sink is copied, so it can call setLogSink() without destroying itself mid-call.
    if (auto sink = currentSink()) {
        sink(type, text);
    } else if (type == LogType::WARNING || type == LogType::ERROR) {
        std::fprintf(stderr, "[%.*s] %.*s\n", int(type.size()), type.data(), int(text.size()), text.data());
    }
}

LogSink setLogSink(LogSink sink) { return std::exchange(currentSink(), std::move(sink)); }

}
