/*
 * Runs delayed calls, tweens and animatables as entries of one list, which advance() walks once
 * per frame in the order of adding. An entry moves itself on and reports whether it continues.
 * Cancelling and removing only mark an entry as retired; it is found through its id in _byId or
 * its pointer in _animatables. During a walk the list may grow but doesn't shrink, so indexes and
 * entry pointers stay valid when a callback adds or cancels entries. When the walk ends, Done
 * takes the retired entries out.
 */
#include "base/Scheduler.h"

#include "base/Guard.h"
#include "base/Log.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

struct Scheduler::Entry {
    virtual ~Entry() = default;
    /// Moves the entry on. False when it is finished.
    virtual bool advance(double seconds) = 0;
    virtual bool moves(const Object*) const { return false; }

    Id id = 0;
    bool retired = false;
    /// Callback for the entry's end; allocated on demand, because few entries have one
    std::unique_ptr<std::function<void()>> whenGone;
};

struct Scheduler::Call : Entry {
    std::function<void()> call;
    double interval = 0, elapsed = 0;
    int left = 1;

    bool advance(double seconds) override {
        elapsed += seconds;
        // tolerance for rounding errors: 60 frames of 1/60 s must count as one second
        while (elapsed >= interval - 1e-9 && !retired) {
            // One long step makes up for several calls: with an interval of 0.01 and a step of
            // 0.035, the call runs three times and 0.005 stays for the next frame. The time is
            // subtracted first, so a call that throws isn't due again for the same interval.
            elapsed -= interval;
            bool last = left != FOREVER && --left <= 0;
            if (last) {
                // retired before the call runs, so that has(id) is false inside it
                retired = true;
                auto function = std::move(call);
                function();
                return false;
            }
            call();
            // An interval of 0 doesn't use up elapsed, so without this exit an endless call would
            // never leave the loop. It runs once per step instead.
            if (interval <= 0) break;
        }
        return !retired;
    }
};

namespace {
/// Not inlined, because few tweens round, and the inlined call would slow down all of them.
[[gnu::noinline]] double wholeNumber(double value) { return std::round(value); }
}

/// Thousands of tweens run in a frame, so the members that every step needs come first and fit two cache lines.
struct Scheduler::Tween : Entry {
    struct Part {
        const Property* property = nullptr;
        void (*set)(Object&, double) = nullptr;
        double from = 0, to = 0;
    };
    struct Calls {
        std::function<void(double)> apply;
        std::function<void()> onStart, onUpdate, onComplete;
    };

    WeakRef<Object> target;
    double elapsed = 0, delay = 0, length = 0;
    Ease ease = ease::linear;
    bool free = false; ///< calls a function with the value instead of setting a property
    bool started = false, reverse = false, round = false;
    int run = 0, repeat = 1;
    // The first goal is stored in place, so a tween of a single property needs no allocation for
    // its parts.
    Part first;
    std::vector<Part> others;
    std::unique_ptr<Calls> calls;
    double repeatDelay = 0;

    Tween(Timing timing)
        : delay(timing.delay), length(timing.seconds > 0 ? timing.seconds : 0), ease(timing.ease),
          reverse(timing.reverse), round(timing.round), repeat(timing.repeat), repeatDelay(timing.repeatDelay) {
        if (timing.onStart || timing.onUpdate || timing.onComplete) {
            calls = std::make_unique<Calls>();
            calls->onStart = std::move(timing.onStart);
            calls->onUpdate = std::move(timing.onUpdate);
            calls->onComplete = std::move(timing.onComplete);
        }
    }

    // A free tween has an empty target, so without the first test removeTweens(nullptr) would
    // match it.
    bool moves(const Object* object) const override { return !free && target.get() == object; }

    bool advance(double seconds) override {
        Object* object = target.get();
        if (!object && !free) return false;
        elapsed += seconds;
        if (elapsed < delay - 1e-9) return true;
        if (!started) {
            started = true;
            // Start values are read when the delay is over, not when the tween is added, so
            // changes made during the delay count. They are read before onStart, so changes made
            // by onStart don't.
            if (object) {
                begin(first, *object);
                for (Part& part : others) begin(part, *object);
            }
            if (!call(&Calls::onStart)) return false;
        }

        double passed = elapsed - delay;
        // A length of 0 ends its run at once, which also avoids the division by zero below.
        bool runEnds = passed >= length - 1e-9;
        bool back = reverse && run % 2 == 1;
        double progress = back ? 0 : 1;
        // A backward run feeds the ease mirrored time and so retraces the forward curve: with a
        // length of 2 and 0.5 passed, it asks for ease(0.75).
        if (!runEnds) progress = ease(back ? 1 - passed / length : passed / length);
        Ref<Object> kept(object);
        if (!move(first, object, progress)) return false;
        for (size_t i = 0; i < others.size(); ++i) {
            if (!move(others[i], object, progress)) return false;
        }
        if (calls && !call(&Calls::onUpdate)) return false;
        if (!runEnds) return true;

        ++run;
        if (repeat == 0 || run < repeat) {
            // The overshoot counts towards the next run. With length 1, no delay, repeatDelay 0.5
            // and 1.1 passed, elapsed becomes -0.4, so the next run starts 0.4 s later. At most
            // one run ends per step. With length 0 the overshoot is dropped, as no run would ever
            // use it up.
            elapsed = length == 0 ? delay - repeatDelay : passed - length + delay - repeatDelay;
            return true;
        }
        // Set before onComplete, so that has(id) is already false inside it.
        retired = true;
        call(&Calls::onComplete);
        return false;
    }

private:
    static void begin(Part& part, const Object& object) {
        // A property that can't be read starts at its goal, so it holds that value throughout.
        if (part.property) part.from = part.property->getNumber ? part.property->getNumber(object) : part.to;
    }

    /// False if the setter or function cancelled this tween.
    bool move(const Part& part, Object* object, double progress) {
        // The goal is used directly at the end, because the sum could miss it by a rounding error.
        double value = progress == 1 ? part.to : part.from + (part.to - part.from) * progress;
        if (round) value = wholeNumber(value);
        if (part.set)
            part.set(*object, value);
        else if (free)
            calls->apply(value);
        return !retired;
    }

    /// Calls onStart, onUpdate or onComplete. False if that cancelled this tween; the copy keeps the running
    /// function alive in that case.
    bool call(std::function<void()> Calls::* function) {
        if (!calls || !(*calls.*function)) return true;
        auto kept = *calls.*function;
        kept();
        return !retired;
    }
};

struct Scheduler::Animation : Entry {
    Animatable* animatable = nullptr;

    // Has no end of its own: it continues until remove() or purge() retires it. After
    // advanceTime() only the entry is read, so the animatable may remove itself in there.
    bool advance(double seconds) override {
        animatable->advanceTime(seconds);
        return !retired;
    }
};

// Constructor and destructor are defined here because the list's unique_ptrs need the complete
// Entry, which the header only declares.
Scheduler::Scheduler() = default;
Scheduler::~Scheduler() = default;

Scheduler::Id Scheduler::add(std::unique_ptr<Entry> entry) {
    Id id = ++_lastId;
    // 0 means "no entry", so it is skipped when the counter wraps around.
    if (id == 0) id = ++_lastId;
    entry->id = id;
    _byId[id] = entry.get();
    _entries.push_back(std::move(entry));
    return id;
}

Scheduler::Id Scheduler::after(double seconds, std::function<void()> call) {
    return every(seconds, std::move(call), 1);
}

Scheduler::Id Scheduler::every(double seconds, std::function<void()> call, int count) {
    auto entry = std::make_unique<Call>();
    entry->call = std::move(call);
    // Negative numbers and NaN become 0 as well, since the comparison is false for them.
    entry->interval = seconds > 0 ? seconds : 0;
    entry->left = count;
    return add(std::move(entry));
}

Scheduler::Id Scheduler::tween(Object* target, std::initializer_list<Goal> goals, Timing timing) {
    return tween(target, std::vector<Goal>(goals), std::move(timing));
}

Scheduler::Id Scheduler::tween(Object* target, std::vector<Goal> goals, Timing timing) {
    if (!target) return 0;
    const bool isData = timing.isData;
    auto entry = std::make_unique<Tween>(std::move(timing));
    entry->target = target;
    for (const Goal& goal : goals) {
        const Property* property = target->type().find(goal.property);
        if (!property || !property->setNumber) {
            if (!isData)
                logError(fmt::format("tween: {} has no numeric property \"{}\"", target->type().name(),
                                     goal.property));
            continue;
        }
        Tween::Part part{property, property->setNumber, 0, goal.value};
        if (entry->first.property)
            entry->others.push_back(part);
        else
            entry->first = part;
    }
    // Added even if every goal was skipped: the tween then moves nothing, but still takes its time
    // and calls its callbacks.
    return add(std::move(entry));
}

Scheduler::Id Scheduler::tween(double from, double to, std::function<void(double)> apply, Timing timing) {
    auto entry = std::make_unique<Tween>(std::move(timing));
    entry->free = true;
    entry->first.from = from;
    entry->first.to = to;
    if (!entry->calls) entry->calls = std::make_unique<Tween::Calls>();
    entry->calls->apply = std::move(apply);
    return add(std::move(entry));
}

void Scheduler::add(Animatable* animatable) {
    if (!animatable || _animatables.contains(animatable)) return;
    auto entry = std::make_unique<Animation>();
    entry->animatable = animatable;
    _animatables[animatable] = entry.get();
    _entries.push_back(std::move(entry));
}

void Scheduler::remove(Animatable* animatable) {
    auto known = _animatables.find(animatable);
    if (known == _animatables.end()) return;
    // The entry outlives this call, but a retired entry is skipped and doesn't touch the
    // animatable again. Erasing it from the map lets the same animatable be added anew at once.
    known->second->retired = true;
    _animatables.erase(known);
    _untidy = true;
}

bool Scheduler::has(const Animatable* animatable) const { return _animatables.contains(animatable); }

bool Scheduler::has(Id id) const {
    auto known = _byId.find(id);
    // The retired test matters during an entry's last callback, when its id is still in _byId.
    return known != _byId.end() && !known->second->retired;
}

void Scheduler::retire(Entry& entry) {
    entry.retired = true;
    _untidy = true;
    if (entry.id) _byId.erase(entry.id);
    // The waiting function isn't run here, inside the caller's cancel(), but as a new entry in the
    // next advance().
    if (auto waiting = std::move(entry.whenGone)) after(0, std::move(*waiting));
}

void Scheduler::cancel(Id id) {
    if (auto known = _byId.find(id); known != _byId.end()) retire(*known->second);
}

void Scheduler::removeTweens(const Object* target) {
    // Indexes and a fixed count, because retire() may append a call to the list, which would
    // invalidate iterators.
    for (size_t i = 0, count = _entries.size(); i < count; ++i) {
        Entry& entry = *_entries[i];
        if (!entry.retired && entry.moves(target)) retire(entry);
    }
}

// An entry holds one waiting function, so a second one replaces the first. For an id that is no
// longer known, the function runs in the next advance().
void Scheduler::whenGone(Id tween, std::function<void()> call) {
    auto known = _byId.find(tween);
    if (known == _byId.end())
        after(0, std::move(call));
    else
        known->second->whenGone = std::make_unique<std::function<void()>>(std::move(call));
}

void Scheduler::advance(double seconds) {
    // A callback that calls advance() has no effect, and those seconds aren't added to the clock.
    if (_advancing) return;
    _advancing = true;
    struct Done {
        Scheduler& scheduler;
        ~Done() {
            scheduler._advancing = false;
            if (std::exchange(scheduler._untidy, false)) {
                // retired entries are destroyed last, because their destructors may remove further entries
                std::vector<std::unique_ptr<Entry>> kept, retired;
                kept.reserve(scheduler._entries.size());
                for (auto& entry : scheduler._entries) {
                    (entry->retired ? retired : kept).push_back(std::move(entry));
                }
                // The list is complete again before the retired entries are destroyed at the end
                // of this block. Whatever their destructors retire sets _untidy anew and is
                // cleared out after the next walk.
                scheduler._entries = std::move(kept);
            }
        }
    } done{*this};

    _now += seconds;
    size_t i = 0;
    // if an entry throws, the loop goes on with the next entry, so that one error doesn't stop the others
    for (const size_t count = _entries.size(); i < count; ++i) {
        if (guarded([&] { advance(i, count, seconds); })) break;
        // An entry that threw in its last callback is retired but still registered, so this
        // finishes its removal. A repeating call that threw isn't retired and continues next
        // frame.
        if (_entries[i]->retired) retire(*_entries[i]);
    }
}

/// Advances the entries from index i on. If one throws, i is the index of that entry.
void Scheduler::advance(size_t& i, size_t count, double seconds) {
    for (; i < count; ++i) {
        Entry* entry = _entries[i].get();
        if (entry->retired || entry->advance(seconds)) continue;
        // code that waits for the entry continues within this frame
        if (auto waiting = std::move(entry->whenGone)) (*waiting)();
        // An entry that was cancelled or purged in its own callback has already left _byId and
        // must not be retired twice. Animatables have id 0 and leave through remove().
        if (entry->id && _byId.contains(entry->id)) retire(*entry);
        _untidy = true;
    }
}

void Scheduler::purge() {
    _byId.clear();
    _animatables.clear();
    for (auto& entry : _entries) entry->retired = true;
    _untidy = true;
    // During a walk the entry whose callback called purge() is still running, so destruction is
    // left to Done. Otherwise the list is emptied first, so that destructors which call back find
    // no old entries. Functions passed to whenGone() are dropped, not called.
    if (!_advancing) {
        auto gone = std::move(_entries);
        _entries.clear();
    }
}

}
