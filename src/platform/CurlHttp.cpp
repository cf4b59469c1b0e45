/*
 * Runs HTTP requests through one curl multi handle, and reads local files through futures. send()
 * creates a Transfer and returns a job that can cancel it. poll() does the rest on the caller's
 * thread: it lets curl work, counts idle time, collects files that have been read, and then calls
 * the requests' callbacks. Curl's callbacks and finish() only store results in the Transfer, so no
 * request callback runs inside curl, and a callback may send or cancel requests.
 */
#include "base/Guard.h"
#include "base/Url.h"
#include "platform/Trust.h"
#include "platform/parts.h"

#include <chrono>
#include <curl/curl.h>
#include <future>

namespace dunmire {

namespace {

using Clock = std::chrono::steady_clock;

/// Percent-encodes blanks and bytes beyond ASCII behind the host, because URLs are built from file names.
std::string encoded(const std::string& url) {
    const size_t host = url.find("://");
    const size_t path = host == url.npos ? url.npos : url.find_first_of("/?#", host + 3);
    if (path == url.npos) return url;
    std::string result = url.substr(0, path);
    for (char c : std::string_view(url).substr(path)) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte <= ' ' || byte >= 127 || std::strchr("\"<>\\^`{|}", c))
            result += fmt::format("%{:02X}", byte);
        else
            result += c;
    }
    return result;
}

/// A running request. Curl's callbacks only store data; tell() calls the request's own callbacks.
struct Transfer {
    HttpRequest request;
    std::function<void(HttpAnswer&)> onDone;
    HttpAnswer answer;
    // Null for local files, for requests that failed in send() and after stop().
    CURL* easy = nullptr;
    CURLM* multi = nullptr;
    curl_slist* headers = nullptr;
    std::future<HttpAnswer> file; ///< a local file's answer, read on another thread; used instead of curl
    // toldLoaded starts at -1, so that the first tell() reports progress even if nothing is loaded
    // yet.
    double loaded = 0, total = 0, sent = 0, toldLoaded = -1;
    double idle = 0;
    // `done` means that the answer is ready but perhaps not yet reported. `cancelled` is also set
    // once it has been reported, and then nothing more is called.
    bool done = false, cancelled = false, tooLarge = false;

    ~Transfer() { stop(); }

    // Can be called repeatedly, because the pointers are reset. The handle must leave the multi
    // handle before its cleanup, and the header list must outlive it, because curl doesn't copy
    // the list.
    void stop() {
        if (easy) {
            curl_multi_remove_handle(multi, easy);
            curl_easy_cleanup(std::exchange(easy, nullptr));
        }
        curl_slist_free_all(std::exchange(headers, nullptr));
    }

    // Frees the connection at once but doesn't call onDone. The transfer stays in the list until
    // poll() removes it.
    void cancel() {
        cancelled = true;
        stop();
    }

    // Only stores the error; the next tell() reports it.
    void fail(std::string error, bool security = false) {
        done = true;
        answer.error = std::move(error);
        answer.securityError = security;
    }

    /// Finishes the transfer if its local file has been read.
    void takeFile() {
        // A deferred read answers "deferred" and not "timeout", so get() below runs it here, on
        // the polling thread. After get() the future is no longer valid, which lets poll() drop
        // the transfer.
        if (!file.valid() || file.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) return;
        answer = file.get();
        if (answer) loaded = total = double(answer.body.size());
        done = true;
    }

    /// Calls onProgress and, at the end, onDone. False if the transfer is finished or cancelled.
    bool tell() {
        if (request.onProgress && loaded != toldLoaded && !cancelled) {
            toldLoaded = loaded;
            guarded([&] { request.onProgress(loaded, total); });
        }
        // onProgress may have cancelled the request, so the flag is tested again.
        if (!done || cancelled) return !cancelled;
        stop();
        auto call = std::move(onDone);
        // Set before the call, so that onDone can't run twice, and the request no longer counts as
        // running while its callback does.
        cancelled = true;
        if (call) guarded([&] { call(answer); });
        return false;
    }
};

// The caller's handle to a request. Its destructor cancels, so the caller has to keep it until the
// answer arrives. The weak pointer makes a late cancel harmless, even after the CurlHttp is gone.
class CurlJob : public HttpJob {
public:
    explicit CurlJob(std::weak_ptr<Transfer> transfer) : _transfer(std::move(transfer)) {}
    ~CurlJob() override { CurlJob::cancel(); }
    void cancel() override {
        if (auto transfer = _transfer.lock()) transfer->cancel();
    }

private:
    std::weak_ptr<Transfer> _transfer;
};

size_t takeBody(char* data, size_t size, size_t count, void* user) {
    Transfer& transfer = *static_cast<Transfer*>(user);
    size *= count;
    // Curl hands over unpacked data, so the limit applies to the size after decompression.
    // Returning less than was received makes curl abort with a write error; the flag lets finish()
    // name the real reason.
    if (transfer.answer.body.size() + size > transfer.request.maximum) {
        transfer.tooLarge = true;
        return 0;
    }
    std::string& body = transfer.answer.body;
    if (body.empty()) {
        // reserve no more than 16 MB on the word of a Content-Length header, which may be wrong
        constexpr curl_off_t MOST = 16 << 20;
        // Curl reports -1 if the length is unknown, which the clamp turns into 0. A promise of 50
        // MB reserves 16 MB, or less if the request's maximum is lower.
        curl_off_t promised = 0;
        curl_easy_getinfo(transfer.easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &promised);
        const auto expected = size_t(std::clamp<curl_off_t>(promised, 0, MOST));
        body.reserve(std::max(size, std::min(expected, transfer.request.maximum)));
    }
    body.append(data, size);
    return size;
}

int takeProgress(void* user, curl_off_t total, curl_off_t loaded, curl_off_t, curl_off_t sent) {
    Transfer& transfer = *static_cast<Transfer*>(user);
    // Curl also calls this when nothing has moved, so only a changed count resets the idle time.
    // Sent bytes count too, or a long upload would time out.
    if (double(loaded) != transfer.loaded || double(sent) != transfer.sent) transfer.idle = 0;
    transfer.loaded = double(loaded);
    transfer.total = double(total);
    transfer.sent = double(sent);
    // Any other value would abort the transfer, except curl's own code for continuing.
    return 0;
}

bool isSecurityError(CURLcode code) {
    switch (code) {
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CERTPROBLEM:
    case CURLE_SSL_CIPHER:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_INVALIDCERTSTATUS: return true;
    default: return false;
    }
}

/// Reads a file from one of the game's folders and answers like a server.
HttpAnswer readFile(Files& files, std::string_view url, size_t maximum) {
    // ignore the query, which is a time stamp against the caches of web servers
    url = url.substr(0, url.find_first_of("?#"));
    // An "app:" path is relative to the package; a "file:" path is absolute and has to lie in one
    // of the three folders.
    const bool packed = url.starts_with("app:");
    std::string path = urlDecoded(url.substr(url.find(':') + 1)).value_or("");
    path.erase(0, std::min(path.find_first_not_of('/'), path.size()));

    Result<std::string> allowed = Error{"outside"};
    if (packed) {
        allowed = Files::inside(files.package(), path);
    } else {
        // The slash behind the folder is part of the comparison, so that "/data/game2/a" doesn't
        // match the folder "/data/game". Files::inside() then decides about the rest of the path.
        for (const std::string& folder : {files.storage(), files.cache(), files.package()}) {
            if (("/" + path).starts_with(folder + "/"))
                allowed = Files::inside(folder, std::string_view(path).substr(folder.size()));
            if (allowed) break;
        }
    }
    if (!allowed) return {.error = fmt::format("{} is outside the game's folders", url), .securityError = true};
    if (!files.exists(*allowed)) return {.status = 404, .error = fmt::format("{} does not exist", url)};
    auto content = files.read(*allowed);
    if (!content) return {.error = content.error()};
    if (content->size() > maximum) return {.error = fmt::format("The file has more than {} bytes", maximum)};
    return {.status = 200, .body = *std::move(content)};
}

class CurlHttp : public Http {
public:
    CurlHttp(Files& files, std::shared_ptr<Trust> trust, FileReading fileReading)
        : _files(files), _trust(std::move(trust)), _fileReading(fileReading) {
        // The static variable makes this run once per process, before the first handle is created.
        static const CURLcode initialised = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)initialised;
        _multi = curl_multi_init();
    }
    ~CurlHttp() override {
        // The easy handles have to be removed before the multi handle is cleaned up. Reads on
        // other threads go on; destroying their futures afterwards waits for them.
        for (auto& transfer : _transfers) transfer->cancel();
        curl_multi_cleanup(_multi);
    }

    // Calls neither callback, even if the request fails at once: the failure is stored, and the
    // next poll() reports it. The caller thus has its job before onDone runs.
    Ref<HttpJob> send(HttpRequest request, std::function<void(HttpAnswer&)> onDone) override {
        auto transfer = std::make_shared<Transfer>();
        transfer->request = std::move(request);
        transfer->onDone = std::move(onDone);
        const std::string& url = transfer->request.url;
        if (url.starts_with("http://") || url.starts_with("https://")) {
            start(*transfer);
        } else if (url.starts_with("file:") || url.starts_with("app:")) {
            // The task has its own copy of the URL and the limit, so it doesn't touch the Transfer
            // from another thread. The future carries the answer back.
            transfer->file =
                std::async(_fileReading == FileReading::beside ? std::launch::async : std::launch::deferred,
                           [&files = _files, url, maximum = transfer->request.maximum] {
                               return readFile(files, url, maximum);
                           });
        } else {
            transfer->fail(fmt::format("Cannot load \"{}\": unsupported kind of URL", url));
        }
        // This list owns the transfer; the job only refers to it.
        _transfers.push_back(transfer);
        return make<CurlJob>(transfer);
    }

    Status trust(const std::string& certificateFile) override { return _trust->add(certificateFile); }

    void poll() override {
        // Runs before the idle time is counted, so that data which has just arrived resets the
        // count first.
        perform();
        countIdle();
        // iterates over a copy, because callbacks may send and cancel requests
        const auto transfers = _transfers;
        for (const auto& transfer : transfers) {
            // Done for cancelled transfers too, because their futures must be emptied before they
            // can be erased.
            transfer->takeFile();
            transfer->tell();
        }
        // keep a cancelled transfer until its file is read: destroying its future would block
        std::erase_if(_transfers,
                      [](const auto& transfer) { return transfer->cancelled && !transfer->file.valid(); });
    }

    void wait(double milliseconds) override {
        for (const auto& transfer : _transfers) {
            // Waits for the first file in the list only, and curl doesn't work meanwhile. A
            // deferred read returns at once.
            if (transfer->file.valid())
                return void(transfer->file.wait_for(std::chrono::duration<double, std::milli>(milliseconds)));
            if (!transfer->easy) return; // the request failed in send(), so poll() can report it at once
        }
        // Rounded up, because 0.4 ms would otherwise become 0 and the caller would spin.
        curl_multi_poll(_multi, nullptr, 0, int(std::ceil(milliseconds)), nullptr);
    }

    size_t running() const override {
        return size_t(
            std::ranges::count_if(_transfers, [](const auto& transfer) { return !transfer->cancelled; }));
    }

private:
    void start(Transfer& transfer) {
        const HttpRequest& request = transfer.request;
        CURL* easy = transfer.easy = curl_easy_init();
        // stop() needs it to remove the handle.
        transfer.multi = _multi;
        // curl_easy_setopt() is variadic and converts nothing, so numbers need the exact type,
        // such as 1L. Curl copies strings like the URL, but not CURLOPT_POSTFIELDS: the body must
        // stay unchanged in the request while the transfer runs.
        auto set = [easy](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
        set(CURLOPT_PRIVATE, &transfer);
        set(CURLOPT_URL, encoded(request.url).c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        // never redirect from https to http
        set(CURLOPT_REDIR_PROTOCOLS_STR, request.url.starts_with("https:") ? "https" : "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        set(CURLOPT_NOSIGNAL, 1L);
        // without this option a cancel blocks until the name server answers
        set(CURLOPT_QUICK_EXIT, 1L);
        set(CURLOPT_CONNECTTIMEOUT_MS, 300000L); // long, because the idle timeout ends the request earlier
        set(CURLOPT_ACCEPT_ENCODING, "");
        // small, because a compressed block can grow a hundredfold and is unpacked within one frame
        set(CURLOPT_BUFFERSIZE, 16384L);
        set(CURLOPT_WRITEFUNCTION, takeBody);
        set(CURLOPT_WRITEDATA, &transfer);
        set(CURLOPT_XFERINFOFUNCTION, takeProgress);
        set(CURLOPT_XFERINFODATA, &transfer);
        set(CURLOPT_NOPROGRESS, 0L);
        _trust->applyTo(easy);
        // The size of a body is given explicitly, so it may contain null bytes. A GET without a
        // body needs no option, as it is curl's default.
        if (request.method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        } else if (request.method != "GET" || !request.body.empty()) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.c_str());
            // The body options select POST, so another method, such as PUT, replaces the name in
            // the request line.
            if (request.method != "POST") set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        }

        // an empty Expect header: otherwise curl waits before the body for an answer that some servers never
        // send
        std::vector<std::string> lines{"Expect:"};
        if (!request.contentType.empty()) lines.push_back("Content-Type: " + request.contentType);
        for (const auto& [name, value] : request.headers) lines.push_back(name + ": " + value);
        for (const std::string& line : lines) {
            // The view has an explicit length, so that the null character is searched for too;
            // c_str() would cut the line there. A line break would begin another header.
            if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos) {
                // Leaves no easy handle, so wait() returns at once and poll() reports the error.
                transfer.stop();
                return transfer.fail("A request header contains a line break");
            }
            transfer.headers = curl_slist_append(transfer.headers, line.c_str());
        }
        set(CURLOPT_HTTPHEADER, transfer.headers);
        // Only registers the transfer; perform() does the work.
        curl_multi_add_handle(_multi, easy);
    }

    void perform() {
        int count = 0;
        curl_multi_perform(_multi, &count);
        // The handles stay registered while the messages are read: finish() only stores the
        // result, and tell() removes the handle later.
        while (CURLMsg* message = curl_multi_info_read(_multi, &count)) {
            if (message->msg != CURLMSG_DONE) continue;
            char* user = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &user);
            finish(*reinterpret_cast<Transfer*>(user), message->data.result);
        }
    }

    // Gives 0 if no response has arrived. Needs the easy handle, so it must run before stop().
    static long readStatus(Transfer& transfer) {
        long status = 0;
        curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
        transfer.answer.status = int(status);
        return status;
    }

    static void finish(Transfer& transfer, CURLcode code) {
        const long status = readStatus(transfer);
        // Tested first, because curl reports an answer that is too large only as a write error. A
        // status such as 404 is a success for curl, so it is tested separately; the received body
        // stays in the answer.
        if (transfer.tooLarge)
            transfer.fail(fmt::format("The answer exceeds the limit of {} bytes", transfer.request.maximum));
        else if (code != CURLE_OK)
            transfer.fail(curl_easy_strerror(code), isSecurityError(code));
        else if (status >= 400)
            transfer.fail(fmt::format("HTTP status {}", status));
        transfer.done = true;
    }

    void countIdle() {
        // count at most one second per poll: a pause of the main loop is no timeout of the network
        const Clock::time_point now = Clock::now();
        // After a pause of 3 s, 1000 ms are counted.
        const double passed =
            std::min(1000.0, std::chrono::duration<double, std::milli>(now - _lastPoll).count());
        _lastPoll = now;
        for (const auto& transfer : _transfers) {
            // Skips local files and stopped requests, and those that finished in this poll but
            // still have their handle.
            if (!transfer->easy || transfer->done) continue;
            transfer->idle += passed;
            if (transfer->idle <= transfer->request.idleMilliseconds) continue;
            readStatus(*transfer);
            transfer->stop();
            transfer->fail(
                fmt::format("Timed out after {} ms without data", transfer->request.idleMilliseconds));
        }
    }

    // Must outlive this object, because reads on other threads use it until the destructor has
    // waited for them.
    Files& _files;
    std::shared_ptr<Trust> _trust;
    FileReading _fileReading;
    CURLM* _multi = nullptr;
    std::vector<std::shared_ptr<Transfer>> _transfers;
    Clock::time_point _lastPoll = Clock::now();
};

}

std::unique_ptr<Http> makeHttp(Files& files, std::shared_ptr<Trust> trust, FileReading fileReading) {
    return std::make_unique<CurlHttp>(files, std::move(trust), fileReading);
}

}
