/*
 * Tests the WebSocket client against servers built on Boost.Beast, so that both ends do not share
 * the same mistakes. Stream lets Beast talk through the connection of the test server, echo
 * answers messages on top of it, and Client records what the callbacks of one connection report.
 * The tests cover normal exchange and closing, broken handshakes and frames, and connections
 * released during a callback or after their platform.
 */
#include "tests/support/TestServer.h"

#include <boost/asio/io_context.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>

using namespace dunmire;
namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;

namespace {

/// Connects an independent WebSocket implementation to the test server's connection.
struct Stream {
    explicit Stream(TestServer::Peer& on) : peer(on) {}
    TestServer::Peer& peer;
    std::string rest = {};
    // Beast asks a stream for an executor. The blocking calls used here go straight to the peer,
    // so the context is never run.
    asio::io_context context = {};

    asio::io_context::executor_type get_executor() { return context.get_executor(); }
    // A read of the peer can bring more than the buffers hold. The remainder stays in rest: of 10
    // bytes read into 4, the other 6 serve the next calls. Nothing from the peer means the end of
    // the connection.
    template <typename Buffers>
    size_t read_some(const Buffers& buffers, boost::system::error_code& error) {
        if (rest.empty()) rest = peer.read();
        if (rest.empty()) error = asio::error::eof;
        const size_t size = asio::buffer_copy(buffers, asio::buffer(rest));
        rest.erase(0, size);
        return size;
    }
    template <typename Buffers>
    size_t write_some(const Buffers& buffers, boost::system::error_code& error) {
        const std::string bytes = boost::beast::buffers_to_string(buffers);
        if (!peer.write(bytes)) error = asio::error::broken_pipe;
        return bytes.size();
    }
    // Beast's requirements for a blocking stream include overloads without an error code, so the
    // type needs them to compile.
    template <typename Buffers>
    size_t read_some(const Buffers& buffers) {
        boost::system::error_code error;
        return read_some(buffers, error);
    }
    template <typename Buffers>
    size_t write_some(const Buffers& buffers) {
        boost::system::error_code error;
        return write_some(buffers, error);
    }
};
// Beast finds this overload through the type of the stream when it ends a connection. Stream has
// no socket of its own to shut down.
void teardown(boost::beast::role_type, Stream&, boost::system::error_code&) {}

using Socket = websocket::stream<Stream, false>;

/// Returns each message in several frames. "bye" closes the connection, "hang up" drops it without a close
/// frame.
void echo(TestServer::Peer& peer) {
    Socket socket(peer);
    boost::system::error_code error;
    socket.accept(error);
    // With automatic fragments a message is split at the size of this buffer, so 300000 bytes come
    // back in about 300 frames, while short texts still fit into one.
    socket.write_buffer_bytes(1000);
    while (!error) {
        boost::beast::flat_buffer buffer;
        socket.read(buffer, error);
        const std::string text = boost::beast::buffers_to_string(buffer.data());
        // Returning without a close frame is what the client has to report as a lost connection.
        if (error || text == "hang up") return;
        if (text == "bye") return socket.close(websocket::close_code::normal, error);
        // The ping puts a control frame in front of each answer; the client's reply to it is taken
        // in by the next read.
        socket.ping("still there?", error);
        socket.auto_fragment(true);
        socket.write(buffer.data(), error);
    }
}

// The callbacks keep a pointer to this object, so it must not be copied or moved while the
// connection lives. An empty closed means that the end has not been reported yet, an empty text in
// it that the connection ended without an error.
struct Client {
    Bench& bench;
    std::vector<std::string> texts = {};
    std::optional<std::string> closed = {};
    bool opened = false;
    Ref<WebSocket> socket = {};

    Client(Bench& owner, const std::string& url) : bench(owner) {
        socket = bench.platform.sockets->connect(
            url, {.onOpen = [this] { opened = true; },
                  .onText = [this](const std::string& text) { texts.push_back(text); },
                  .onClose = [this](const std::string& error) { closed = error; }});
    }
    std::string untilClosed() {
        EXPECT_TRUE(bench.until([&] { return closed.has_value(); }));
        return closed.value_or("");
    }
};

}

TEST(WebSocket, ExchangesMessagesWithAServer) {
    Bench bench;
    TestServer plain(TestServer::Kind::plain, echo), secure(TestServer::Kind::secure, echo);
    // This attempt has to come before the call of trust, which changes the platform for the
    // connections that follow.
    EXPECT_NE(Client(bench, secure.address("wss")).untilClosed(), "") << "the certificate is not trusted";
    ASSERT_TRUE(bench.platform.http->trust(secure.certificateFile()));
    EXPECT_NE(Client(bench, secure.address("wss", "127.0.0.1")).untilClosed(), "")
        << "the certificate is for another host name";

    for (const std::string& url : {plain.address("ws"), secure.address("wss") + "/board?a=1"}) {
        Client client(bench, url);
        // messages wait until the connection is open; their lengths are encoded in one, two and eight bytes
        const std::vector<std::string> texts{"first", "", std::string(200, 'm'), std::string(300000, 'l'),
                                             "\xe5\xa4\xa7"};
        // A length above 125 needs the two-byte form and one above 65535 the eight-byte form,
        // which 200 and 300000 reach. The empty message must arrive as well.
        for (const std::string& text : texts) client.socket->send(text);
        EXPECT_FALSE(client.opened);
        // Waiting for the end too lets a failed connection show its error at once.
        ASSERT_TRUE(bench.until([&] { return client.texts.size() == texts.size() || client.closed; }));
        EXPECT_EQ(client.texts, texts) << client.closed.value_or("");
        EXPECT_TRUE(client.socket->open());
        client.socket->send("last");
        client.socket->close();
        // The socket counts as closed right after the call, although onClose reports the end only
        // later.
        EXPECT_FALSE(client.socket->open());
        EXPECT_EQ(client.untilClosed(), "");
    }
    Client left(bench, plain.address("ws"));
    left.socket->send("bye");
    EXPECT_EQ(left.untilClosed(), "");
    Client lost(bench, plain.address("ws"));
    lost.socket->send("hang up");
    EXPECT_EQ(lost.untilClosed(), "The connection was lost");
}

TEST(WebSocket, RejectsInvalidUrlsAndServers) {
    Bench bench;
    // In turn: nothing at all, a wrong scheme, no host, a port where no server is expected, and a
    // space in the host. Each must be reported through onClose.
    for (std::string url : {"", "http://localhost/", "ws://", "ws://localhost:1/", "ws://local host/"})
        EXPECT_NE(Client(bench, url).untilClosed(), "") << url;

    // a valid handshake, then invalid data; the independent implementation answers the key
    struct Case {
        std::string what, bytes;
    };
    // The first byte holds the final flag, reserved bits and opcode, the second the mask flag and
    // length. Servers must not mask, and control frames carry at most 125 bytes, but this ping
    // announces 257. The first literal is split because "a" would otherwise continue the hex
    // escape.
    for (const Case& c : std::initializer_list<Case>{
             {"masked", "\x81\x81"
                        "abcde"},
             {"reserved bits", "\xc1\x01x"},
             {"unknown opcode", "\x83\x01x"},
             {"a continuation of nothing", std::string("\x80\x01x", 3)},
             {"a long ping", "\x89\x7e\x01\x01"},
             {"a promise of exabytes", "\x81\x7f\x7f\xff\xff\xff\xff\xff\xff\xff"},
         }) {
        TestServer server(TestServer::Kind::plain, [&](TestServer::Peer& peer) {
            Socket socket(peer);
            boost::system::error_code error;
            socket.accept(error);
            peer.write(c.bytes);
            // Waiting for the client keeps the connection open, so that it reports the bad frame
            // and not a lost connection.
            peer.read();
        });
        Client client(bench, server.address("ws"));
        EXPECT_EQ(client.untilClosed(), "The server sent an invalid or too large WebSocket frame") << c.what;
        EXPECT_TRUE(client.texts.empty()) << c.what;
    }
    // A refusal, an upgrade without the required answer to the key, a handshake cut short and no
    // answer at all.
    for (std::string answer :
         {"HTTP/1.1 404 Not Found\r\n\r\n", "HTTP/1.1 101 Switching Protocols\r\n\r\n", "HTTP/1.1 101", ""}) {
        TestServer server(TestServer::Kind::plain, [&](TestServer::Peer& peer) {
            peer.readRequest();
            peer.write(answer);
        });
        Client client(bench, server.address("ws"));
        EXPECT_NE(client.untilClosed(), "") << answer;
        EXPECT_FALSE(client.opened) << answer;
    }
}

TEST(WebSocket, ReleasedConnectionsAreNotCalledBack) {
    auto bench = std::make_unique<Bench>();
    TestServer server(TestServer::Kind::plain, echo);
    int texts = 0;
    Ref<WebSocket> socket;
    // The callback holds a copy of this pointer, so its use count shows whether the callback has
    // been destroyed.
    auto held = std::make_shared<int>(0);
    socket = bench->platform.sockets->connect(server.address("ws"),
                                              {.onText =
                                                   [&, held](const std::string&) {
                                                       // The callback gives up the last reference to its
                                                       // own connection and then goes on using its
                                                       // captures, so it must stay alive until it returns.
                                                       socket = nullptr;
                                                       ++texts;
                                                       ++*held;
                                                   },
                                               .onClose = [](const std::string&) { ADD_FAILURE(); }});
    socket->send("one");
    socket->send("two");
    ASSERT_TRUE(bench->until([&] { return texts > 0; }));
    // These polls give the echo of "two" time to arrive; it must not be delivered any more.
    for (int i = 0; i < 20; ++i) bench->platform.poll(1);
    EXPECT_EQ(texts, 1);
    EXPECT_EQ(held.use_count(), 1);
    // a connection that outlives the platform
    socket = bench->platform.sockets->connect(server.address("ws"),
                                              {.onClose = [](const std::string&) { ADD_FAILURE(); }});
    bench->platform.poll(1);
    bench = nullptr;
    socket->send("nobody hears it");
    EXPECT_FALSE(socket->open());
}
