#pragma once
#include "base/Event.h"
#include "base/Scheduler.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace dunmire {

class ScriptRunner;

/// A presentation, written down as it happens:
///
///     Script BonusWheel::play() {
///         co_await seconds(0.5);
///         co_await tween(_arrow, {{"rotation", angle}}, {.seconds = 3, .ease = ease::out});
///         co_await countUp(_win);      // another Script
///         finish();                    // closes this screen: keep it last
///     }
///
/// Started with Scope::run, it moves with the display's clock and is gone with its scope, wherever it stands;
/// its local objects are destroyed as if it had returned. The scope may end from inside the script: it then
/// goes on to its next wait, and no further. An exception is logged and ends it.
///
/// Parameters are taken by value, and a lambda with captures is never itself a script: both would be gone
/// after the first wait. What must happen whatever the player does (coins, commands) does not belong here.
class [[nodiscard]] Script {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    struct promise_type {
        ScriptRunner* runner = nullptr;
        Handle caller;
        std::exception_ptr error;

        Script get_return_object() { return Script(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
        auto final_suspend() noexcept {
            struct ToCaller {
                bool await_ready() noexcept { return false; }
                std::coroutine_handle<> await_suspend(Handle done) noexcept {
                    Handle caller = done.promise().caller;
                    if (caller) return caller;
                    return std::noop_coroutine();
                }
                void await_resume() noexcept {}
            };
            return ToCaller{};
        }
    };

    Script(Script&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Script& operator=(Script&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    ~Script() {
        if (_handle) _handle.destroy();
    }

    // awaited by another script, it runs to its end before the other goes on
    bool await_ready() const { return !_handle || _handle.done(); }
    Handle await_suspend(Handle caller) {
        _handle.promise().runner = caller.promise().runner;
        _handle.promise().caller = caller;
        return _handle;
    }
    void await_resume() {
        if (_handle && _handle.promise().error) std::rethrow_exception(_handle.promise().error);
    }

private:
    friend class ScriptRunner;
    explicit Script(Handle handle) : _handle(handle) {}
    Handle _handle;
};

/// Runs one script with all that it awaits. Held by the scope, and by itself while it is running.
class ScriptRunner : public std::enable_shared_from_this<ScriptRunner> {
public:
    ScriptRunner(Script script, Scheduler& scheduler) : _script(std::move(script)), _scheduler(scheduler) {}

    /// onEnd is called when the script has come to its end by itself.
    void start(std::function<void()> onEnd);
    /// Whatever a script waits for calls this with the script that waits.
    void resume(Script::Handle waiting);
    void cancel();
    Scheduler& scheduler() const { return _scheduler; }

private:
    Script _script;
    Scheduler& _scheduler;
    std::function<void()> _onEnd;
    bool _running = false, _cancelled = false;
};

// --- what a script can wait for; made by the functions below, awaited at once

/// A wait that a scheduler entry ends.
class ScheduledWait {
public:
    using Begin = std::function<Scheduler::Id(Scheduler&, std::function<void()> wake)>;
    explicit ScheduledWait(Begin begin) : _begin(std::move(begin)) {}
    ScheduledWait(const ScheduledWait&) = delete;
    ~ScheduledWait();

    bool await_ready() const { return false; }
    void await_suspend(Script::Handle waiting);
    void await_resume() {}

private:
    Begin _begin;
    Scheduler* _scheduler = nullptr;
    Scheduler::Id _id = 0;
    std::shared_ptr<bool> _waiting; ///< false as soon as nobody may be woken any more
};

/// A wait for an event; its result is the event's data.
class EventWait {
public:
    EventWait(EventDispatcher& dispatcher, std::string type)
        : _dispatcher(&dispatcher), _type(std::move(type)) {}
    EventWait(const EventWait&) = delete;
    ~EventWait() { stop(); }

    bool await_ready() const { return !_dispatcher; }
    void await_suspend(Script::Handle waiting);
    Value await_resume() { return std::move(_data); }

private:
    void stop();
    WeakRef<EventDispatcher> _dispatcher;
    std::string _type;
    Value _data;
    EventDispatcher::ListenerId _id = 0;
};

/// The end of something that reports it by a callback, as an effect or a window does:
///
///     Done shown;
///     effects.playEffect(result, type, shown);
///     co_await shown;
///
/// The callback may come before the script waits, more than once, or when the script has gone.
class Done {
    struct State {
        bool isDone = false;
        Script::Handle waiting;
    };
    struct Wait {
        std::shared_ptr<State> state;
        ~Wait() { state->waiting = {}; }
        bool await_ready() const { return state->isDone; }
        void await_suspend(Script::Handle waiting) { state->waiting = waiting; }
        void await_resume() {}
    };
    std::shared_ptr<State> _state = std::make_shared<State>();

public:
    void operator()() const;
    Wait operator co_await() const { return {_state}; }
};

ScheduledWait seconds(double seconds);
inline ScheduledWait nextFrame() { return seconds(0); }
/// Ends with the tween, also when the tween was removed or its target is gone.
ScheduledWait tween(Object* target, std::vector<Goal> goals, Timing timing);
template <typename T>
ScheduledWait tween(const Ref<T>& target, std::vector<Goal> goals, Timing timing) {
    return tween(static_cast<Object*>(target.get()), std::move(goals), std::move(timing));
}
ScheduledWait tween(double from, double to, std::function<void(double)> apply, Timing timing);
/// The dispatcher must tell it sooner or later: a script that waits for nothing waits until its scope ends.
inline EventWait event(EventDispatcher& dispatcher, std::string type) { return {dispatcher, std::move(type)}; }

}
