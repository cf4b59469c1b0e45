/*
 * Checks how client and server behave when files, uploads, connections or whole processes go
 * wrong. The NetworkTest cases run the server inside the test's own thread, where it advances when
 * it is polled, so they wait in loops that poll and must not block. The ServerProgram cases start
 * the server as a child process, learn its address from the arguments file it writes, and have to
 * kill and reap it themselves. Faults are ordered from the server by short text lines, and one
 * without "once" stays in force for later tests steps until it is switched off.
 */
#include "base/Log.h"
#include "base/SocketIo.h"
#include "definition/CommandId.h"
#include "tests/server/Machine.h"

#include <csignal>
#include <fcntl.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <sys/resource.h>
#include <sys/wait.h>

namespace dunmire {

/// Tests the parts of the protocol other than commands, and errors of the network.
class NetworkTest : public OnlineTest {
protected:
    // Turns the callback into a return value by running the client until the answer is there. If
    // the wait gives up, the test is marked as failed and a default answer is returned.
    HttpAnswer send(HttpRequest request) {
        HttpAnswer answer;
        bool done = false;
        const auto job = client.platform.http->send(std::move(request), [&](HttpAnswer& got) {
            answer = got;
            done = true;
        });
        EXPECT_TRUE(client.until([&] { return done; }));
        return answer;
    }
    std::string address(const char* setting) { return server.settings()[setting].text(); }
    void fault(const char* line) { ASSERT_TRUE(server.casino().faults.add(line)); }
};

TEST_F(NetworkTest, ServesOnlyFilesOfThePack) {
    const std::string content = address("resourceUrl"), table = "7.26.0/bundle/preload/rank.json";
    EXPECT_EQ(*parseJson(send({.url = content + table}).body), folder.pack.tables["rank"]);
    // The link lies inside the pack but leads out of it, so checking the text of the requested
    // path would not be enough to refuse it.
    std::filesystem::create_symlink(folder.path + "/data/key.pem", folder.path + "/pack/way-out");
    // %2e is an encoded dot and %2f an encoded slash, so these paths climb out of the pack only
    // after decoding. A plain directory, 7.26.0, has to give 404 too.
    for (const char* path : {"7.26.0/nothing", "7.26.0", "%2e%2e/data/key.pem", "..%2fdata%2fkey.pem",
                             "%2fetc%2fpasswd", "way-out"})
        EXPECT_EQ(send({.url = content + path}).status, 404) << path;
}

TEST_F(NetworkTest, StoresSharedPictures) {
    client.signIn();
    // The content holds a line that begins like the boundary, --edge instead of --edgeedge. A
    // parser that stops at a partial match would cut the picture short.
    const std::string picture = "\xFF\xD8\xFF a picture\r\n--edge is not the end";
    const auto upload = [&](const std::string& token, const std::string& content) {
        std::string body;
        for (const auto& [name, value] :
             {std::pair("ssid", client.connection->getAuthParam()["ssid"].text()), std::pair("token", token)})
            body += fmt::format("--edgeedge\r\nContent-Disposition: form-data; name=\"{}\"\r\n\r\n{}\r\n", name,
                                value);
        body += "--edgeedge\r\nContent-Disposition: form-data; name=\"source\"; filename=\"screenshot.jpg\"\r\n"
                "Content-Type: application/octet-stream\r\n\r\n" +
                content + "\r\n\r\n--edgeedge--";
        return send({.url = address("imageUrl"),
                     .method = "POST",
                     .contentType = "multipart/form-data; boundary=edgeedge",
                     .body = body});
    };
    EXPECT_EQ(upload("made up", picture).status, 403);
    EXPECT_EQ(upload(client.user.token(), "no picture").status, 415);
    // Two MiB and three bytes, to show that a large body is accepted with a valid token. The same
    // body is used below with a made-up one.
    const std::string large = "\xFF\xD8\xFF" + std::string(2 << 20, 'x');
    EXPECT_EQ(upload(client.user.token(), large).status, 200);
    // Without its folder the picture can't be stored, which must be reported as 507. The folder is
    // moved back because the later uploads need it.
    std::filesystem::rename(folder.path + "/data/images", folder.path + "/gone");
    EXPECT_EQ(upload(client.user.token(), picture).status, 507);
    std::filesystem::rename(folder.path + "/gone", folder.path + "/data/images");
    // The small body with this token got a 403 above. Here the connection ends while the client is
    // still sending, so there is no answer and the status stays 0.
    EXPECT_EQ(upload("made up", large).status, 0)
        << "the server must hang up before it has read the whole body";
    const auto stored = parseJson(upload(client.user.token(), picture).body);
    ASSERT_TRUE(stored);
    const HttpAnswer shown = send({.url = address("imageUrl") + "?id=" + (*stored)["id"].text()});
    // A comparison of the beginning, because upload() puts two line breaks after the content and
    // only the last belongs to the boundary. The stored picture can therefore be two bytes longer.
    EXPECT_TRUE(shown.body.starts_with(picture));
    EXPECT_EQ(send({.url = address("imageUrl") + "?id=../key"}).status, 404);
}

TEST_F(NetworkTest, EveryOrderedFaultReachesTheClient) {
    client.signIn();
    client.readPlayer();
    Machine machine(client, TestPack::MACHINE);
    auto& spins = client.connection->spinService();
    // The line names a command, what happens to it and how often: 201 strikes the spin and 2 the
    // server status. With "once" the second spin succeeds again, while the status fault below,
    // without it, is met twice.
    fault("201 error 7 once");
    EXPECT_EQ(machine.spin().error, 7);
    EXPECT_EQ(machine.spin().error, 0);

    const auto status = [&] {
        client.connection->checkServerStatusService().send("7.26.0");
        return client.answer(client.connection->checkServerStatusService(), ServiceEvent::SERVER_STATUS);
    };
    fault("2 error 2001 5400");
    EXPECT_EQ(status().error, 2001);
    EXPECT_EQ(status().data, Value(5400));

    // after a lost answer the client sends the packet again, because the connection was not new; the spin
    // counts once
    fault("201 drop once");
    // Experience shows how often the spin was counted: a bet of 100 on 3 lines adds 300, and a
    // repeated packet that was played again would add 600.
    const double before = server.casino().record("1001").get<double>("exp");
    EXPECT_EQ(machine.spin().error, 0);
    EXPECT_EQ(server.casino().record("1001").get<double>("exp"), before + 300);

    fault("201 late 0.3 once");
    const auto begun = std::chrono::steady_clock::now();
    EXPECT_EQ(machine.spin().error, 0);
    EXPECT_GE(std::chrono::steady_clock::now() - begun, std::chrono::milliseconds(300));

    // the client's time-out for a spin is 30 seconds, measured by the game's clock
    fault("201 late 60 once");
    // Sent directly, because Machine::spin() would wait for the answer, and the test has to move
    // the clock in the meantime.
    spins.send(100, 3);
    Client::Answer given;
    Scope scope(client.services.clock);
    scope.on(spins, ServiceEvent::SPIN_SLOT_RESULT,
             [&](Event& event) { given.error = dynamic_cast<ServiceEvent&>(event).error(); });
    // The turns give the request time to leave before the clock jumps. The jump of 31 seconds
    // passes the limit of 30 without a real wait, long before the answer that is held back for 60.
    for (int i = 0; i < 3; ++i) client.turn();
    client.services.clock.advance(31);
    EXPECT_EQ(given.error, SpinService::TIMEOUT);
}

TEST_F(NetworkTest, AnInvalidAnswerEndsTheConnection) {
    // The first fault spoils one answer to the status command; the second drops the answers to all
    // commands and stays in force, so it must be switched off before the last check.
    for (const char* line : {"2 garbage once", "* drop"}) {
        fault(line);
        client.failure.clear();
        client.connection->connect();
        client.connection->checkServerStatusService().send("7.26.0");
        EXPECT_TRUE(client.until([&] { return !client.failure.empty(); })) << line;
        EXPECT_FALSE(client.connection->isConnected());
    }
    // The control address is the image address with everything from /image on replaced; a count of
    // 99 simply reaches to the end of the string.
    EXPECT_EQ(send({.url = address("imageUrl").replace(address("imageUrl").find("/image"), 99, "/control"),
                    .method = "POST",
                    .body = "* off\n"})
                  .body,
              "");
    client.failure.clear();
    client.connection->connect();
    client.connection->checkServerStatusService().send("7.26.0");
    EXPECT_EQ(client.answer(client.connection->checkServerStatusService(), ServiceEvent::SERVER_STATUS).error,
              0);
}

TEST_F(NetworkTest, ServesAgainAfterFileDescriptorsRanOut) {
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // dup() returns the lowest free number, and closing it at once makes it free again, so the
    // next socket gets this very number.
    const int next = dup(0); // the lowest free descriptor
    close(next);
    // leaves one descriptor, which the client's side of the connection takes
    const rlimit few{.rlim_cur = rlim_t(next) + 1, .rlim_max = before.rlim_max};
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    // Checked before the limit is lowered, so that a failure here doesn't leave the whole test
    // program with too few descriptors.
    ASSERT_EQ(socket, next);
    setrlimit(RLIMIT_NOFILE, &few);
    const std::string gateway = address("gateway");
    const sockaddr_in local{.sin_family = AF_INET,
                            .sin_port = htons(uint16_t(std::stoi(gateway.substr(gateway.find(':') + 1)))),
                            .sin_addr = {htonl(INADDR_LOOPBACK)}};
    connect(socket, reinterpret_cast<const sockaddr*>(&local), sizeof(local));
    std::string log;
    const LogSink sink = setLogSink([&](std::string_view, std::string_view text) { log += text; });
    // Polls until the server has logged something, at most 100 times with a millisecond between.
    for (int i = 0; i < 100 && log.empty(); ++i) server.poll(), usleep(1000);
    setLogSink(sink);
    // The limit must be restored before the sign-in below, which opens a connection and so needs
    // new descriptors on both sides.
    setrlimit(RLIMIT_NOFILE, &before);
    close(socket);
    EXPECT_NE(log.find("The server can't accept connections"), log.npos) << log;
    EXPECT_EQ(client.signIn().error, 0);
}

/// Else a thousand idle connections would use up the descriptors, and keep new players out.
TEST_F(NetworkTest, StrangersGetSeconds) {
    // A second server with a patience of 0.3 seconds and a data folder of its own, so the
    // fixture's server is not disturbed.
    server::LocalServer hasty{{.pack = folder.path + "/pack",
                               .data = folder.path + "/hasty",
                               .settings = ServerFolder::settings(),
                               .port = 0,
                               .boardPort = 0,
                               .patience = 0.3}};
    const std::string gateway = hasty.settings()["gateway"].text();
    const int port = std::stoi(gateway.substr(gateway.find(':') + 1));
    // Opens a raw connection that sends no request, with or without a TLS handshake, and tells
    // whether the server ends it. It gives up after 3000 rounds of at least a millisecond, so
    // after three seconds or a little more.
    const auto isSentAway = [&](bool shakesHands) {
        const sockaddr_in local{
            .sin_family = AF_INET, .sin_port = htons(uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        connect(socket, reinterpret_cast<const sockaddr*>(&local), sizeof(local));
        // From here on calls must return at once, because the server is polled in this same thread
        // and a blocking read would stop it for good.
        fcntl(socket, F_SETFL, O_NONBLOCK);
        const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_client_method()),
                                                                        SSL_CTX_free);
        const std::unique_ptr<SSL, decltype(&SSL_free)> tls(SSL_new(context.get()), SSL_free);
        SSL_set_fd(tls.get(), socket);
        bool isConnected = !shakesHands, isOver = false;
        for (int i = 0; i < 3000 && !isOver; ++i, usleep(1000)) {
            hasty.poll();
            char byte;
            // The handshake is tried again in each round until it succeeds. After that recv()
            // gives 0 at the end of the stream and -1 while there is nothing to read; MSG_PEEK
            // leaves the bytes in place for SSL_read(), which gives 0 when the server closes the
            // TLS session.
            if (!isConnected)
                isConnected = SSL_connect(tls.get()) == 1;
            else
                isOver = recv(socket, &byte, 1, MSG_PEEK) == 0 ||
                         (shakesHands && SSL_read(tls.get(), &byte, 1) == 0);
        }
        close(socket);
        // Both are needed: a connection that ended before its handshake was complete doesn't
        // count.
        return isConnected && isOver;
    };
    EXPECT_TRUE(isSentAway(false));
    EXPECT_TRUE(isSentAway(true));
    bool isClosed = false;
    // The second server has its own data folder and hence its own certificate, which the client
    // doesn't know yet.
    ASSERT_TRUE(client.platform.http->trust(hasty.settings()["certificate"].text()));
    const auto listener = client.platform.sockets->connect(
        hasty.settings()["boardUrl"].text() + SocketIo::PATH,
        {.onText = [](const std::string&) {}, .onClose = [&](const std::string&) { isClosed = true; }});
    // This server has to be polled by hand within the wait.
    EXPECT_TRUE(client.until([&] {
        hasty.poll();
        return isClosed;
    }));
}

/// Starts and ends the server as a process of its own.
class ServerProgram : public testing::Test {
protected:
    /// Starts the server, which writes the game's start arguments to a file of that name.
    pid_t start(const std::string& name) {
        const std::string settings = folder.path + "/settings.json", arguments = folder.path + "/" + name;
        std::ofstream(settings) << toJson(ServerFolder::settings());
        // A file left by an earlier start under the same name would make argumentsIn() return the
        // address of a server that is already dead.
        std::filesystem::remove(arguments);
        const pid_t child = fork();
        if (child == 0) {
            // The server's program lies one folder above that of the test: for /build/tests/all
            // this is /build/server.
            const std::string program =
                std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "server";
            std::freopen("/dev/null", "w", stdout);
            execl(program.c_str(), "server", (folder.path + "/pack").c_str(), "--port=0", "--board=0",
                  ("--settings=" + settings).c_str(), ("--arguments=" + arguments).c_str(), "--coins=1e9",
                  nullptr);
            // Reached only if execl() failed. _exit() skips the exit handlers and buffers copied
            // from the test program, which would otherwise run or be written twice.
            _exit(127);
        }
        return child;
    }
    /// The game's start arguments. Waits until the server is ready.
    std::string argumentsIn(const std::string& name) {
        const std::string arguments = folder.path + "/" + name;
        // Waits up to 2000 times 10 milliseconds, so 20 seconds; if no file appears, the result is
        // an empty string.
        for (int i = 0; i < 2000 && !std::filesystem::exists(arguments); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::ifstream in(arguments);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    // Lays the start arguments over the default settings. In --gateway=host:1 the equals sign is
    // at 9, so the name is the 7 characters from 2 and the value is all that follows, including
    // further equals signs.
    static Value settingsWith(const std::string& arguments) {
        Value settings = ServerFolder::settings();
        std::istringstream in(arguments);
        for (std::string line; std::getline(in, line);)
            settings.set(line.substr(2, line.find('=') - 2), line.substr(line.find('=') + 1));
        return settings;
    }

    ServerFolder folder;
};

TEST_F(ServerProgram, OneServerServesAllGamesAndEndsWithTheLast) {
    const pid_t first = start("first");
    const std::string arguments = argumentsIn("first");
    ASSERT_NE(arguments, "");
    // The second start must find the running server and write the same arguments, instead of
    // opening a server of its own.
    const pid_t second = start("second");
    EXPECT_EQ(argumentsIn("second"), arguments);
    kill(first, SIGTERM); // ends the first game
    {
        Client client(folder, settingsWith(arguments));
        // Leaves time for the first process to end wrongly after its SIGTERM; signing in then
        // proves that it still serves.
        std::this_thread::sleep_for(std::chrono::seconds(1));
        EXPECT_EQ(client.signIn().error, 0);
    }
    // With WNOHANG a result of 0 means that the child is still running.
    EXPECT_EQ(waitpid(first, nullptr, WNOHANG), 0);
    // SIGKILL leaves the second game no chance to say goodbye, so the server has to notice by
    // itself that the last one is gone.
    kill(second, SIGKILL);
    waitpid(second, nullptr, 0);
    int status = -1;
    // Waits up to 10 seconds. The status stays -1 if the process never ended, and 0 means a normal
    // exit with code 0, not a death by signal.
    for (int i = 0; i < 500 && waitpid(first, &status, WNOHANG) == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(status, 0) << "it ends by itself";
    if (status == -1) kill(first, SIGKILL);
}

TEST_F(ServerProgram, KillingTheServerLosesNoCreditedCoins) {
    std::string uid, token;
    // The range in which the next life must find the coins. Nothing is known before the first.
    double least = 0, most = INFINITY;
    Random chance(11);
    for (int life = 0; life < 6; ++life) {
        const pid_t child = start("arguments");
        Client client(folder, settingsWith(argumentsIn("arguments")));
        // The first life creates the account and the later ones resume it, each with the token
        // that the life before received.
        const auto session = uid.empty() ? client.signIn() : client.resume(uid, token);
        ASSERT_EQ(session.error, 0);
        uid = session["uid"].text(), token = session["token"].text();
        client.readPlayer();
        EXPECT_GE(client.user.coin, least);
        EXPECT_LE(client.user.coin, most);

        Machine machine(client, TestPack::MACHINE);
        for (int64_t rounds = chance.range(5, 40); rounds > 0; --rounds) ASSERT_EQ(machine.spin().error, 0);
        least = most = client.user.coin;
        // Lives 0, 2 and 4 end between commands, so the coins must be equal afterwards; 1, 3 and 5
        // end during a spin.
        if (life % 2) {
            // a command is under way, and the server may have carried it out
            client.connection->spinService().send(100, 3);
            for (int64_t turns = chance.range(1, 6); turns > 0; --turns) client.turn();
            // The lost spin may have cost its 300 and won any amount: from 5000 the next life may
            // begin with 4700 or more.
            least -= 300, most = INFINITY;
        }
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
}
}
