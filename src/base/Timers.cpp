/*
 * Keeps one-shot timers in two maps that change together: one sorted by due time and id for
 * running them, one from id to due time, so that cancel() can build the sorted key. TimerScope
 * remembers the ids of its pending timers and cancels them through the same Timers.
 */
#include "base/Timers.h"

#include "base/Guard.h"

#include <cmath>

namespace dunmire {

Timers::Id Timers::after(double milliseconds, std::function<void()> call) {
    double due = _now + (milliseconds > 0 ? milliseconds : 0);
    Id id = ++_lastId;
    _due[id] = due;
    _waiting.emplace(Key(due, id), std::move(call));
    return id;
}

void Timers::cancel(Id id) {
    auto known = _due.find(id);
    if (known == _due.end()) return;
    auto call = _waiting.extract({known->second, id});
    _due.erase(known);
}

double Timers::untilNext() const {
    if (_waiting.empty()) return std::numeric_limits<double>::infinity();
    return std::max(0.0, _waiting.begin()->first.first - _now);
}

void Timers::advance(double milliseconds) {
    _now += milliseconds;
    // Timers created during this run have higher ids and are skipped, even if already due.
    // Otherwise a call that does after(0) again and again would never let the loop end.
    const Id newest = _lastId;
    auto next = _waiting.begin();
    while (next != _waiting.end() && next->first.first <= _now) {
        Key key = next->first;
        if (key.second > newest) {
            ++next;
            continue;
        }
        auto call = _waiting.extract(next);
        _due.erase(key.second);
        guarded(call.mapped());
        // Searched anew by key, because the call may have cancelled the timer that a saved
        // iterator pointed to.
        next = _waiting.upper_bound(key);
    }
}

Timers::Id TimerScope::after(double milliseconds, std::function<void()> call) {
    // The id is known only after the callback is made, so both share it through a pointer.
    auto id = std::make_shared<Timers::Id>();
    *id = _timers.after(milliseconds, [this, id, call = std::move(call)] {
        _ids.erase(*id);
        // copied, because the call may end this scope and destroy the captured function while it runs
        auto running = call;
        running();
    });
    _ids.insert(*id);
    return *id;
}

void TimerScope::cancel(Timers::Id id) {
    if (_ids.erase(id)) _timers.cancel(id);
}

void TimerScope::end() {
    for (Timers::Id id : std::exchange(_ids, {})) _timers.cancel(id);
}

}
