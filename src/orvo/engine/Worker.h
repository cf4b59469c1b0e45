#pragma once
#include "base/Timers.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace dunmire {

/// Does heavy work, mostly decoding, beside the main loop. What follows on it runs between two frames, and in
/// the order in which the work was given, whatever was done first.
class Worker {
public:
    enum class Pace {
        free,   ///< a turn of the main loop takes what is ready
        inStep, ///< it waits for what was given before it: tests see the same each time
    };
    Worker(Timers& timers, Pace pace);
    ~Worker(); ///< what has not been delivered is dropped

    /// The work runs on another thread, so it must hold nothing that Refs or Values share; `done` never leaves
    /// this one. An exception in the work is lost: let the result tell.
    void add(std::function<void()> work, std::function<void()> done);
    size_t pending() const { return _jobs.size(); }

private:
    struct Job {
        std::function<void()> work, done;
        bool finished = false;
    };
    void run();
    void deliver();
    void schedule();

    std::deque<std::shared_ptr<Job>> _jobs; ///< in the order of delivery; only this thread adds and removes
    std::deque<std::shared_ptr<Job>> _waiting;
    std::mutex _mutex;
    std::condition_variable _given, _finished;
    std::vector<std::thread> _threads;
    Pace _pace;
    bool _ending = false;
    TimerScope _timers;
};

}
