#pragma once
#include "base/Value.h"
#include "orvo/autoplay/TestQueue.h"

namespace dunmire {

/// Plays machines one after another. Its arguments:
///
///     "autoTest"       the goal for each machine, a constant below
///     "slotId"         one id, several as "229,231", a hall ("classic", "online", "quest", "vip"), or all
///     "excludeSlotId"  a list of ids
///     "spinCount"      default 15; "bet": per line, default 100; "mute" and "loop": on if present
///
/// If the coins run out, the test ends after the present machine or hall.
class TestRunner : public TestQueue {
public:
    static constexpr int FULL_TEST = 1;      ///< a spin, free spins and a bonus game, if the machine has them
    static constexpr int FAST_TEST = 2;      ///< a spin
    static constexpr int BONUS_TEST = 3;     ///< a bonus game
    static constexpr int CUSTOM_TEST = 4;    ///< "spinCount" spins
    static constexpr int FREE_SPIN_TEST = 5; ///< free spins
    static constexpr int SPIN_TEST = 6;      ///< "spinCount" spins

    explicit TestRunner(Value args);
    void complete() override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestRunner"; }

private:
    void setup();
    void bus_onMoneyNotEnough() { removeTests(); }

    Value _args;
    bool _loop = false;
};

/// Plays automatically from the login on. During the test the stage ignores touches; after the test the game
/// quits.
class AndroidTestRunner : public TestQueue {
public:
    explicit AndroidTestRunner(const Value& args);
    void test(std::function<void()> onComplete = {}) override;
    void complete() override;
    std::function<void()> exit; ///< replaces the game's own exit, for tests

protected:
    std::string profilerLabel() const override { return "autoplay::AndroidTestRunner"; }
};

}
