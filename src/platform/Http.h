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
    std::string url; ///< "http(s)://...", "file:/..." (local file) or "app:/..." (came with the program)
    std::string method = "GET";
    std::string contentType = {};
    std::string body = {};
    std::vector<std::pair<std::string, std::string>> headers = {};
    double idleMilliseconds = 10000; ///< timeout without any data in either direction
    size_t maximum = 256 << 20;      ///< bytes; a larger answer is an error
    /// Called with the loaded and total bytes; total is 0 if unknown.
    std::function<void(double loaded, double total)> onProgress = {};
};

struct HttpAnswer {
    int status = 0; ///< 0 if there was no answer; local files answer 200 or 404
    std::string body;
    std::string error; ///< empty on success; also set for a status from 400 on
    bool securityError = false;
    explicit operator bool() const { return error.empty(); }
};

/// A running request. Releasing it cancels the request; onProgress and onDone are not called any more.
class HttpJob : public Object {
public:
    virtual void cancel() = 0;
};

class Http {
public:
    virtual ~Http() = default;
    /// onDone is called once, from poll().
    [[nodiscard]] virtual Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) = 0;
    /// Trusts another certificate authority for HTTP and WebSockets, as the local server's certificate needs
    /// it.
    virtual Status trust(const std::string& certificateFile) = 0;
    virtual void poll() = 0;
    /// Sleeps until poll() has something to do, but no longer than this.
    virtual void wait(double milliseconds) = 0;
    virtual size_t running() const = 0;
};

}
