/*
 * Connects coroutines with the scheduler, events and callbacks that wake them. A wait object keeps
 * the handle of the suspended coroutine and passes it to ScriptRunner::resume() when its time
 * comes. A nested script shares its caller's runner, so resume() may get an inner handle, but it
 * judges by the outermost script whether all is finished. Wait objects live in the coroutine's
 * frame, so destroying the frame also ends the wait.
 */
#include "base/Script.h"

#include "base/Log.h"

namespace dunmire {

void ScriptRunner::start(std::function<void()> onEnd) {
    if (_cancelled || !_script._handle) return;
    _onEnd = std::move(onEnd);
    _script._handle.promise().runner = this;
    resume(_script._handle);
}

void ScriptRunner::resume(Script::Handle waiting) {
    if (_cancelled) return;
    auto kept = shared_from_this();
    _running = true;
    waiting.resume();
    _running = false;

    // A cancel() during the run only sets the flag, since a running coroutine must not be
    // destroyed. Now it is suspended, and its frame goes with `ended`.
    if (!_cancelled && !_script._handle.done()) return;
    Script ended = std::move(_script);
    if (auto error = ended._handle.promise().error) {
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& exception) {
            logError(std::string("script ended by an exception: ") + exception.what());
        } catch (...) {
            logError("script ended by an unknown exception");
        }
    }
    // a cancelled script has no onEnd call, because its scope has already forgotten it
    if (auto onEnd = std::move(_onEnd); onEnd && !_cancelled) {
        // Set before the call, so that a cancel() from within onEnd does nothing.
        _cancelled = true;
        onEnd();
    }
}

void ScriptRunner::cancel() {
    if (std::exchange(_cancelled, true) || _running) return;
    auto kept = shared_from_this();
    Script ended = std::move(_script);
}

void ScheduledWait::await_suspend(Script::Handle waiting) {
    ScriptRunner* runner = waiting.promise().runner;
    _scheduler = &runner->scheduler();
    _waiting = std::make_shared<bool>(true);
    _id = _begin(*_scheduler, [runner, waiting, open = _waiting] {
        if (std::exchange(*open, false)) runner->resume(waiting);
    });
}

ScheduledWait::~ScheduledWait() {
    // The flag is cleared first, because cancelling a tween may call wake through whenGone, which
    // must not resume a frame that is being destroyed.
    if (_waiting && std::exchange(*_waiting, false)) _scheduler->cancel(_id);
}

void EventWait::await_suspend(Script::Handle waiting) {
    _id = _dispatcher->listen(_type, [this, waiting](Event& event) {
        // Data and listener are settled before resuming, because this object is gone once the
        // co_await expression is complete.
        _data = event.data();
        stop();
        waiting.promise().runner->resume(waiting);
    });
}

void EventWait::stop() {
    if (_dispatcher && _id) _dispatcher->unlisten(std::exchange(_id, 0));
}

void Done::operator()() const {
    _state->isDone = true;
    // The handle is cleared before resuming, so a repeated call wakes nobody. If nobody waits yet,
    // isDone lets a later co_await go straight on.
    if (auto waiting = std::exchange(_state->waiting, {})) waiting.promise().runner->resume(waiting);
}

ScheduledWait seconds(double seconds) {
    return ScheduledWait([seconds](Scheduler& scheduler, std::function<void()> wake) {
        return scheduler.after(seconds, std::move(wake));
    });
}

ScheduledWait tween(Object* target, std::vector<Goal> goals, Timing timing) {
    return ScheduledWait([target = WeakRef<Object>(target), goals = std::move(goals),
                          timing = std::move(timing)](Scheduler& scheduler, std::function<void()> wake) {
        auto id = scheduler.tween(target.get(), goals, timing);
        scheduler.whenGone(id, std::move(wake));
        return id;
    });
}

ScheduledWait tween(double from, double to, std::function<void(double)> apply, Timing timing) {
    return ScheduledWait([=, apply = std::move(apply), timing = std::move(timing)](Scheduler& scheduler,
                                                                                   std::function<void()> wake) {
        auto id = scheduler.tween(from, to, apply, timing);
        scheduler.whenGone(id, std::move(wake));
        return id;
    });
}

}
