#include "base/Scheduler.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

struct Scheduler::Entry {
    virtual ~Entry() = default;
    /// False when it has come to its end.
    virtual bool advance(double seconds) = 0;
    virtual bool moves(const Object*) const { return false; }

    Id id = 0;
    bool retired = false;
    std::function<void()> whenGone;
};

struct Scheduler::Call : Entry {
    std::function<void()> call;
    double interval = 0, elapsed = 0;
    int left = 1;

    bool advance(double seconds) override {
        elapsed += seconds;
        // a hair of tolerance: sixty frames of a sixtieth are a second
        while (elapsed >= interval - 1e-9 && !retired) {
            elapsed -= interval;
            bool last = left != FOREVER && --left <= 0;
            if (last) {
                // its id means nothing any more inside the call
                retired = true;
                auto function = std::move(call);
                function();
                return false;
            }
            call();
            if (interval <= 0) break;
        }
        return !retired;
    }
};

struct Scheduler::Tween : Entry {
    struct Part {
        const Property* property;
        double from, to;
    };

    WeakRef<Object> target;
    bool free = false; ///< hands its value to apply instead of a target
    std::function<void(double)> apply;
    std::vector<Part> parts;
    Timing timing;
    double elapsed = 0;
    int run = 0;
    bool started = false;

    bool moves(const Object* object) const override { return !free && target.get() == object; }

    bool advance(double seconds) override {
        Object* object = target.get();
        if (!object && !free) return false;
        elapsed += seconds;
        if (elapsed < timing.delay - 1e-9) return true;
        if (!started) {
            started = true;
            for (Part& part : parts) {
                if (object) part.from = part.property->getNumber ? part.property->getNumber(*object) : part.to;
            }
            if (timing.onStart) call(timing.onStart);
            if (retired) return false;
        }

        double passed = elapsed - timing.delay;
        double length = timing.seconds > 0 ? timing.seconds : 0;
        bool runEnds = passed >= length - 1e-9;
        double share = runEnds || length == 0 ? 1 : passed / length;
        bool back = timing.reverse && run % 2 == 1;
        double progress = runEnds ? (back ? 0 : 1) : timing.ease(back ? 1 - share : share);
        Ref<Object> kept(object);
        for (const Part& part : parts) {
            double value = progress == 1 ? part.to : part.from + (part.to - part.from) * progress;
            if (timing.round) value = std::round(value);
            if (free)
                apply(value);
            else
                part.property->setNumber(*object, value);
            if (retired) return false;
        }
        if (timing.onUpdate) call(timing.onUpdate);
        if (retired) return false;
        if (!runEnds) return true;

        ++run;
        if (timing.repeat == 0 || run < timing.repeat) {
            elapsed = passed - length + timing.delay - timing.repeatDelay;
            if (length == 0) elapsed = timing.delay - timing.repeatDelay;
            return true;
        }
        retired = true;
        if (timing.onComplete) call(timing.onComplete);
        return false;
    }

private:
    /// A callback may cancel this very tween, which must not destroy the function that is running.
    static void call(const std::function<void()>& function) {
        auto kept = function;
        kept();
    }
};

struct Scheduler::Animation : Entry {
    Animatable* animatable = nullptr;

    bool advance(double seconds) override {
        animatable->advanceTime(seconds);
        return !retired;
    }
};

Scheduler::Scheduler() = default;
Scheduler::~Scheduler() = default;

Scheduler::Id Scheduler::add(std::unique_ptr<Entry> entry) {
    Id id = ++_lastId;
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
    entry->interval = seconds > 0 ? seconds : 0;
    entry->left = count;
    return add(std::move(entry));
}

Scheduler::Id Scheduler::tween(Object* target, std::initializer_list<Goal> goals, Timing timing) {
    return tween(target, std::vector<Goal>(goals), std::move(timing));
}

Scheduler::Id Scheduler::tween(Object* target, std::vector<Goal> goals, Timing timing) {
    if (!target) return 0;
    auto entry = std::make_unique<Tween>();
    entry->target = target;
    entry->timing = std::move(timing);
    for (const Goal& goal : goals) {
        const Property* property = target->type().find(goal.property);
        if (property && property->setNumber) entry->parts.push_back({property, 0, goal.value});
    }
    return add(std::move(entry));
}

Scheduler::Id Scheduler::tween(double from, double to, std::function<void(double)> apply, Timing timing) {
    auto entry = std::make_unique<Tween>();
    entry->free = true;
    entry->apply = std::move(apply);
    entry->timing = std::move(timing);
    entry->parts.push_back({nullptr, from, to});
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
    known->second->retired = true;
    _animatables.erase(known);
    _untidy = true;
}

bool Scheduler::has(const Animatable* animatable) const { return _animatables.contains(animatable); }

bool Scheduler::has(Id id) const {
    auto known = _byId.find(id);
    return known != _byId.end() && !known->second->retired;
}

void Scheduler::retire(Entry& entry) {
    entry.retired = true;
    _untidy = true;
    if (entry.id) _byId.erase(entry.id);
    if (entry.whenGone) after(0, std::exchange(entry.whenGone, nullptr));
}

void Scheduler::cancel(Id id) {
    if (auto known = _byId.find(id); known != _byId.end()) retire(*known->second);
}

void Scheduler::removeTweens(const Object* target) {
    for (size_t i = 0, count = _entries.size(); i < count; ++i) {
        Entry& entry = *_entries[i];
        if (!entry.retired && entry.moves(target)) retire(entry);
    }
}

void Scheduler::whenGone(Id tween, std::function<void()> call) {
    auto known = _byId.find(tween);
    if (known == _byId.end())
        after(0, std::move(call));
    else
        known->second->whenGone = std::move(call);
}

void Scheduler::advance(double seconds) {
    if (_advancing) return;
    _advancing = true;
    struct Done {
        Scheduler& scheduler;
        ~Done() {
            scheduler._advancing = false;
            if (std::exchange(scheduler._untidy, false)) {
                // destroying a call may end objects that take more off the clock
                std::vector<std::unique_ptr<Entry>> kept, retired;
                kept.reserve(scheduler._entries.size());
                for (auto& entry : scheduler._entries) {
                    (entry->retired ? retired : kept).push_back(std::move(entry));
                }
                scheduler._entries = std::move(kept);
            }
        }
    } done{*this};

    _now += seconds;
    for (size_t i = 0, count = _entries.size(); i < count; ++i) {
        Entry* entry = _entries[i].get();
        if (entry->retired || entry->advance(seconds)) continue;
        // whoever waits for it goes on in this very frame
        if (auto waiting = std::exchange(entry->whenGone, nullptr)) waiting();
        if (entry->id && _byId.contains(entry->id)) retire(*entry);
        _untidy = true;
    }
}

void Scheduler::purge() {
    _byId.clear();
    _animatables.clear();
    for (auto& entry : _entries) entry->retired = true;
    _untidy = true;
    if (!_advancing) {
        auto gone = std::move(_entries);
        _entries.clear();
    }
}

}
