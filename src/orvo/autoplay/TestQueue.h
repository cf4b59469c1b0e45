#pragma once
#include "orvo/autoplay/TestCase.h"
#include "orvo/engine/StepRunner.h"

#include <vector>

namespace dunmire {

/// Steps one after another, as one step. Each starts on a later turn of the main loop than the one that chose
/// it, so the list may change while it runs.
class TestQueue : public TestCase {
public:
    TestQueue();
    void addTest(Ref<TestCase> value) { _testArray.push_back(std::move(value)); }
    void removeTests() { _testArray.clear(); }
    void test(std::function<void()> onComplete = {}) override;
    virtual void nextTest(); ///< starts the next step, or completes the queue

protected:
    size_t _index = 0; ///< of the next step
    std::vector<Ref<TestCase>> _testArray;

private:
    StepRunner _steps;
};

}
