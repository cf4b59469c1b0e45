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

/// An object that moves with the display's clock, such as a clip, a particle system or a reel.
class Animatable {
public:
    virtual void advanceTime(double seconds) = 0;

protected:
    ~Animatable() = default;
};

/// Options of a tween.
struct Timing {
    double seconds = 0;
    Ease ease = ease::linear;
    double delay = 0;
    int repeat = 1; ///< number of runs; 0 repeats for ever
    double repeatDelay = 0;
    bool reverse = false; ///< every second run goes backwards
    bool round = false;   ///< rounds values to whole numbers
    bool isData = false;  ///< the goals come from a table, so a property that the target lacks is no error
    std::function<void()> onStart = {};
    std::function<void()> onUpdate = {};
    std::function<void()> onComplete = {};
};

/// A property of the target, and its value at the end of the tween.
struct Goal {
    std::string_view property;
    double value;
};

/// The display's clock. It stands still while the game is in the background.
///
/// Delayed and repeating calls, tweens and animatables run in the order in which they were added. An entry that
/// is added during advance() starts with the next frame.
class Scheduler {
public:
    using Id = uint32_t; ///< 0 is no entry
    static constexpr int FOREVER = 2147483647;

    Scheduler();
    ~Scheduler();

    Id after(double seconds, std::function<void()> call);
    /// If the interval is shorter than a frame, the call runs several times in a frame.
    Id every(double seconds, std::function<void()> call, int count = FOREVER);

    /// Moves properties of the target from their values at the tween's start to the goals. A property that the
    /// target lacks is skipped, and logged as an error unless timing.isData is set.
    /// The tween ends without onComplete if its target ends or it is cancelled; the properties keep their
    /// values.
    Id tween(Object* target, std::initializer_list<Goal> goals, Timing timing);
    Id tween(Object* target, std::vector<Goal> goals, Timing timing);
    /// Calls `apply` with a number that runs from `from` to `to`.
    Id tween(double from, double to, std::function<void(double)> apply, Timing timing);

    /// Adding an animatable twice counts once. It must be removed before it is destroyed.
    void add(Animatable* animatable);
    void remove(Animatable* animatable);
    bool has(const Animatable* animatable) const;

    void cancel(Id id);
    bool has(Id id) const;
    void removeTweens(const Object* target);
    /// Calls the function when the tween has finished, lost its target or been cancelled (then one frame
    /// later).
    void whenGone(Id tween, std::function<void()> call);

    void advance(double seconds);
    /// Removes all entries, animatables included.
    void purge();
    /// Seconds that this clock has run.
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
