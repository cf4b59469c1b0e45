#pragma once
#include "base/Scope.h"
#include "orvo/autoplay/TestQueue.h"

#include <set>
#include <string>

namespace dunmire {

class ISlotGame;

/// Settings for the automatic test of a machine.
struct SlotTest {
    int spinCount = 15;
    double bet = 100; ///< per line
    int mode = 1;     ///< one of TestRunner's constants
};

/// Tests one machine: opens it, looks at its paytable and the jackpot collections, spins until its goals are
/// met, and leaves it. A room of several machines is tested with each number of machines.
class TestSlot : public TestCase {
public:
    /// Mode -1 keeps the machine's own mode.
    TestSlot(int slotId, int slotMode, SlotTest how);
    int slotId() const { return _slotId; }
    int slotMode() const { return _slotMode; }
    void test(std::function<void()> onComplete = {}) override;
    void complete() override;

protected:
    std::string profilerLabel() const override;

private:
    void listen();
    void setGoals();
    bool isDone() const;
    /// The one delayed call of the test; a new one replaces it.
    void later(double seconds, void (TestSlot::*next)());
    void contexts_onOpened(const std::string& name);

    void openPaytable();
    void visitCollections();
    void startSpinning();
    void trySpin();
    static void refuseAlert();
    void bus_onRollComplete();
    void tryFinish();
    void giveUp();
    void leave();

    int _slotId, _slotMode;
    SlotTest _how;
    int _spinsLeft = 0, _machines = 0; ///< spins and numbers of machines that are still to be tested
    int _spin = 0, _bonus = 1,
        _freespin = 1; ///< occurrences so far; 1 from the start for a feature that the machine lacks
    void (TestSlot::*_onSlotOpen)() = nullptr; ///< next step after the machine's screen opens
    bool _isLeaving = false;
    Timers::Id _pending = 0;
    Scope _listening;
};

/// Tests all machines of one hall that are open to the player, in the order of their names.
class TestSlots : public TestQueue {
public:
    TestSlots(std::string type, std::set<int> excluded, SlotTest how)
        : _type(std::move(type)), _excluded(std::move(excluded)), _how(how) {}
    void test(std::function<void()> onComplete = {}) override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestSlots"; }

private:
    std::string _type;
    std::set<int> _excluded;
    SlotTest _how;
};

}
