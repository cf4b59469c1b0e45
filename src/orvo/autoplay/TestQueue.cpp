/*
 * Plays its list by handing the StepRunner one step at a time. When a step reports its end, the
 * runner is empty and calls onIdle, which leads back to nextTest() until the index reaches the end
 * of the list.
 */
#include "orvo/autoplay/TestQueue.h"

#include "base/Guard.h"
#include "orvo/engine/debug/Profiler.h"

namespace dunmire {

TestQueue::TestQueue() {
    _steps.onIdle = [this] { nextTest(); };
}

void TestQueue::test(std::function<void()> onComplete) {
    TestCase::test(std::move(onComplete));
    // ignore reports from steps of an earlier run
    _steps.abandon();
    _steps.clear();
    _index = 0;
    nextTest();
}

void TestQueue::nextTest() {
    if (_index >= _testArray.size()) return complete();
    // The reference keeps the step alive even if removeTests() empties the list meanwhile.
    Ref<TestCase> step = _testArray[_index++];
    _steps.add({}, [this, step](StepRunner::Done done) {
        TestCase::delayCall(
            [this, step, done] {
                if (guarded([&] { step->test(done); })) return;
                // A step that threw may have left profiler entries open; the queue's own entry
                // must be the current one again before the next step starts.
                Profiler::returnTo("TestCase: " + profilerLabel());
                done();
            },
            0.00001);
    });
    _steps.next();
}

}
