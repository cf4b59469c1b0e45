#pragma once
#include "base/Object.h"
#include "base/Result.h"

#include <cstddef>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace dunmire {

struct HttpRequest {
    std::string url; ///< http(s), "file:/..." for a file, "app:/..." for one that came with the program
    std::string method = "GET";
    std::string contentType = {};
    std::string body = {};
    std::vector<std::pair<std::string, std::string>> headers = {};
    double idleMilliseconds = 10000; ///< given up when nothing moves for so long
    size_t maximum = 256 << 20;      ///< a larger answer is a failure
    /// Loaded and total bytes; total is 0 while unknown.
    std::function<void(double loaded, double total)> onProgress = {};
};

struct HttpAnswer {
    int status = 0; ///< 0 when there was no answer at all; files answer 200 or 404
    std::string body;
    std::string error; ///< empty on success; a status of 400 and more is a failure too
    bool securityError = false;
    explicit operator bool() const { return error.empty(); }
};

/// A running request. Throwing it away cancels it, and nothing is called any more.
class HttpJob : public Object {
public:
    virtual void cancel() = 0;
};

class Http {
public:
    virtual ~Http() = default;
    /// onDone is called once, from poll().
    [[nodiscard]] virtual Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) = 0;
    /// A certificate authority that is trusted besides the system's, also for WebSockets: the local server's.
    virtual Status trust(const std::string& certificateFile) = 0;
    virtual void poll() = 0;
    /// Sleeps until poll() has something to do, at most so long.
    virtual void wait(double milliseconds) = 0;
    virtual size_t running() const = 0;
};

}
