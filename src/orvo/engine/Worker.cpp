#include "orvo/engine/Worker.h"

#include "base/Guard.h"

namespace dunmire {

namespace {
// as many as there are downloads at a time; more would only slow down the main loop
constexpr size_t MOST_THREADS = 3;
}

Worker::Worker(Timers& timers, Pace pace) : _pace(pace), _timers(timers) {}

Worker::~Worker() {
    {
        std::lock_guard lock(_mutex);
        _ending = true;
        _waiting.clear();
    }
    _given.notify_all();
    for (std::thread& thread : _threads) thread.join();
}

void Worker::add(std::function<void()> work, std::function<void()> done) {
    auto job = std::make_shared<Job>(std::move(work), std::move(done));
    {
        std::lock_guard lock(_mutex);
        _waiting.push_back(job);
    }
    _given.notify_one();
    _jobs.push_back(std::move(job));
    if (_threads.size() < std::min(MOST_THREADS, _jobs.size())) _threads.emplace_back([this] { run(); });
    schedule();
}

void Worker::schedule() {
    if (_timers.empty()) _timers.after(0, [this] { deliver(); });
}

void Worker::run() {
    std::unique_lock lock(_mutex);
    while (true) {
        _given.wait(lock, [this] { return _ending || !_waiting.empty(); });
        if (_ending) return;
        auto job = std::move(_waiting.front());
        _waiting.pop_front();
        lock.unlock();
        try {
            job->work();
        } catch (const std::exception& error) {
            job->error = error.what();
        }
        // destroy the captures on this thread, because freeing large data takes time
        job->work = nullptr;
        lock.lock();
        job->finished = true;
        job.reset();
        _finished.notify_all();
    }
}

void Worker::deliver() {
    // handle only the present jobs, because a callback may add jobs that belong to the next turn
    for (size_t left = _jobs.size(); left > 0; --left) {
        auto job = _jobs.front();
        {
            std::unique_lock lock(_mutex);
            if (_pace == Pace::inStep) _finished.wait(lock, [&] { return job->finished; });
            if (!job->finished) break;
        }
        _jobs.pop_front();
        if (!job->error.empty()) logError(job->error);
        if (job->done) guarded(job->done);
    }
    if (!_jobs.empty()) schedule();
}

}
