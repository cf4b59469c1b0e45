#pragma once
#include "platform/Http.h"

#include <deque>
#include <map>

namespace dunmire {

/// A network in memory: answers by address, from poll() like the real one, and remembers what it was asked.
class FakeHttp : public Http {
public:
    std::map<std::string, std::string> files;
    /// Asked before the files; an answer without status means that it doesn't know either.
    std::function<HttpAnswer(const HttpRequest&)> server;
    std::vector<HttpRequest> requests;
    bool hold = false; ///< nothing arrives meanwhile

    Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) override {
        auto job = make<Job>();
        job->request = request;
        job->onDone = std::move(onDone);
        requests.push_back(std::move(request));
        _jobs.push_back(job);
        return job;
    }
    Status trust(const std::string&) override { return {}; }
    void poll() override {
        if (hold) return;
        for (const Ref<Job>& job : std::exchange(_jobs, {})) {
            if (job->cancelled) continue;
            HttpAnswer answer = server ? server(job->request) : HttpAnswer{};
            if (auto file = files.find(job->request.url); answer.status == 0 && file != files.end())
                answer = {.status = 200, .body = file->second};
            if (answer.status == 0) answer = {.status = 404, .error = "HTTP status 404"};
            const double size = double(answer.body.size());
            if (answer && job->request.onProgress) job->request.onProgress(size, size);
            if (!job->cancelled) job->onDone(answer);
        }
    }
    void wait(double) override {}
    size_t running() const override { return _jobs.size(); }

private:
    struct Job : HttpJob {
        void cancel() override { cancelled = true; }
        HttpRequest request;
        std::function<void(HttpAnswer&)> onDone;
        bool cancelled = false;
    };
    std::deque<Ref<Job>> _jobs;
};

}
