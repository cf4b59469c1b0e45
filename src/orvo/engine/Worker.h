#pragma once
#include "base/Timers.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace dunmire {

/// Does long work, mostly decoding, on other threads. The callbacks run between two frames, in the order in
/// which the jobs were added, whichever is finished first.
class Worker {
public:
    enum class Pace {
        free,   ///< the main loop takes finished jobs and never waits
        inStep, ///< the main loop waits for each job, so that tests have the same order in every run
    };
    Worker(Timers& timers, Pace pace);
    ~Worker(); ///< jobs whose callback hasn't run are dropped

    /// `work` runs on another thread, so it must not contain Refs or Values that are used elsewhere. `done`
    /// runs on this thread, also after an exception in `work`, which is logged.
    void add(std::function<void()> work, std::function<void()> done);
    size_t pending() const { return _jobs.size(); }

private:
    struct Job {
        std::function<void()> work, done;
        std::string error; ///< of an exception in `work`, kept because only the main thread may log
        bool finished = false;
    };
    void run();
    void deliver();
    void schedule();

    /// All jobs in the order of their callbacks; only the main thread adds and removes them
    std::deque<std::shared_ptr<Job>> _jobs;
    std::deque<std::shared_ptr<Job>> _waiting;
    std::mutex _mutex;
    std::condition_variable _given, _finished;
    std::vector<std::thread> _threads;
    Pace _pace;
    bool _ending = false;
    TimerScope _timers;
};

}
