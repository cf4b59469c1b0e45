#pragma once
#include "base/Event.h"
#include "base/Timers.h"
#include "orvo/autoplay/ITest.h"

#include <string>

namespace dunmire {

/// One step of automated play. It logs its start, end and duration, calls back and dispatches "complete".
/// Derived classes call the base's test() first, then do their work, and finish with complete().
class TestCase : public EventDispatcher, public ITest {
public:
    TestCase();
    void test(std::function<void()> onComplete = {}) override;
    /// Ends the step. If it isn't the running one, this only logs an error.
    virtual void complete();

protected:
    /// Calls the function on a runtime timer, which is cancelled when this object is destroyed.
    virtual Timers::Id delayCall(std::function<void()> func, double delaySec = 1);
    virtual void clearDelayCall(Timers::Id id) { _timers.cancel(id); }
    /// The step's name in the log; it must be the same at the start and at the end.
    virtual std::string profilerLabel() const;

private:
    std::function<void()> _onComplete;
    TimerScope _timers;
};

}
