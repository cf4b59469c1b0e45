/*
 * Keeps an undo step for whatever is started through it: calls, tweens, listeners, animatables and
 * scripts. end() runs these steps from the newest to the oldest. Scheduler entries use their id,
 * shifted into the upper 32 bits, as key, while add() counts its keys up from below, so both kinds
 * share one list.
 */
#include "base/Scope.h"

#include <algorithm>

namespace dunmire {

uint64_t Scope::add(std::function<void()> end) {
    _entries.push_back({++_lastKey, std::move(end)});
    return _lastKey;
}

void Scope::forget(uint64_t key) {
    auto entry = std::find_if(_entries.rbegin(), _entries.rend(), [&](const Entry& e) { return e.key == key; });
    if (entry == _entries.rend()) return;
    // Moved out first, so that whatever the function holds is destroyed only after the list is
    // consistent again.
    auto end = std::move(entry->end);
    _entries.erase(std::next(entry).base());
}

Scope::Id Scope::keep(Id id) {
    // finished calls and tweens are forgotten from time to time, so that a long-lived scope does not grow
    if (_entries.size() >= 64 && (_entries.size() & (_entries.size() - 1)) == 0) {
        // Happens at sizes 64, 128, 256 and so on. Keys from add() have no upper half and are
        // kept.
        std::erase_if(_entries, [this](const Entry& entry) {
            return entry.key >> 32 && !_scheduler.has(Id(entry.key >> 32));
        });
    }
    if (id) _entries.push_back({uint64_t(id) << 32, [this, id] { _scheduler.cancel(id); }});
    return id;
}

Scope::Id Scope::after(double seconds, std::function<void()> call) {
    return keep(_scheduler.after(seconds, std::move(call)));
}

Scope::Id Scope::every(double seconds, std::function<void()> call, int count) {
    return keep(_scheduler.every(seconds, std::move(call), count));
}

Scope::Id Scope::tween(Object* target, std::initializer_list<Goal> goals, Timing timing) {
    return keep(_scheduler.tween(target, goals, std::move(timing)));
}

Scope::Id Scope::tween(double from, double to, std::function<void(double)> apply, Timing timing) {
    return keep(_scheduler.tween(from, to, std::move(apply), std::move(timing)));
}

void Scope::cancel(Id id) {
    if (!id) return;
    _scheduler.cancel(id);
    forget(uint64_t(id) << 32);
}

void Scope::on(EventDispatcher& dispatcher, std::string_view type, std::function<void(Event&)> function) {
    auto id = dispatcher.listen(type, std::move(function));
    // The weak reference lets the dispatcher expire before the scope does.
    add([weak = WeakRef<EventDispatcher>(&dispatcher), id] {
        if (weak) weak->unlisten(id);
    });
}

void Scope::animate(Animatable& animatable) {
    _scheduler.add(&animatable);
    add([this, &animatable] { _scheduler.remove(&animatable); });
}

void Scope::defer(std::function<void()> call) { add(std::move(call)); }

void Scope::run(Script script) {
    auto runner = std::make_shared<ScriptRunner>(std::move(script), _scheduler);
    // Registered before start(), so that the key exists by the time the script's end asks to
    // forget it.
    uint64_t key = add([runner] { runner->cancel(); });
    runner->start([this, key] { forget(key); });
}

void Scope::end() {
    while (!_entries.empty()) {
        auto end = std::move(_entries.back().end);
        // Removed before it runs, so a step that calls forget() or end() doesn't meet itself
        // again. Steps added meanwhile run too.
        _entries.pop_back();
        end();
    }
}

}
