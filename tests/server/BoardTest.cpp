/*
 * Tests the announcements that the server sends over Socket.IO, with a client and a server that
 * share one process. Neither moves unless the client takes a turn, which also polls the server, so
 * the tests wait with until() and never simply sleep. They check who hears an announcement, what a
 * connection without a login can send, and whether both ends work with the npm package. That last
 * test skips itself if Node.js, npm or the packages can't be had.
 */
#include "base/SocketIo.h"
#include "net/SocketIoClient.h"
#include "tests/server/Client.h"

#include <fcntl.h>

namespace dunmire {

class BoardTest : public OnlineTest {
protected:
    struct Listener {
        Ref<SocketIoClient> socket;
        bool connected = false;
        std::vector<std::string> heard;
    };
    /// Connects a client that signs in with the given player id and token.
    std::unique_ptr<Listener> listen(const std::string& url, const std::string& uid, const std::string& token) {
        auto listener = std::make_unique<Listener>();
        // The callbacks copy this pointer. It stays valid when listen() hands the listener over,
        // because moving a unique_ptr leaves the object where it is.
        Listener* self = listener.get();
        listener->socket = make<SocketIoClient>(
            *client.platform.sockets, client.engine.timers(),
            SocketIoClient::Setup{
                .url = url,
                .onConnect =
                    [=] {
                        self->connected = true;
                        self->socket->emit("login",
                                           Value::list({Value::object({{"uid", uid}, {"token", token}})}));
                    },
                .onEvent = [=](const std::string& name,
                               const Value& data) { self->heard.push_back(name + " " + toJson(data)); }});
        listener->socket->connect();
        return listener;
    }

    std::string url = server.settings()["boardUrl"].text();
};

TEST_F(BoardTest, SendsAnnouncementsToSignedInClientsOnly) {
    client.signIn();
    const auto player = listen(url, client.user.uid(), client.user.token());
    const auto stranger = listen(url, client.user.uid(), "made up");
    const Value news = Value::list({8, "", "#FFFFFF", "Ann", " has won", "", 0});
    // Each pass announces again, because an announcement sent before the player's login is handled
    // would not reach it. Waiting for the stranger's connection as well gives its silence a
    // meaning.
    ASSERT_TRUE(client.until([&] {
        server.casino().announce(news);
        return stranger->connected && !player->heard.empty();
    }));
    EXPECT_EQ(player->heard.front(), "msg " + toJson(Value::list({news})));
    EXPECT_TRUE(stranger->heard.empty());
    player->socket->close();
    for (int i = 0; i < 20; ++i) client.turn();
    server.casino().announce(news);
}

TEST_F(BoardTest, StrangersCannotFillTheServersMemory) {
    int answers = 0;
    bool isClosed = false;
    const auto stranger = client.platform.sockets->connect(
        url + SocketIo::PATH, {.onText = [&](const std::string& text) { answers += text.starts_with("40"); },
                               .onClose = [&](const std::string&) { isClosed = true; }});
    // In Socket.IO, 40 asks to join, and the answer to it starts with 40 too. Three requests may
    // bring only one answer, and the message of 1 MiB that follows must end the connection.
    for (const char* packet : {"40", "40", "40"}) stranger->send(packet);
    stranger->send(std::string(1 << 20, 'x'));
    EXPECT_TRUE(client.until([&] { return isClosed; }));
    EXPECT_EQ(answers, 1);
}

/// Runs a program, and reads the lines that it prints.
class Program {
public:
    explicit Program(const std::string& command)
        : _out(popen(("exec timeout 60 " + command + " 2>&1").c_str(), "r")) {
        // Without O_NONBLOCK, reading the empty pipe would stop this process, and with it the
        // server that the program may be waiting for.
        fcntl(fileno(_out), F_SETFL, O_NONBLOCK);
    }
    ~Program() { pclose(_out); }
    const std::string& read() {
        std::array<char, 4096> block;
        for (ssize_t size; (size = ::read(fileno(_out), block.data(), block.size())) > 0;)
            _text.append(block.data(), size_t(size));
        return _text;
    }

private:
    FILE* _out;
    std::string _text;
};

/// Tests our client and our server against the npm package of the protocol's authors.
TEST_F(BoardTest, WorksWithTheProtocolsOwnPackage) {
    if (std::system("command -v node npm >/dev/null") != 0) GTEST_SKIP() << "needs Node.js and npm";
    const std::string package = "build/check/board";
    std::filesystem::create_directories(package);
    // npm runs again only if the list of packages has changed
    constexpr const char* INSTALL = "cd {} && cp ../../../tests/server/board/* . && "
                                    "{{ cmp -s package-lock.json installed || "
                                    "{{ npm ci --no-audit --no-fund && cp package-lock.json installed; }}; }} "
                                    ">npm.log 2>&1";
    // The lock file is copied to "installed" only after npm ci has succeeded, so an installation
    // that broke off is tried again by the next run.
    if (std::system(fmt::format(INSTALL, package).c_str()) != 0)
        GTEST_SKIP() << "the packages could not be had; see " << package << "/npm.log";

    const std::string certificate = server.settings()["certificate"].text();
    {
        Program board(fmt::format("node {}/server.js {} {}/data/key.pem", package, certificate, folder.path));
        // The whole line must have arrived before std::stoi reads the port from it, or 12345 could
        // be taken for 123.
        ASSERT_TRUE(client.until([&] { return board.read().ends_with('\n'); }));
        const auto listener = listen(fmt::format("wss://localhost:{}/", std::stoi(board.read())), "1001", "t");
        ASSERT_TRUE(client.until([&] { return listener->heard.size() == 2; })) << board.read();
        EXPECT_EQ(listener->heard[0], R"(msg [[2,"hello 1001"]])");
        EXPECT_EQ(listener->heard[1], R"(msg [[2,"still there"]])");
        listener->socket->close();
        EXPECT_TRUE(client.until([&] { return board.read().find("disconnect") != std::string::npos; }));
    }

    client.signIn();
    Program listener(fmt::format("node {}/client.js {} {} {} {}", package, url, certificate, client.user.uid(),
                                 client.user.token()));
    ASSERT_TRUE(client.until([&] {
        server.casino().announce(Value::list({2, "hello"}));
        return listener.read().find("hello") != std::string::npos;
    })) << listener.read();
    // Program mixes error output into the text, so comparing all of it also catches an unexpected
    // warning.
    EXPECT_EQ(listener.read(), "connected\n[2,\"hello\"]\n");
}

}
