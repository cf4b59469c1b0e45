/*
 * Checks that queued steps run one after another, each ended by its own report. Reports may be
 * late, repeated or followed by an exception, and none of these may end a different step.
 */
#include "orvo/engine/StepRunner.h"
#include "base/Log.h"

using namespace dunmire;

TEST(StepRunner, IgnoresReportsOfEarlierSteps) {
    StepRunner runner;
    std::string seen;
    std::vector<StepRunner::Done> reports;
    for (char name : {'a', 'b', 'c'}) {
        runner.add({name}, [&, name](StepRunner::Done done) {
            seen += name;
            reports.push_back(done);
        });
    }
    runner.onIdle = [&] { seen += '.'; };
    runner.next();
    // Step "a" has not reported yet, so this second call must not start "b".
    runner.next();
    EXPECT_EQ(seen, "a");
    reports[0]();
    reports[0]();
    EXPECT_EQ(seen, "ab") << "the second report of a step must not end the next one";
    // Abandoning ends "b" without starting "c"; its late report is then ignored, and next() has to
    // resume the queue.
    runner.abandon();
    reports[1]();
    EXPECT_EQ(seen, "ab");
    runner.next();
    reports[2]();
    EXPECT_EQ(seen, "abc.");
}

TEST(StepRunner, ContinuesAfterAStepThatThrows) {
    std::string log, seen;
    auto before = setLogSink([&](std::string_view type, std::string_view text) {
        log += std::string(type) + ":" + std::string(text) + ";";
    });
    StepRunner runner;
    runner.add("first", [](StepRunner::Done) { throw std::runtime_error("no layout"); });
    runner.add("second", [&](StepRunner::Done done) {
        // The step has already ended when it throws, so the error is logged but "third" must not
        // run twice.
        done();
        throw std::runtime_error("late");
    });
    runner.add("third", [&](StepRunner::Done done) {
        seen += "third";
        done();
    });
    runner.next();
    setLogSink(before);
    EXPECT_EQ(seen, "third");
    EXPECT_EQ(log, "Error:first: no layout;Error:second: late;");
}

TEST(StepRunner, CanBeDestroyedByAStepAndRunsLongQueues) {
    auto runner = std::make_unique<StepRunner>();
    int count = 0;
    // Each step reports at once; a nested call per step could exhaust the stack.
    for (int i = 0; i < 100000; ++i) {
        runner->add({}, [&](StepRunner::Done done) {
            ++count;
            done();
        });
    }
    runner->add({}, [&](StepRunner::Done done) {
        // The running step destroys its runner, so done() must cope with a runner that is gone.
        runner.reset();
        done();
    });
    runner->next();
    EXPECT_EQ(count, 100000);
    EXPECT_FALSE(runner);
}
