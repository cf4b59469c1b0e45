#pragma once
#include "base/Event.h"

namespace dunmire {

/// The life of a screen, as the context manager leads it. Each step is asked for by the first function of its
/// pair, ends with an event ("create_completed" ...), and calls the second just before that.
class IContext : public EventDispatcher {
public:
    /// In place of a step's event when it cannot be completed; the data is the event's name.
    static constexpr const char* STEP_FAILED = "step_failed";

    virtual void create(const Value& args = {}) = 0;
    virtual void onCreated() = 0;
    virtual void open(const Value& args = {}) = 0;
    virtual void onOpened() = 0;
    virtual void close(const Value& args = {}) = 0;
    virtual void onClosed() = 0;
    virtual void dispose(const Value& args = {}) = 0;
    virtual void onDisposed() = 0;

    virtual const std::string& align() const = 0;
    virtual void setAlign(const std::string& align) = 0;
    virtual bool isCreated() const = 0;

protected:
    friend class ContextManager;
    // for the manager, which knows earlier than the screen what is queued for it
    virtual void setIsOpened(bool value) = 0;
    virtual void setDisposed(bool value) = 0;
};

}
