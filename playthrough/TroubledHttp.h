#pragma once
#include "platform/Http.h"

#include <deque>
#include <memory>

namespace dunmire {

/// The network between the game and its server, with errors on purpose. Another Http does the work.
class TroubledHttp : public Http {
public:
    enum class Trouble {
        none,
        lostRequest, ///< the request does not reach the server
        lostAnswer,  ///< the server has carried the request out, but the answer is lost
        damaged,     ///< the answer is replaced by an HTML page, as by a proxy
        cut,         ///< half of the answer arrives
        late,        ///< the answer arrives after some seconds of game time
    };
    explicit TroubledHttp(std::unique_ptr<Http> real);
    ~TroubledHttp() override;

    /// Sets the error for the next request to a server.
    void plan(Trouble trouble, double seconds = 0) { _next = {trouble, seconds}; }
    /// Bytes that servers have sent so far.
    size_t received() const { return *_received; }
    /// Advances the time of delayed answers. running() does not count them, so that the game's clock goes on.
    void pass(double seconds);

    Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) override;
    Status trust(const std::string& certificateFile) override { return _real->trust(certificateFile); }
    void poll() override;
    void wait(double milliseconds) override { _real->wait(milliseconds); }
    size_t running() const override { return _real->running(); }

private:
    struct Plan {
        Trouble trouble = Trouble::none;
        double seconds = 0;
    };
    class Job;
    std::unique_ptr<Http> _real;
    Plan _next;
    std::shared_ptr<size_t> _received = std::make_shared<size_t>();
    std::deque<Ref<Job>> _waiting; ///< answers that poll() will deliver
};

}
