#pragma once
#include "base/Event.h"
#include "base/Scheduler.h"
#include "base/Script.h"

#include <functional>
#include <vector>

namespace dunmire {

/// Whatever a screen has going on: calls, tweens, listeners, scripts. When the scope ends, all of it ends,
/// the latest first, and the scope is ready for the next time.
///
/// A screen has two. `shown` ends when it closes: decoration, count-ups, touch. `alive` ends when it is
/// disposed: the round, the session, the wait for a bonus game. Declare them as the last members, so that
/// they end before what their entries use.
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
    /// Ends one of the above before its time.
    void cancel(Id id);

    void on(EventDispatcher& dispatcher, std::string_view type, std::function<void(Event&)> function);
    /// Keeps an animatable on the clock. Its owner must outlive the scope.
    void animate(Animatable& animatable);
    /// Starts a script at once; it runs until its first wait before this returns.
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
