#pragma once
#include "base/Event.h"

namespace dunmire {

/// "progress": loaded and total amount of a load. The total is 0 if unknown.
struct ProgressEvent : Event {
    ProgressEvent(double loaded, double total) : Event("progress"), loaded(loaded), total(total) {}
    const double loaded, total;
};

/// "error", "ioError" or "securityError", with a text and a number.
struct ErrorEvent : Event {
    ErrorEvent(std::string type, std::string text, int id = 0)
        : Event(std::move(type), text), text(std::move(text)), id(id) {}
    const std::string text;
    const int id;
};

}
