#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <string>

namespace dunmire {

/// Runs steps one at a time; the next one starts when the running step reports its end.
///
///     _steps.add("open lobby", [this](StepRunner::Done done) { openSoon(done); });
///     _steps.next();
///
/// Call next() to start the first step. After that, the report of a step's end starts the next step at once,
/// or, if it comes while the step is still being started, right after that. A report of a step that is not
/// running any more is ignored, so abandoned steps may report late. If a step throws, the exception is logged
/// and the queue goes on.
class StepRunner {
public:
    /// Reports the end of a step. Only the first call counts, also among copies.
    class Done {
    public:
        Done() = default;
        void operator()() const;
        /// True while the step is the running one.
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

    /// The name appears in the log if the step fails.
    void add(std::string name, Run run);
    /// Starts the oldest waiting step. Does nothing if a step is running or the gate returns false.
    void next();

    void clear();   ///< drops the waiting steps; the running one continues
    void abandon(); ///< ignores the running step from now on, without starting the next one

    bool running() const { return _running != 0; }
    size_t waiting() const { return _steps.size(); }

    /// Called before each start. If it returns false, the steps wait until next() is called again.
    std::function<bool()> gate;
    /// Called by next() if no step is running or waiting.
    std::function<void()> onIdle;
    /// Called with the message if a step throws, before the next one starts. Without it the message is only
    /// logged.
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
