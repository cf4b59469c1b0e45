#pragma once
#include "base/Event.h"

namespace dunmire {

/// Dispatched when a step in the life of a UI or screen has ended.
class UIEvent : public Event {
public:
    static constexpr const char *CREATE_START = "create_start", *CREATE_FAILED = "create_failed",
                                *CREATE_COMPLETED = "create_completed", *OPEN_COMPLETED = "open_completed",
                                *CLOSE_COMPLETED = "close_completed", *DISPOSE_COMPLETED = "dispose_completed";
    /// The ends of all steps, in their order.
    static constexpr const char* COMPLETED[] = {CREATE_COMPLETED, OPEN_COMPLETED, CLOSE_COMPLETED,
                                                DISPOSE_COMPLETED};

    UIEvent(std::string type, int id) : Event(std::move(type), id), id(id) {}
    const int id; ///< id of the UI; 0 for "create_start" and "create_failed"
};

}
