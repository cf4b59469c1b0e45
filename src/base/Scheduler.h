#pragma once
#include "base/Class.h"
#include "base/Ease.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <unordered_map>
#include <variant>
#include <vector>

namespace dunmire {

/// Something that moves with the display's clock while it is on it: a clip, a particle system, a reel.
class Animatable {
public:
    virtual void advanceTime(double seconds) = 0;

protected:
    ~Animatable() = default;
};

/// How a tween runs; used by every function that makes one.
struct Timing {
    double seconds = 0;
    Ease ease = ease::linear;
    double delay = 0;
    int repeat = 1; ///< 0 goes on for ever
    double repeatDelay = 0;
    bool reverse = false; ///< every second run goes back
    bool round = false;   ///< whole numbers only
    bool isData = false;  ///< the goals come from a table, which may name properties that the target lacks
    std::function<void()> onStart = {};
    std::function<void()> onUpdate = {};
    std::function<void()> onComplete = {};
};

/// A property and where a tween takes it.
struct Goal {
    std::string_view property;
    double value;
};

/// The display's clock. It stands still while the game is in the background.
///
/// Delayed and repeating calls, tweens and animatables all move in the order in which they were put on the
/// clock. Nothing runs inside the call that adds it: what is added during an advance starts with the next.
class Scheduler {
public:
    using Id = uint32_t; ///< 0 is nothing
    static constexpr int FOREVER = 2147483647;

    Scheduler();
    ~Scheduler();

    Id after(double seconds, std::function<void()> call);
    /// Calls shorter than a frame catch up within the frame.
    Id every(double seconds, std::function<void()> call, int count = FOREVER);

    /// Moves properties of the target from where they stand when the tween begins. A name that the target lacks
    /// is skipped, and is an error in the log unless the goals are data.
    /// A tween ends silently with its target, and leaves the values where they are when it is cancelled.
    Id tween(Object* target, std::initializer_list<Goal> goals, Timing timing);
    Id tween(Object* target, std::vector<Goal> goals, Timing timing);
    /// Hands a number that runs from one value to another to a function.
    Id tween(double from, double to, std::function<void(double)> apply, Timing timing);

    /// Adding twice counts once. The object must be taken off before it ends.
    void add(Animatable* animatable);
    void remove(Animatable* animatable);
    bool has(const Animatable* animatable) const;

    void cancel(Id id);
    bool has(Id id) const;
    void removeTweens(const Object* target);
    /// Whoever waits for a tween must hear of its end also when it was cancelled; then in a later frame.
    void whenGone(Id tween, std::function<void()> call);

    void advance(double seconds);
    /// Everything goes, animatables too.
    void purge();
    /// Seconds on this clock.
    double now() const { return _now; }
    size_t size() const { return _byId.size() + _animatables.size(); }

private:
    struct Entry;
    struct Call;
    struct Tween;
    struct Animation;

    Id add(std::unique_ptr<Entry> entry);
    void retire(Entry& entry);
    void advance(size_t& index, size_t count, double seconds);

    std::vector<std::unique_ptr<Entry>> _entries;
    std::unordered_map<Id, Entry*> _byId;
    std::unordered_map<const Animatable*, Entry*> _animatables;
    double _now = 0;
    Id _lastId = 0;
    bool _advancing = false;
    bool _untidy = false;
};

}
