#pragma once
#include "platform/Http.h"

#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <thread>

namespace dunmire {

/// A network in memory. It answers by address during poll(), and records all requests.
class FakeHttp : public Http {
public:
    /// `device` answers requests for files of the device.
    explicit FakeHttp(std::unique_ptr<Http> device = {}) : _device(std::move(device)) {}

    std::map<std::string, std::string> files;
    /// Asked before the files, in each turn until it returns an answer. An answer without status means that the
    /// address is unknown.
    std::function<std::optional<HttpAnswer>(const HttpRequest&, int turns)> server;
    std::vector<HttpRequest> requests;
    bool hold = false; ///< true: no answer arrives
    int waits = 0;     ///< number of times that the main loop has polled this network

    Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) override {
        if (_device && !request.url.starts_with("http"))
            return _device->send(std::move(request), std::move(onDone));
        auto job = make<Job>();
        job->request = request;
        job->onDone = std::move(onDone);
        requests.push_back(std::move(request));
        _jobs.push_back(job);
        return job;
    }
    /// Answers the latest request at once.
    void answer(HttpAnswer answer) {
        Ref<Job> job = _jobs.back();
        _jobs.pop_back();
        job->finish(answer);
    }
    Status trust(const std::string&) override { return {}; }
    void poll() override {
        if (_device) _device->poll();
        if (hold) return;
        for (const Ref<Job>& job : std::exchange(_jobs, {})) {
            if (!job->onDone) continue;
            if (auto answer = find(*job))
                job->finish(*answer);
            else
                _jobs.push_back(job);
        }
    }
    void wait(double milliseconds) override {
        ++waits;
        if (hold) std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
    }
    size_t running() const override {
        return size_t(std::ranges::count_if(_jobs, [](const auto& job) { return bool(job->onDone); }));
    }

private:
    struct Job : HttpJob {
        void cancel() override { onDone = nullptr; }
        void finish(HttpAnswer& answer) {
            const double size = double(answer.body.size());
            if (answer && onDone && request.onProgress) request.onProgress(size, size);
            if (auto call = std::exchange(onDone, nullptr)) call(answer);
        }
        HttpRequest request;
        std::function<void(HttpAnswer&)> onDone; ///< none after the request was canceled or answered
        int turns = 0;
    };

    std::optional<HttpAnswer> find(Job& job) const {
        auto answer = server ? server(job.request, job.turns++) : HttpAnswer{};
        if (!answer || answer->status != 0 || !answer->error.empty()) return answer;
        auto file = files.find(job.request.url);
        if (file != files.end()) return HttpAnswer{.status = 200, .body = file->second};
        return HttpAnswer{.status = 404, .error = "HTTP status 404"};
    }

    std::unique_ptr<Http> _device;
    std::deque<Ref<Job>> _jobs;
};

}
