/*
 * Brackets a step of automated play with log and profiler entries. test() stores the callback and
 * opens the profiler entry; complete() closes it, calls back and then dispatches "complete".
 */
#include "orvo/autoplay/TestCase.h"

#include "base/Guard.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/debug/Profiler.h"

namespace dunmire {

// A Runtime must exist before a step is created.
TestCase::TestCase() : _timers(Runtime::current().engine.timers()) {}

void TestCase::test(std::function<void()> onComplete) {
    _onComplete = std::move(onComplete);
    Profiler::enter("TestCase: " + profilerLabel());
    Console::println("Start Test Case: " + profilerLabel(), LogType::TEST);
}

void TestCase::complete() {
    // The callback may drop the last reference to this step, which still has to dispatch its
    // event.
    Ref<TestCase> self(this);
    // Profiler::exit() throws if this step isn't the running one
    if (!guarded([&] { Profiler::exit("TestCase: " + profilerLabel()); })) return;
    Console::println("Finish Test Case: " + profilerLabel(), LogType::TEST);
    // The callback is taken out first, so it runs once and may start this step again with a new
    // one.
    if (auto call = std::exchange(_onComplete, nullptr)) call();
    dispatch("complete");
}

Timers::Id TestCase::delayCall(std::function<void()> func, double delaySec) {
    return _timers.after(delaySec * 1000, [func = std::move(func)] { guarded(func); });
}

std::string TestCase::profilerLabel() const {
    std::string name = type().name();
    // Only the last dot is replaced: "a.b.Step" becomes "a.b::Step".
    if (size_t dot = name.rfind('.'); dot != name.npos) name.replace(dot, 1, "::");
    return name;
}

}
