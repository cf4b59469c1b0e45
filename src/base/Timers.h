#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <set>

namespace dunmire {

/// One-shot timers of the runtime: they go on while the display stands still in the background.
/// The main loop hands in the time; due timers run by due time, equal ones in order of creation, and never
/// inside the call that made them: one made during an advance runs with the next at the earliest.
class Timers {
public:
    using Id = uint32_t; ///< 0 is no timer

    Id after(double milliseconds, std::function<void()> call);
    /// Cancelling what has run, or 0, does nothing.
    void cancel(Id id);
    void advance(double milliseconds);
    /// Milliseconds since the start, as the main loop has handed them in.
    double now() const { return _now; }
    bool empty() const { return _waiting.empty(); }
    /// Milliseconds until the next one is due; infinity without any.
    double untilNext() const;

private:
    using Key = std::pair<double, Id>; ///< due time, then order of creation
    std::map<Key, std::function<void()>> _waiting;
    std::map<Id, double> _due;
    double _now = 0;
    Id _lastId = 0;
};

/// The timers of one owner, which end with it. Declare it as a last member.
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
