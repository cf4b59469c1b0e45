#pragma once
#include "base/Value.h"
#include "orvo/autoplay/TestQueue.h"

namespace dunmire {

/// Plays machines one after another, as its arguments tell:
///
///     "autoTest"       what is wanted of each machine, below
///     "slotId"         one id, several as "229,231", a hall ("classic", "online", "quest", "vip"), or all
///     "excludeSlotId"  a list of ids
///     "spinCount"      15; "bet" per line 100; "mute" and "loop" when they are there
///
/// When the coins run out, it ends with the machine or hall that it is at.
class TestRunner : public TestQueue {
public:
    static constexpr int FULL_TEST = 1;      ///< a spin, free spins and a bonus game, as far as it has them
    static constexpr int FAST_TEST = 2;      ///< a spin
    static constexpr int BONUS_TEST = 3;     ///< a bonus game
    static constexpr int CUSTOM_TEST = 4;    ///< so many spins
    static constexpr int FREE_SPIN_TEST = 5; ///< free spins
    static constexpr int SPIN_TEST = 6;      ///< so many spins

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

/// Automatic play from the login on. The stage takes no touches meanwhile, and at its end the game quits.
class AndroidTestRunner : public TestQueue {
public:
    explicit AndroidTestRunner(const Value& args);
    void test(std::function<void()> onComplete = {}) override;
    void complete() override;
    std::function<void()> exit; ///< in place of the game's own

protected:
    std::string profilerLabel() const override { return "autoplay::AndroidTestRunner"; }
};

}
