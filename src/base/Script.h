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

/// A coroutine that plays a presentation step by step:
///
///     Script BonusWheel::play() {
///         co_await seconds(0.5);
///         co_await tween(_arrow, {{"rotation", angle}}, {.seconds = 3, .ease = ease::out});
///         co_await countUp(_win);      // another Script
///         finish();                    // closes this screen: keep it last
///     }
///
/// Scope::run starts a script. It moves with the display's clock and ends with its scope at any wait; its local
/// objects are destroyed then. If the script itself ends the scope, it runs on to its next wait and stops
/// there. An exception is logged and ends the script.
///
/// Take parameters by value, and don't make a lambda with captures a script: references and captures are gone
/// after the first wait. Coins and server commands don't belong in a script, because a closing screen cancels
/// it.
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

    // a script that awaits another one continues when the other has finished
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

/// Runs a script and the scripts that it awaits. Its scope holds it, and it holds itself while it runs.
class ScriptRunner : public std::enable_shared_from_this<ScriptRunner> {
public:
    ScriptRunner(Script script, Scheduler& scheduler) : _script(std::move(script)), _scheduler(scheduler) {}

    /// onEnd is called when the script finishes, but not when it is cancelled.
    void start(std::function<void()> onEnd);
    /// Continues a coroutine at its wait; called by the object that it waits for.
    void resume(Script::Handle waiting);
    void cancel();
    Scheduler& scheduler() const { return _scheduler; }

private:
    Script _script;
    Scheduler& _scheduler;
    std::function<void()> _onEnd;
    bool _running = false, _cancelled = false;
};

// --- wait objects; created by the functions below and awaited at once

/// Waits for a call or tween of the scheduler.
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
    /// False once the coroutine was resumed or destroyed, so that a late callback does nothing
    std::shared_ptr<bool> _waiting;
};

/// Waits for an event; the result of co_await is the event's data.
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

/// Waits for a callback, such as the end of an effect or a popup:
///
///     Done shown;
///     effects.playEffect(result, type, shown);
///     co_await shown;
///
/// The callback may come before co_await, several times, or after the script has ended.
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
/// Ends with the tween, also if the tween was cancelled or its target has ended.
ScheduledWait tween(Object* target, std::vector<Goal> goals, Timing timing);
template <typename T>
ScheduledWait tween(const Ref<T>& target, std::vector<Goal> goals, Timing timing) {
    return tween(static_cast<Object*>(target.get()), std::move(goals), std::move(timing));
}
ScheduledWait tween(double from, double to, std::function<void(double)> apply, Timing timing);
/// Waits for an event. If it never comes, the script waits until its scope ends.
inline EventWait event(EventDispatcher& dispatcher, std::string type) { return {dispatcher, std::move(type)}; }

}
