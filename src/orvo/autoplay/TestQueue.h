#pragma once
#include "orvo/autoplay/TestCase.h"
#include "orvo/engine/StepRunner.h"

#include <vector>

namespace dunmire {

/// Runs several steps one after another as a single step. Each step starts in a later turn of the main loop
/// than nextTest(), so that the list can be changed while it runs.
class TestQueue : public TestCase {
public:
    TestQueue();
    void addTest(Ref<TestCase> value) { _testArray.push_back(std::move(value)); }
    void removeTests() { _testArray.clear(); }
    void test(std::function<void()> onComplete = {}) override;
    virtual void nextTest(); ///< starts the next step, or completes the queue

protected:
    size_t _index = 0; ///< index of the next step
    std::vector<Ref<TestCase>> _testArray;

private:
    StepRunner _steps;
};

}
