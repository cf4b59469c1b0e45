#pragma once
#include "base/Event.h"
#include "base/Timers.h"
#include "orvo/autoplay/ITest.h"

#include <string>

namespace dunmire {

/// One step of automated play. It logs its start and its end, measures the time between, calls back and
/// dispatches "complete". Derived classes do their work in test(), after the base's, and end with complete().
class TestCase : public EventDispatcher, public ITest {
public:
    TestCase();
    void test(std::function<void()> onComplete = {}) override;
    /// Nothing happens, but for an Error line, when the step is not the one that runs.
    virtual void complete();

protected:
    /// On a runtime timer, which ends with the step object.
    virtual Timers::Id delayCall(std::function<void()> func, double delaySec = 1);
    virtual void clearDelayCall(Timers::Id id) { _timers.cancel(id); }
    /// What the step is called in the log; the same at its end as at its start.
    virtual std::string profilerLabel() const;

private:
    std::function<void()> _onComplete;
    TimerScope _timers;
};

}
