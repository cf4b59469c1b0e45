#pragma once
#include "base/Event.h"

namespace dunmire {

/// An occurrence that analytics counts: a step of the way into the game, an error, a choice. It is dispatched
/// on the application's bus.
class AnalyticsEvent : public Event {
public:
    static constexpr const char *ANALYTICS = "analytics", *ANALYTICS_ERROR = "analytics_error",
                                *PROGRESS_START = "progress_start", *PROGRESS_COMPLETE = "progress_complete",
                                *PROGRESS_FAIL = "progress_fail";

    AnalyticsEvent(std::string type, std::string eventName, Value data = {})
        : Event(std::move(type), std::move(data)), _eventName(std::move(eventName)) {}
    const std::string& name() const { return _eventName; } ///< the step or the occurrence
    /// Creates an event and dispatches it on the application's bus.
    static void send(std::string type, std::string eventName, Value data = {});

private:
    std::string _eventName;
};

}
