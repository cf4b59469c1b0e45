#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <set>

namespace dunmire {

/// One-shot timers that go on while the game is in the background, unlike Scheduler.
/// The main loop passes the elapsed time to advance(). Timers run in order of their due time, equal ones in
/// order of creation. A timer that is created by a running timer waits for the next advance().
class Timers {
public:
    using Id = uint32_t; ///< 0 is no timer

    Id after(double milliseconds, std::function<void()> call);
    /// Does nothing for 0 and for a timer that has already run.
    void cancel(Id id);
    void advance(double milliseconds);
    /// Milliseconds that the main loop has passed to advance().
    double now() const { return _now; }
    bool empty() const { return _waiting.empty(); }
    /// Milliseconds until the next timer is due; infinity if there is none.
    double untilNext() const;

private:
    using Key = std::pair<double, Id>; ///< due time, then order of creation
    std::map<Key, std::function<void()>> _waiting;
    std::map<Id, double> _due;
    double _now = 0;
    Id _lastId = 0;
};

/// Cancels its timers when it is destroyed. Declare it as the last member of the owner.
class TimerScope {
public:
    explicit TimerScope(Timers& timers) : _timers(timers) {}
    ~TimerScope() { end(); }
    TimerScope(const TimerScope&) = delete;
    TimerScope& operator=(const TimerScope&) = delete;

    Timers::Id after(double milliseconds, std::function<void()> call);
    void cancel(Timers::Id id);
    void end();
    bool empty() const { return _ids.empty(); }

private:
    Timers& _timers;
    std::set<Timers::Id> _ids;
};

}
