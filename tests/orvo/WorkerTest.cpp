/*
 * Checks that a job that throws has its error logged and its callback still called, before that of
 * the next job; log and callbacks write into one string, which shows the order.
 */
#include "orvo/engine/Worker.h"
#include "base/Log.h"

using namespace dunmire;

TEST(Worker, LogsTheErrorOfAJobAndStillCallsBack) {
    std::string seen;
    auto before = setLogSink([&](std::string_view, std::string_view text) { seen += std::string(text) + ";"; });
    Timers timers;
    Worker worker(timers, Worker::Pace::inStep);
    worker.add([] { throw std::runtime_error("damaged"); }, [&] { seen += "first;"; });
    worker.add([] {}, [&] { seen += "second;"; });
    timers.advance(1);
    setLogSink(before);
    EXPECT_EQ(seen, "damaged;first;second;");
}
