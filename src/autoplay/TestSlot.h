#pragma once
#include "base/Scope.h"
#include "orvo/autoplay/TestQueue.h"

#include <set>
#include <string>

namespace dunmire {

class ISlotGame;

/// How automatic play tests a machine.
struct SlotTest {
    int spinCount = 15;
    double bet = 100; ///< per line
    int mode = 1;     ///< see TestRunner
};

/// One machine: opens it, looks at its paytable and the jackpot collections, spins until its goals are met, and
/// leaves it. On a screen of several machines it does so for each number of them.
class TestSlot : public TestCase {
public:
    /// Mode -1 is the machine's own.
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
    /// The main flow waits for one thing at a time.
    void later(double seconds, void (TestSlot::*next)());
    void contexts_onOpened(const std::string& name);

    void openPaytable();
    void visitCollections();
    void startSpinning();
    void trySpin();
    void bus_onRollComplete();
    void tryFinish();
    void giveUp();
    void leave();

    int _slotId, _slotMode;
    SlotTest _how;
    int _spinsLeft = 0, _machines = 0;         ///< still to play, on this screen
    int _spin = 0, _bonus = 1, _freespin = 1;  ///< seen; what the machine doesn't have counts as seen
    void (TestSlot::*_onSlotOpen)() = nullptr; ///< what follows when its screen opens
    bool _isLeaving = false;
    Timers::Id _pending = 0;
    Scope _listening;
};

/// All machines of one hall that are open to players, by name.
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
