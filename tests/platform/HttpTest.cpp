/*
 * Runs the HTTP client against a small local server and compares status, error and body. serve()
 * chooses its answer by the method and path of the request, and fetch() sends one request and
 * polls the bench until its callback has run. fetch() thereby also checks for each request that
 * the callback comes once and not from within send(). The remaining tests cover certificates, jobs
 * released in the middle of a transfer, and "file:" and "app:" addresses, which need no server.
 */
#include "tests/support/TestServer.h"

using namespace dunmire;

namespace {

// `more` holds whole header lines, each with its own line end, because the empty line that ends
// the headers follows directly.
std::string answer(std::string_view status, std::string_view body, std::string_view more = {}) {
    return fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\nConnection: close\r\n{}\r\n{}", status,
                       body.size(), more, body);
}

/// Answers by path, so that all tests can use one server.
void serve(TestServer::Peer& peer) {
    const std::string request = peer.readRequest();
    // The method stays in front: "GET /good HTTP/1.1" becomes "GET /good".
    const std::string path = request.substr(0, request.find(" HTTP"));
    if (path == "GET /good") {
        peer.write(answer("200 OK", "hello"));
    } else if (path == "GET /pictures/my%20cat.png?v=1") {
        // The test asks for "my cat.png", so this branch is reached only if the client encodes the
        // space.
        peer.write(answer("200 OK", "cat"));
    } else if (path == "POST /echo") {
        // The request comes back as the body, so the test can see the headers that were sent.
        peer.write(answer("200 OK", request));
    } else if (path == "GET /moved") {
        peer.write(answer("302 Found", "", "Location: /good\r\n"));
    } else if (path == "GET /round") {
        peer.write(answer("302 Found", "", "Location: /round\r\n"));
    } else if (path == "GET /file") {
        peer.write(answer("302 Found", "", "Location: file:///etc/hostname\r\n"));
    } else if (path == "GET /cut") {
        // 9 of the promised 100 bytes, so the client must not take the answer for complete.
        peer.write("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
    } else if (path == "GET /silent") {
        peer.write("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
        peer.read(); // until the client closes the connection
    } else if (path == "GET /endless") {
        // Without a Content-Length the client can't know the size beforehand and has to count what
        // arrives. The loop ends when writing fails because the client is gone.
        peer.write("HTTP/1.1 200 OK\r\n\r\n");
        while (peer.write(std::string(65536, 'x'))) {
        }
    } else if (path == "GET /noise") {
        peer.write(std::string(3000, '\xff'));
    } else {
        peer.write(answer("404 Not Found", "an error page"));
    }
}

struct Outcome {
    int calls = 0;
    HttpAnswer answer;
};

HttpAnswer fetch(Bench& bench, HttpRequest request) {
    Outcome outcome;
    // The job has to be held until the answer is there, since releasing it ends the request
    // without a callback.
    auto job = bench.platform.http->send(std::move(request), [&](HttpAnswer& answer) {
        ++outcome.calls;
        outcome.answer = std::move(answer);
    });
    EXPECT_EQ(outcome.calls, 0) << "onDone was called within send()";
    EXPECT_TRUE(bench.until([&] { return outcome.calls > 0; }));
    // One more poll would bring to light a second call of the callback.
    bench.platform.poll(1);
    EXPECT_EQ(outcome.calls, 1);
    EXPECT_EQ(bench.platform.http->running(), 0u);
    return outcome.answer;
}

}

TEST(Http, ReportsAnswersAndErrors) {
    Bench bench;
    TestServer server(TestServer::Kind::plain, serve);
    struct Case {
        std::string_view path;
        int status;
        std::string_view error, body;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"/good", 200, "", "hello"},
             {"/pictures/my cat.png?v=1", 200, "", "cat"},
             {"/moved", 200, "", "hello"},
             {"/missing", 404, "404", "an error page"},
             {"/round", 302, "redirects", ""},
             {"/file", 302, "protocol", ""},
             {"/cut", 200, "", ""},
             {"/silent", 200, "Timed out", ""},
             {"/endless", 200, "limit of 1000000 bytes", ""},
             {"/noise", 0, "", ""},
         }) {
        // Only "/silent" waits for the idle limit, so it gets a short one of 300 milliseconds; the
        // others have 10 seconds.
        const HttpAnswer answer = fetch(bench, {.url = server.address("http") + std::string(c.path),
                                                .idleMilliseconds = c.path == "/silent" ? 300.0 : 10000.0,
                                                .maximum = 1000000});
        EXPECT_EQ(answer.status, c.status) << c.path;
        // The status alone doesn't make a success: "/cut", "/silent" and "/endless" have 200 but
        // no complete body.
        EXPECT_EQ(bool(answer), c.status == 200 && !c.body.empty()) << c.path << ": " << answer.error;
        // An empty expected text is found in any error, so those cases make no demand on the
        // wording.
        EXPECT_NE(answer.error.find(c.error), std::string::npos) << c.path << ": " << answer.error;
        if (!c.body.empty()) EXPECT_EQ(answer.body, c.body) << c.path;
    }
    // No address, no protocol, a foreign protocol, no host, and a port where no server is
    // expected; fetch() checks that these errors, too, arrive later and once.
    for (std::string url : {"", "good", "ftp://localhost/", "http://", "http://localhost:1/"})
        EXPECT_FALSE(fetch(bench, {.url = url})) << url;
}

TEST(Http, PostsAndReportsProgress) {
    Bench bench;
    TestServer server(TestServer::Kind::plain, serve);
    std::string body(300000, 'b');
    std::vector<std::pair<double, double>> steps;
    HttpAnswer answer =
        fetch(bench, {.url = server.address("http") + "/echo",
                      .method = "POST",
                      .contentType = "application/x-www-form-urlencoded",
                      .body = body,
                      .headers = {{"X-Extra", "1"}},
                      .onProgress = [&](double loaded, double total) { steps.emplace_back(loaded, total); }});
    ASSERT_TRUE(answer) << answer.error;
    EXPECT_NE(answer.body.find("Content-Type: application/x-www-form-urlencoded\r\n"), std::string::npos);
    EXPECT_NE(answer.body.find("X-Extra: 1\r\n"), std::string::npos);
    EXPECT_TRUE(answer.body.ends_with("\r\n\r\n" + body));
    ASSERT_FALSE(steps.empty());
    // The answer repeats the headers and is longer than the body sent, so the last step must count
    // the bytes received.
    EXPECT_EQ(steps.back(), std::pair(double(answer.body.size()), double(answer.body.size())));

    // The line break in the value would add a second header to the request, so the request is
    // refused.
    EXPECT_FALSE(fetch(bench, {.url = server.address("http") + "/good", .headers = {{"X", "1\r\nY: 2"}}}));
}

TEST(Http, ChecksCertificates) {
    Bench bench;
    TestServer server(TestServer::Kind::secure, serve);
    const std::string url = server.address("https") + "/good";
    // This has to come before trust(), which holds for all later requests of this platform.
    const HttpAnswer stranger = fetch(bench, {.url = url});
    EXPECT_FALSE(stranger);
    EXPECT_TRUE(stranger.securityError) << stranger.error;

    EXPECT_FALSE(bench.platform.http->trust(bench.folder + "/nothing"));
    ASSERT_TRUE(bench.platform.http->trust(server.certificateFile()));
    const HttpAnswer friendly = fetch(bench, {.url = url});
    EXPECT_EQ(friendly.body, "hello") << friendly.error;
    // a trusted certificate for another host name
    EXPECT_TRUE(fetch(bench, {.url = server.address("https", "127.0.0.1") + "/good"}).securityError);
}

TEST(Http, ReleasedJobsAreNotCalledBack) {
    // Held by a pointer so that the platform can be destroyed while a job still exists.
    auto bench = std::make_unique<Bench>();
    Http& http = *bench->platform.http;
    TestServer server(TestServer::Kind::plain, serve);
    const std::string good = server.address("http") + "/good", endless = server.address("http") + "/endless";
    int done = 0, nested = 0;
    Ref<HttpJob> first, second, third, inner, last;
    // a job that is released in its own progress callback, together with the callback's captures
    auto held = std::make_shared<int>(0);
    first = http.send({.url = endless,
                       .onProgress =
                           [&, held](double, double) {
                               // Dropping the last reference releases the job while its callback
                               // runs. The callback and its captures must live until it returns,
                               // or the next line would use a freed `held`.
                               first = nullptr;
                               ++*held;
                           }},
                      [&](HttpAnswer&) { ADD_FAILURE() << "a released job was called back"; });
    // a job whose answer releases itself and another job, and sends a new request
    third =
        http.send({.url = endless}, [&](HttpAnswer&) { ADD_FAILURE() << "a released job was called back"; });
    second = http.send({.url = good}, [&](HttpAnswer&) {
        ++done;
        // `second` is the job being answered, and its callback still uses its captures after this
        // line. `third` would load without end if its release didn't stop it.
        second = third = nullptr;
        inner = http.send({.url = good}, [&](HttpAnswer&) { ++nested; });
    });
    ASSERT_TRUE(bench->until([&] { return nested > 0 && *held > 0; }));
    EXPECT_EQ(done, 1);
    // Both endless transfers have been stopped by their release, or they would still be counted.
    EXPECT_EQ(http.running(), 0u);
    // a job that outlives the platform
    last = http.send({.url = endless},
                     [](HttpAnswer&) { ADD_FAILURE() << "called back after the platform was destroyed"; });
    bench->platform.poll(1);
    // From here on `http` refers to a destroyed object; cancel() on the remaining job must manage
    // without it.
    bench = nullptr;
    last->cancel();
}

TEST(Http, LoadsFilesOnlyFromTheGamesFolders) {
    Bench bench;
    Files& files = *bench.platform.files;
    // The name has characters with a meaning in an address, such as "%" and "?", which
    // Files::url() must encode so that the same file is found again.
    const std::string cached = files.cache() + "/resource/aHR0+c=/x y%?.png";
    ASSERT_TRUE(files.write(cached, "cached"));
    ASSERT_TRUE(files.write(files.package() + "/font/a.fnt", "packed"));
    ASSERT_TRUE(files.write(bench.folder + "/secret", "secret"));
    struct Case {
        std::string url;
        int status;
        std::string_view body;
    };
    // A query behind the path is ignored, and a missing file gives 404. Folders and paths outside
    // the game's folders get the status 0, also when ".." is written as "%2e%2e", so the check has
    // to see the decoded path.
    for (const Case& c : std::initializer_list<Case>{
             {Files::url(cached), 200, "cached"},
             {"file://" + files.package() + "/font/a.fnt?t=123", 200, "packed"},
             {"app:/font/a.fnt?v=1", 200, "packed"},
             {"app:/font/b.fnt", 404, ""},
             {"app:/font", 0, ""},
             {"app:/../secret", 0, ""},
             {"app:/%2e%2e/secret", 0, ""},
             {"file:" + bench.folder + "/secret", 0, ""},
             {"file:" + files.package() + "/../secret", 0, ""},
             {"file:///etc/hostname", 0, ""},
         }) {
        const HttpAnswer answer = fetch(bench, {.url = c.url});
        EXPECT_EQ(answer.status, c.status) << c.url;
        EXPECT_EQ(answer.body, c.body) << c.url;
        EXPECT_EQ(bool(answer), c.status == 200) << c.url;
    }
}
