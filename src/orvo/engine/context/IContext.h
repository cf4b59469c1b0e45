#pragma once
#include "base/Event.h"

namespace dunmire {

/// The four steps in a screen's life, run by the context manager. create(), open(), close() and dispose() start
/// a step. When it is done, onCreated(), onOpened(), onClosed() or onDisposed() is called, then the event
/// ("create_completed" ...) is dispatched.
class IContext : public EventDispatcher {
public:
    /// Dispatched instead of a step's event if the step can't be completed; data: the name of that event.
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
    virtual bool isOpened() const = 0;

protected:
    friend class ContextManager;
    // set by the context manager when it queues a step, before the screen itself starts it
    virtual void setIsOpened(bool value) = 0;
    virtual void setDisposed(bool value) = 0;
};

}
