#include "orvo/engine/StepRunner.h"

#include "base/Log.h"

#include <exception>

namespace dunmire {

StepRunner::StepRunner() : _self(std::make_shared<StepRunner*>(this)) {}
StepRunner::~StepRunner() { *_self = nullptr; }

bool StepRunner::Done::waiting() const {
    auto runner = _runner.lock();
    return runner && *runner && _step && (*runner)->_running == _step;
}

void StepRunner::Done::operator()() const {
    if (!waiting()) return;
    StepRunner& runner = **_runner.lock();
    runner._running = 0;
    runner.next();
}

void StepRunner::add(std::string name, Run run) { _steps.push_back({std::move(name), std::move(run)}); }

void StepRunner::next() {
    // if a step ends while it is being started, the loop below runs the next one, so that the stack doesn't
    // grow
    if (_running || _starting) return;
    auto self = _self;
    while (!_running) {
        if (_steps.empty()) {
            // copied, because the callback may replace onIdle or destroy this runner
            if (auto idle = onIdle) idle();
            return;
        }
        if (gate && !gate()) return;
        Step step = std::move(_steps.front());
        _steps.pop_front();
        _running = ++_last;
        _starting = true;
        Done done(_self, _running);
        try {
            step.run(done);
        } catch (const std::exception& error) {
            logError(step.name.empty() ? error.what() : step.name + ": " + error.what());
            auto failed = *self ? onFailed : nullptr;
            if (failed && done.waiting()) failed(error.what());
            if (*self && done.waiting()) _running = 0;
        }
        if (!*self) return;
        _starting = false;
    }
}

void StepRunner::clear() {
    // the steps are moved out first, because destroying their captures may call this runner
    auto dropped = std::move(_steps);
    _steps.clear();
}

void StepRunner::abandon() { _running = 0; }

}
