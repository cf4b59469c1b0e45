#pragma once
#include "base/Event.h"
#include "base/Scheduler.h"
#include "base/Script.h"

#include <functional>
#include <vector>

namespace dunmire {

/// Owns the calls, tweens, listeners and scripts of a screen. end() stops them all, the latest first; the scope
/// can then be used again.
///
/// A screen has two scopes. `shown` ends when the screen closes: decoration, count-ups, touch. `alive` ends
/// when the screen is disposed: the round, the session, waiting for a bonus game. Declare both as the last
/// members, so that they end before the members that their entries use.
class Scope {
public:
    explicit Scope(Scheduler& scheduler) : _scheduler(scheduler) {}
    ~Scope() { end(); }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

    using Id = Scheduler::Id;
    Id after(double seconds, std::function<void()> call);
    Id every(double seconds, std::function<void()> call, int count = Scheduler::FOREVER);
    Id tween(Object* target, std::initializer_list<Goal> goals, Timing timing);
    Id tween(double from, double to, std::function<void(double)> apply, Timing timing);
    /// Ends a call or tween of this scope early.
    void cancel(Id id);

    void on(EventDispatcher& dispatcher, std::string_view type, std::function<void(Event&)> function);
    /// Advances an animatable with the clock until the scope ends. The animatable must outlive the scope.
    void animate(Animatable& animatable);
    /// Starts a script; it runs up to its first wait before run() returns.
    void run(Script script);
    /// Called when the scope ends.
    void defer(std::function<void()> call);

    void end();
    bool empty() const { return _entries.empty(); }
    Scheduler& scheduler() const { return _scheduler; }

private:
    struct Entry {
        uint64_t key;
        std::function<void()> end;
    };
    uint64_t add(std::function<void()> end);
    void forget(uint64_t key);
    Id keep(Id id);

    Scheduler& _scheduler;
    std::vector<Entry> _entries;
    uint64_t _lastKey = 0;
};

}
