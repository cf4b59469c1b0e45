#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <string>

namespace dunmire {

/// Runs steps one at a time, the next when the running one has reported its end.
///
///     _steps.add("open lobby", [this](StepRunner::Done done) { openSoon(done); });
///     _steps.next();
///
/// Whoever queues decides when the first step starts; from then on the end of one starts the next, inside the
/// call that reports it (or, when that comes from the start of the step itself, right after it). A report of a
/// step that is no longer the running one does nothing, so a step that was abandoned may report as late as it
/// likes. One that throws is logged, has ended, and the queue goes on.
class StepRunner {
public:
    /// Tells that the step has ended. Copies are the same report: only the first call counts.
    class Done {
    public:
        Done() = default;
        void operator()() const;
        /// Whether the step is still the running one.
        bool waiting() const;
        explicit operator bool() const { return waiting(); }

    private:
        friend class StepRunner;
        Done(std::weak_ptr<StepRunner*> runner, unsigned step) : _runner(std::move(runner)), _step(step) {}
        std::weak_ptr<StepRunner*> _runner;
        unsigned _step = 0;
    };
    using Run = std::function<void(Done)>;

    StepRunner();
    ~StepRunner();
    StepRunner(const StepRunner&) = delete;

    /// The name is for the log, should the step fail.
    void add(std::string name, Run run);
    /// Starts the oldest waiting step. Does nothing while one runs or the gate is closed.
    void next();

    void clear();   ///< drops the waiting steps; the running one goes on
    void abandon(); ///< forgets the running step, without starting the next

    bool running() const { return _running != 0; }
    size_t waiting() const { return _steps.size(); }

    /// Asked before each start; while it says no, steps wait for the next call of next().
    std::function<bool()> gate;
    /// Called by next() when nothing runs and nothing waits.
    std::function<void()> onIdle;
    /// Called when a step has thrown, before the next one starts; without it the message is only logged.
    std::function<void(const std::string& message)> onFailed;

private:
    struct Step {
        std::string name;
        Run run;
    };
    std::deque<Step> _steps;
    std::shared_ptr<StepRunner*> _self;
    unsigned _running = 0, _last = 0;
    bool _starting = false;
};

}
