/*
 * Passes requests on to another Http and spoils the answer of a remote one if plan() has set a
 * trouble for it. Such an answer waits in a Job until pass() has used up its seconds, and poll()
 * then delivers it. Requests without trouble bypass the Job altogether.
 */
#include "playthrough/TroubledHttp.h"

#include "base/Guard.h"

namespace dunmire {

class TroubledHttp::Job : public HttpJob {
public:
    Job(Plan plan, std::function<void(HttpAnswer&)> onDone) : plan(plan), onDone(std::move(onDone)) {}
    ~Job() override { Job::cancel(); }
    void cancel() override {
        onDone = nullptr;
        if (real) real->cancel();
    }
    void spoil(HttpAnswer given) {
        answer = std::move(given);
        switch (plan.trouble) {
        case Trouble::lostRequest:
        case Trouble::lostAnswer: answer = {.error = "the connection is lost"}; break;
        case Trouble::damaged: answer.body = "<html><body>Bad gateway</body></html>"; break;
        case Trouble::cut: answer.body.resize(answer.body.size() / 2); break;
        case Trouble::late:
        case Trouble::none: break;
        }
    }

    Plan plan;
    std::function<void(HttpAnswer&)> onDone; ///< none after the request was canceled or answered
    HttpAnswer answer;
    Ref<HttpJob> real;
};

TroubledHttp::TroubledHttp(std::unique_ptr<Http> real) : _real(std::move(real)) {}
TroubledHttp::~TroubledHttp() = default;

Ref<HttpJob> TroubledHttp::send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) {
    const bool isRemote = request.url.starts_with("http");
    // The first remote request uses the plan up; local ones neither suffer from it nor consume it.
    const Plan plan = isRemote ? std::exchange(_next, {}) : Plan();
    if (isRemote) {
        onDone = [received = _received, onDone = std::move(onDone)](HttpAnswer& answer) {
            *received += answer.body.size();
            onDone(answer);
        };
    }
    if (plan.trouble == Trouble::none) return _real->send(std::move(request), std::move(onDone));
    auto job = make<Job>(plan, std::move(onDone));
    if (plan.trouble == Trouble::lostRequest) {
        // The error waits for poll() as well, so that onDone isn't called from inside send().
        job->spoil({});
        _waiting.push_back(job);
    } else {
        // The callback holds a plain pointer, because a Ref could let the job and its own request
        // keep each other alive.
        job->real = _real->send(std::move(request), [this, job = job.get()](HttpAnswer& answer) {
            job->spoil(std::move(answer));
            _waiting.push_back(Ref(job));
        });
    }
    return job;
}

void TroubledHttp::pass(double seconds) {
    for (const Ref<Job>& job : _waiting) job->plan.seconds -= seconds;
}

void TroubledHttp::poll() {
    _real->poll();
    // The list is taken out first, since a callback may send a request that adds to _waiting.
    for (const Ref<Job>& job : std::exchange(_waiting, {})) {
        if (job->plan.seconds > 0)
            _waiting.push_back(job);
        else if (auto call = std::exchange(job->onDone, nullptr))
            guarded([&] { call(job->answer); });
    }
}

}
