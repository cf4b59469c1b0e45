/*
 * Runs the game's gateway, content, pictures and announcement board as coroutines on one
 * io_context. accept() starts a serve() for each connection, which does the TLS handshake and then
 * passes one request after the other to answer(), or moves the whole stream into serveBoard() when
 * the client asks for a web socket. Game logic is left to the Casino, which reaches the listeners
 * through its `announce` callback. The shared state has no locks, so whatever touches it must run
 * in the thread that calls run() or poll(). The constructor opens the ports before it rewrites the
 * settings, because the real port numbers are known only then.
 */
#include "server/LocalServer.h"

// Boost supports this compiler's coroutines, but looks for them in their old experimental header.
#define BOOST_ASIO_HAS_CO_AWAIT 1
// Asio reads both macros when its first header is included, so they must stay above all includes
// that can lead to it.
#define BOOST_ASIO_HAS_STD_COROUTINE 1
#include "base/Json.h"
#include "base/Log.h"
#include "base/SocketIo.h"
#include "base/Url.h"
#include "server/Secrets.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/signal_set.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <fmt/format.h>
#include <fstream>
#include <set>

namespace dunmire::server {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
namespace fs = std::filesystem;
using asio::use_awaitable;
using asio::ip::tcp;
using namespace std::chrono_literals;
using Stream = beast::ssl_stream<beast::tcp_stream>;
using Request = http::request<http::string_body>;
using Reply = http::response<http::string_body>;

namespace {

// --- HTTP texts

/// The value of a field in a form such as "a=1&b=2".
std::string field(std::string_view form, std::string_view name) {
    // The first pair with the name counts. For "a=1&b=2" and "b", the first round cuts off "a=1"
    // and its "&"; the last pair has no "&", hence the std::min. A missing name and a value that
    // can't be decoded both give an empty string.
    while (!form.empty()) {
        const std::string_view pair = form.substr(0, form.find('&'));
        form.remove_prefix(std::min(pair.size() + 1, form.size()));
        // The "=" must follow directly, or "id" would also match "idx=1".
        if (!pair.starts_with(name) || !pair.substr(name.size()).starts_with('=')) continue;
        std::string value(pair.substr(name.size() + 1));
        // This must happen before the decoding, because a plus sign that belongs to the value
        // arrives as "%2B" and has to survive.
        std::ranges::replace(value, '+', ' ');
        return urlDecoded(value).value_or("");
    }
    return {};
}

/// The parts of a multipart form, by name.
std::map<std::string, std::string> parts(std::string_view type, std::string_view body) {
    // A part counts only if the boundary after it has arrived too. isFromPlayer() relies on this,
    // because it passes the beginning of a body whose last part is cut off.
    std::map<std::string, std::string> parts;
    const size_t at = type.find("boundary=");
    if (at == type.npos) return parts;
    // "multipart/form-data; boundary=XY" gives "--XY", the form in which the boundary appears in
    // the body.
    const std::string boundary = "--" + std::string(type.substr(at + 9));
    for (size_t start = body.find(boundary); start != body.npos;) {
        start += boundary.size();
        const size_t end = body.find("\r\n" + boundary, start), head = body.find("\r\n\r\n", start);
        // Ends the loop after the final boundary, which no other follows, and at a part without
        // the empty line after its header. In the second case `head` is npos or lies in a later
        // part.
        if (end == body.npos || head > end) break;
        const std::string_view header = body.substr(start, head - start);
        // The search text includes "; " so that it can't match inside "filename=". A part without
        // a name is skipped, and of two parts with the same name the later one stays.
        if (const size_t name = header.find("; name=\""); name != header.npos) {
            const std::string_view rest = header.substr(name + 8);
            parts[std::string(rest.substr(0, rest.find('"')))] = body.substr(head + 4, end - head - 4);
        }
        // Skips only the line break, so that the next round starts exactly at the boundary and
        // adds its length again.
        start = end + 2;
    }
    return parts;
}

/// The path of an address. Addresses in the settings can lack the scheme: "https://localhost:8443/path",
/// "localhost:8443/path".
std::string pathOf(std::string_view address) {
    const size_t scheme = address.find("://");
    if (scheme != address.npos) address.remove_prefix(scheme + 3);
    return std::string(address.substr(std::min(address.find('/'), address.size())));
}

std::string withPort(const std::string& address, int port) {
    const size_t scheme = address.find("://"), host = scheme == address.npos ? 0 : scheme + 3;
    const std::string path = pathOf(address);
    return fmt::format("{}localhost:{}{}", address.substr(0, host), port, path);
}

// 16 MiB. The parser fails on a longer body, which ends the connection.
constexpr uint64_t LARGEST_BODY = 16 << 20;
// Also the longest message that the board reads, and the part of a body in which isFromPlayer()
// looks for the session.
constexpr size_t LARGEST_FROM_STRANGERS = 64 << 10;      ///< limit for bodies without a valid session, in bytes
constexpr std::chrono::milliseconds PLAYERS_REST = 5min; ///< until an idle connection of a player is closed

// The comparison is exact, so ".PNG" counts as unknown and is sent as plain bytes.
const char* typeOf(const fs::path& file) {
    constexpr std::pair<std::string_view, const char*> TYPES[] = {
        {".json", "application/json"}, {".png", "image/png"}, {".jpg", "image/jpeg"}, {".mp3", "audio/mpeg"}};
    const auto found =
        std::ranges::find(TYPES, file.extension().string(), [](const auto& type) { return type.first; });
    return found == std::end(TYPES) ? "application/octet-stream" : found->second;
}

}

// The newest time of change of any file or folder in the pack, as a hexadecimal number. The slash
// at the end belongs to the result: it is appended to "resourceUrl" as it is, and answer() removes
// it together with the number. The cast to an unsigned type keeps a minus sign out of the address,
// since a file clock may count from a date in the future.
std::string LocalServer::editionOf(const fs::path& pack) {
    fs::file_time_type newest = fs::file_time_type::min();
    for (const auto& file : fs::recursive_directory_iterator(pack))
        newest = std::max(newest, file.last_write_time());
    return fmt::format("{:x}/", uint64_t(newest.time_since_epoch().count()));
}

// Holds the sockets and all running conversations. It borrows the casino, which LocalServer
// declares earlier and therefore destroys later.
class LocalServer::Network {
public:
    // The initialisers depend on the order of the members: listen() needs `_io`, and editionOf()
    // needs `_pack`. `_pack` must be canonical, because sendFile() compares it with canonical
    // paths. Only the paths of the addresses are kept, so it does not matter that the settings
    // still contain the old ports.
    Network(LocalServer& server, const Options& options, const Certificate& certificate)
        : _casino(server._casino), _pack(fs::canonical(options.pack)), _images(options.data / "images"),
          _tls(asio::ssl::context::tls_server), _game(listen(options.port, options.orOtherPorts)),
          _board(listen(options.boardPort, options.orOtherPorts)),
          _gateway(pathOf(options.settings["gateway"].text())),
          _developmentGateway(pathOf(options.settings["developmentGateway"].text())),
          _content(pathOf(options.settings["resourceUrl"].text())), _edition(editionOf(_pack)),
          _image(pathOf(options.settings["imageUrl"].text())), _hasControl(options.hasControl),
          _patience(std::chrono::milliseconds(int(options.patience * 1000))) {
        _tls.use_certificate_chain_file(certificate.certificate.string());
        _tls.use_private_key_file(certificate.key.string(), asio::ssl::context::pem);
        fs::create_directories(_images);
        // send() only queues the text and wakes write(), so the casino can announce something in
        // the middle of its own work without waiting for a client.
        _casino.announce = [this](const Value& message) {
            for (Listener* listener : _listeners)
                if (listener->isPlayer) listener->send(SocketIo::event("msg", Value::list({message})));
        };
        // These coroutines make their first step only when run() or poll() drives the context.
        start(accept(_game));
        start(accept(_board));
        start(tellNews());
    }
    // The casino lives longer than this object, so it must not keep the callback that captures
    // `this`.
    ~Network() {
        // end all conversations first, because they use the members below
        _casino.announce = [](const Value&) {};
        _game.close();
        _board.close();
    }

    // Asked from the socket and not from the options, because the system chooses the number if
    // port 0 was requested or the wanted port was in use.
    int port() const { return _game.local_endpoint().port(); }
    int boardPort() const { return _board.local_endpoint().port(); }
    const std::string& edition() const { return _edition; }
    asio::io_context& io() { return _io; }

private:
    /// A client of the announcement board.
    struct Listener {
        // Lives in the coroutine frame of serveBoard(), while `_listeners` holds only its address.
        explicit Listener(Stream stream) : socket(std::move(stream)), wake(socket.get_executor()) {}
        // Canceling the timer is the signal for write() to look at the queue. If write() is busy
        // sending, the signal has no effect and needs none, because write() checks the queue again
        // afterwards.
        void send(const SocketIo& packet) {
            waiting.push_back(packet.write());
            wake.cancel();
        }
        websocket::stream<Stream> socket;
        asio::steady_timer wake;
        // Only write() takes texts from here, so that there is never more than one write at a time
        // on the socket, as Beast demands.
        std::deque<std::string> waiting;
        // `isConnected`: the connect packet has been answered. `isPlayer`: the last login was
        // valid, so announcements are sent. `over`: nothing more is read, and write() ends once
        // the queue is empty.
        bool isConnected = false, isPlayer = false, over = false;
    };

    tcp::acceptor listen(int port, bool orOther) {
        const tcp::endpoint local(asio::ip::address_v4::loopback(), static_cast<unsigned short>(port));
        try {
            return {_io, local};
        } catch (const boost::system::system_error& error) {
            // Only a port in use has a remedy; other errors, such as a missing permission, go to
            // the caller.
            if (error.code() != asio::error::address_in_use) throw;
            // Port 0 lets the system choose a free port.
            if (orOther) return {_io, {local.address(), 0}};
            throw std::runtime_error(fmt::format("port {} is in use by another program", port));
        }
    }

    /// Runs a conversation. Errors of the network are ignored; other exceptions are logged.
    void start(asio::awaitable<void> conversation) {
        // The handler must catch what it rethrows, or the exception would leave run() or poll()
        // and stop the service for everybody.
        asio::co_spawn(_io, std::move(conversation), [](std::exception_ptr thrown) {
            try {
                // `thrown` is null after a normal end. Boost's system_error is also a
                // std::exception, so its handler must come first to keep broken connections out of
                // the log.
                if (thrown) std::rethrow_exception(thrown);
            } catch (const boost::system::system_error&) {
            } catch (const std::exception& error) {
                logError(error.what());
            }
        });
    }

    /// Accepts connections. If file descriptors or memory run out, the server pauses and then goes on.
    asio::awaitable<void> accept(tcp::acceptor& acceptor) {
        asio::steady_timer pause(_io);
        // `works` limits the log to one warning for each series of failures: the first failure
        // sets it to false, and only the next accepted connection sets it to true again.
        for (bool works = true; acceptor.is_open();) {
            beast::error_code error;
            // The error goes into a variable, because an exception would end this loop and with it
            // the whole port.
            tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
            if (!error) {
                works = true;
                start(serve(std::move(socket)));
                continue;
            }
            if (std::exchange(works, false))
                logWarning(
                    fmt::format("The server can't accept connections and tries again: {}", error.message()));
            // Without the pause, an accept that fails at once would keep the thread busy. This
            // makes about five attempts per second.
            pause.expires_after(200ms);
            co_await pause.async_wait(use_awaitable);
        }
    }

    // One connection from handshake to shutdown. A time-out or a network error throws and ends the
    // coroutine, which destroys the stream and so closes the connection.
    asio::awaitable<void> serve(tcp::socket socket) {
        socket.set_option(tcp::no_delay(true));
        Stream stream(std::move(socket), _tls);
        beast::get_lowest_layer(stream).expires_after(_patience);
        co_await stream.async_handshake(asio::ssl::stream_base::server, use_awaitable);
        beast::flat_buffer buffer;
        bool isPlayers = false; // idle connections of strangers would use up the file descriptors
        for (bool more = true; more;) {
            beast::get_lowest_layer(stream).expires_after(isPlayers ? PLAYERS_REST : _patience);
            // A parser serves for one message only. The buffer outlives it, because it may already
            // contain the beginning of the next request.
            http::request_parser<http::string_body> parser;
            parser.body_limit(LARGEST_BODY);
            co_await http::async_read_header(stream, buffer, parser, use_awaitable);
            // The body is read in pieces so that its sender can be checked on the way. Of a
            // picture with 1 MiB, little more than the first 64 KiB are read before the session
            // must prove valid; after that `isKnown` saves further checks.
            for (bool isKnown = false; !parser.is_done();) {
                if (!isKnown && parser.get().body().size() > LARGEST_FROM_STRANGERS) {
                    isKnown = isFromPlayer(parser.get());
                    if (!isKnown) co_return;
                    // One new deadline for all the rest of the body, since a large picture may
                    // take longer than the patience for strangers.
                    beast::get_lowest_layer(stream).expires_after(PLAYERS_REST);
                }
                co_await http::async_read_some(stream, buffer, parser, use_awaitable);
            }
            Request request = parser.release();
            if (websocket::is_upgrade(request)) {
                // The stream is moved away here, so this coroutine must not use it again.
                co_await serveBoard(std::move(stream), std::move(request));
                co_return;
            }
            beast::get_lowest_layer(stream).expires_after(PLAYERS_REST);
            more = co_await answer(stream, request, isPlayers);
        }
        co_await stream.async_shutdown(use_awaitable);
    }

    /// True if the request may have a large body: a picture, whose form begins with a valid session.
    bool isFromPlayer(const Request& begun) {
        // Looks only at what has arrived so far. The client must therefore send "token" and "ssid"
        // before the picture, whose own part is still incomplete and left out by parts().
        const auto type = begun[http::field::content_type];
        auto form =
            parts({type.data(), type.size()}, std::string_view(begun.body()).substr(0, LARGEST_FROM_STRANGERS));
        return !_casino.whose(form["token"], form["ssid"]).empty();
    }

    /// Answers a request. False if the connection must be closed. Sets `isPlayers` if the request belongs to a
    /// session.
    asio::awaitable<bool> answer(Stream& stream, const Request& request, bool& isPlayers) {
        const std::string_view target(request.target().data(), request.target().size());
        // Without a "?" the mark is the end of the target, so that the whole target is the path.
        const size_t mark = std::min(target.find('?'), target.size());
        const std::string path = urlDecoded(target.substr(0, mark)).value_or("");
        const bool isPost = request.method() == http::verb::post;
        Reply reply(http::status::ok, request.version());
        reply.keep_alive(request.keep_alive());

        if (isPost && (path == _gateway || path == _developmentGateway)) {
            const Casino::Answer answer = _casino.answer(field(request.body(), "packet"));
            // Once a request has belonged to a session, the connection keeps the longer idle time,
            // even if a later request has none.
            isPlayers = isPlayers || answer.isPlayers;
            if (answer.delay > 0) {
                // The deadline would go on during the delay, and the write after a long delay
                // would fail at once. Only this conversation waits; the others go on.
                beast::get_lowest_layer(stream).expires_never();
                asio::steady_timer timer(_io, std::chrono::duration_cast<std::chrono::milliseconds>(
                                                  std::chrono::duration<double>(answer.delay)));
                co_await timer.async_wait(use_awaitable);
            }
            // The client gets no reply at all and sees a broken connection.
            if (answer.lost) {
                beast::get_lowest_layer(stream).close();
                co_return false;
            }
            reply.set(http::field::content_type, "application/json");
            reply.body() = answer.body;
        } else if (path == _image) {
            isPost ? storePicture(request, reply)
                   : showPicture(field(target.substr(std::min(mark + 1, target.size())), "id"), reply);
        } else if (path == "/control" && _hasControl) {
            control(request, reply);
        } else if (path.starts_with(_content) && !isPost) {
            // If the content path is "/res/" and the edition "5f/", then "/res/5f/a.png" and
            // "/res/a.png" both lead to "a.png". The number of another edition is not removed and
            // is looked up as a folder.
            const std::string name = path.substr(_content.size());
            co_return co_await sendFile(stream, request,
                                        name.starts_with(_edition) ? name.substr(_edition.size()) : name);
        } else {
            reply.set(http::field::content_type, "text/plain; charset=utf-8");
            reply.body() = "The local server of Dunmire Slots has no page here.\n";
        }
        // Sets the content length, so it must come after the last change of the body.
        reply.prepare_payload();
        co_await http::async_write(stream, reply, use_awaitable);
        co_return reply.keep_alive();
    }

    // Sends a file of the pack piece by piece, without loading it as a whole. Returns whether the
    // connection can stay open, like answer().
    asio::awaitable<bool> sendFile(Stream& stream, const Request& request, const std::string& name) {
        http::response<http::file_body> reply(http::status::ok, request.version());
        reply.keep_alive(request.keep_alive());
        // resolve symbolic links before the comparison, so that no link leads out of the pack
        std::error_code failed;
        // relative_path() removes a leading slash, because "/" with an absolute path on its right
        // would drop `_pack` altogether. canonical() also resolves ".." and fails if the file does
        // not exist.
        const fs::path file = fs::canonical(_pack / fs::path(name).relative_path(), failed);
        // Compares whole path components: every one of `_pack` must be matched, so that
        // "/srv/pack2/a" does not count as inside "/srv/pack".
        const bool isInside = !failed && std::ranges::mismatch(_pack, file).in1 == _pack.end();
        beast::error_code missing;
        if (isInside && fs::is_regular_file(file))
            reply.body().open(file.c_str(), beast::file_mode::scan, missing);
        // One answer for all cases: outside the pack, missing, a folder or unreadable.
        if (!reply.body().is_open()) {
            Reply nothing(http::status::not_found, request.version());
            nothing.keep_alive(request.keep_alive());
            nothing.prepare_payload();
            co_await http::async_write(stream, nothing, use_awaitable);
            co_return nothing.keep_alive();
        }
        reply.set(http::field::content_type, typeOf(file));
        reply.prepare_payload();
        co_await http::async_write(stream, reply, use_awaitable);
        co_return reply.keep_alive();
    }

    // --- shared pictures

    void storePicture(const Request& request, Reply& reply) {
        const auto type = request[http::field::content_type];
        auto form = parts({type.data(), type.size()}, request.body());
        // The reference stays valid although the next line may insert "token" or "ssid", because a
        // std::map does not move its elements.
        const std::string& picture = form["source"];
        if (_casino.whose(form["token"], form["ssid"]).empty()) return reply.result(http::status::forbidden);
        // showPicture() declares each picture as JPEG, so only data with the beginning of a JPEG
        // is stored.
        if (!picture.starts_with("\xFF\xD8\xFF")) return reply.result(http::status::unsupported_media_type);
        // The id must consist of digits and the letters a to f, because showPicture() accepts
        // nothing else.
        const std::string id = newSecret();
        const fs::path file = _images / (id + ".jpg");
        // The flush brings a full disk to light before the client gets an id; the incomplete file
        // is then removed.
        if (!(std::ofstream(file, std::ios::binary) << picture).flush()) {
            fs::remove(file);
            return reply.result(http::status::insufficient_storage);
        }
        reply.set(http::field::content_type, "application/json");
        reply.body() = toJson(Value::object({{"id", id}}));
    }

    void showPicture(const std::string& id, Reply& reply) {
        // The id becomes part of a file name, so characters such as "/" and "." must not get
        // through. A malformed id gets the same answer as an unknown one.
        const bool isId = !id.empty() && id.find_first_not_of("0123456789abcdef") == id.npos;
        std::ifstream file(_images / (id + ".jpg"), std::ios::binary);
        if (!isId || !file) return reply.result(http::status::not_found);
        reply.set(http::field::content_type, "image/jpeg");
        reply.body().assign(std::istreambuf_iterator<char>(file), {});
    }

    /// Reads lines for Faults. The answer lists all faults in force.
    void control(const Request& request, Reply& reply) {
        // Lines take effect one by one. The first bad line ends the work with its error as the
        // answer, but the lines before it stay in force. An empty body only asks for the list.
        std::istringstream lines(request.body());
        reply.set(http::field::content_type, "text/plain; charset=utf-8");
        for (std::string line; std::getline(lines, line);) {
            const Status status = _casino.faults.add(line);
            if (status) continue;
            reply.result(http::status::bad_request);
            reply.body() = status.error();
            return;
        }
        reply.body() = _casino.faults.list();
    }

    // --- the announcement board

    asio::awaitable<void> serveBoard(Stream stream, Request request) {
        Listener listener(std::move(stream));
        // the web socket has time-outs of its own
        beast::get_lowest_layer(listener.socket).expires_never();
        listener.socket.set_option(websocket::stream_base::timeout::suggested(beast::role_type::server));
        listener.socket.read_message_max(LARGEST_FROM_STRANGERS);
        // serve() has already read the upgrade request, so it is passed on here and not read from
        // the socket.
        co_await listener.socket.async_accept(request, use_awaitable);
        _listeners.insert(&listener);
        // canceled when write() has ended; this coroutine waits for that, because write() uses `listener`
        asio::steady_timer written(_io, asio::steady_timer::time_point::max());
        asio::co_spawn(_io, write(listener), [&](std::exception_ptr) { written.cancel(); });
        // The client expects this packet before all others. Its times are in milliseconds;
        // "pingInterval" must agree with the 25 seconds after which write() sends a ping.
        listener.send({.kind = SocketIo::Kind::open,
                       .data = Value::object({{"sid", newSecret()},
                                              {"upgrades", Value::list()},
                                              {"pingInterval", 25000},
                                              {"pingTimeout", 20000},
                                              {"maxPayload", 1000000}})});
        try {
            // async_read() appends to the buffer, so it must be emptied between messages. `over`
            // can be set by hear() and by write().
            for (beast::flat_buffer buffer; !listener.over; buffer.clear()) {
                co_await listener.socket.async_read(buffer, use_awaitable);
                hear(listener, beast::buffers_to_string(buffer.data()));
            }
        } catch (const boost::system::system_error&) {
            // the client has closed the connection
        }
        // From here on no announcement may reach the listener, because it disappears with this
        // coroutine.
        _listeners.erase(&listener);
        listener.over = true;
        // Wakes write() if it waits for messages, so that it notices `over` now and not only when
        // its timer runs out.
        listener.wake.cancel();
        beast::error_code ignored;
        co_await written.async_wait(asio::redirect_error(use_awaitable, ignored));
    }

    void hear(Listener& listener, const std::string& text) {
        // Text that is not a packet is ignored, and the connection stays open.
        const auto packet = SocketIo::read(text);
        if (!packet) return;
        using Kind = SocketIo::Kind;
        // answered once, because answers would pile up for a client that sends and never reads
        if (packet->kind == Kind::connect && !std::exchange(listener.isConnected, true))
            listener.send({.kind = Kind::connect, .data = Value::object({{"sid", newSecret()}})});
        if (packet->kind == Kind::close || packet->kind == Kind::disconnect) listener.over = true;
        if (packet->kind != Kind::event || packet->name != "login") return;
        const Value& who = packet->data[0];
        const std::string uid = _casino.whose(who["token"].text());
        // The session must belong to the player that the client names. The test for an empty uid
        // is needed because an unknown token and a missing "uid" would otherwise be equal. A later
        // login that fails takes the state of a player away again.
        listener.isPlayer = !uid.empty() && uid == who["uid"].text();
    }

    /// Sends pending messages to a client, and a ping after a time without messages. Sends a client away that
    /// does not sign in.
    asio::awaitable<void> write(Listener& listener) {
        // Goes on after `over` until the queue is empty, so that the last packets still leave.
        while (!listener.over || !listener.waiting.empty()) {
            if (listener.waiting.empty()) {
                beast::error_code woken;
                listener.wake.expires_after(listener.isPlayer ? 25s : _patience);
                co_await listener.wake.async_wait(asio::redirect_error(use_awaitable, woken));
                // An error means that the timer was canceled: there is a new message, or the
                // conversation is over. The loop then looks at both again.
                if (woken) continue;
                // The time has run out. A player gets a ping and stays. For a stranger, with a
                // patience of 15 seconds, `over` is set after 15 seconds without a message to
                // send; the next round sends the disconnect packet, and then the loop ends.
                listener.over = !listener.isPlayer;
                const auto kind = listener.isPlayer ? SocketIo::Kind::ping : SocketIo::Kind::disconnect;
                listener.waiting.push_back(SocketIo{.kind = kind}.write());
                continue;
            }
            // The text moves into this frame because asio::buffer() only refers to it, and it must
            // exist until the write has ended.
            const std::string text = std::move(listener.waiting.front());
            listener.waiting.pop_front();
            co_await listener.socket.async_write(asio::buffer(text), use_awaitable);
        }
        // Makes a read that still waits in serveBoard() fail, which ends the loop there.
        beast::get_lowest_layer(listener.socket).close();
    }

    asio::awaitable<void> tellNews() {
        asio::steady_timer timer(_io);
        for (;;) {
            timer.expires_after(100s);
            co_await timer.async_wait(use_awaitable);
            // Without a connected client there is nobody to tell, so no guest is announced.
            if (!_listeners.empty()) _casino.announceGuest();
        }
    }

    Casino& _casino;
    fs::path _pack, _images;
    // Not owned; serveBoard() adds and removes the entries.
    std::set<Listener*> _listeners;
    // Must stand before the TLS context and the acceptors in this list, so that it is created
    // before the acceptors that use it and destroyed after them. The 1 tells Asio that a single
    // thread runs it.
    asio::io_context _io{1};
    asio::ssl::context _tls;
    tcp::acceptor _game, _board;
    std::string _gateway, _developmentGateway, _content, _edition, _image;
    bool _hasControl;
    std::chrono::milliseconds _patience;
};

// The casino reads the secret from this file and the settings tell the client its path, so both
// must get the name from here.
static fs::path secretFile(const LocalServer::Options& options) { return options.data / "stand-in.secret"; }

/// Fails if the disk is full. Otherwise the game would report a lost connection at the first login.
static void checkRoom(const fs::path& folder) {
    constexpr size_t ROOM = 1 << 20; // bytes
    const fs::path probe = folder / "probe";
    const bool hasRoom = bool((std::ofstream(probe) << std::string(ROOM, ' ')).flush());
    // Copied before the file is removed, because the removal may change errno.
    const std::string why = std::strerror(errno);
    fs::remove(probe);
    if (!hasRoom) throw std::runtime_error(fmt::format("nothing can be saved in {}: {}", folder.string(), why));
}

// Runs while LocalServer initialises `_casino`, before the certificate and the network, so the
// data folder exists and has been tested when they need it.
static Casino::Setup casinoSetup(const LocalServer::Options& options) {
    fs::create_directories(options.data);
    checkRoom(options.data);
    Casino::Setup setup = options.casino;
    setup.pack = options.pack;
    setup.accounts = options.data / "accounts.sqlite";
    setup.password = options.settings["clientPassword"].text();
    setup.standInSecret = secretIn(secretFile(options));
    setup.standIns = options.settings["standIns"];
    return setup;
}

// The settings are cloned because the addresses below are rewritten, and the caller's copy must
// not change with them.
LocalServer::LocalServer(Options options) : _settings(options.settings.clone()), _casino(casinoSetup(options)) {
    const Certificate certificate = Certificate::in(options.data);
    _network = std::make_unique<Network>(*this, options, certificate);
    // Addresses that the settings lack stay absent. All others lead to the game port, whatever
    // port they had before.
    for (const char* address : {"resourceUrl", "gateway", "developmentGateway", "appLink", "imageUrl",
                                "feedbackUrl", "feedbackUrlChinese"})
        if (_settings.has(address))
            _settings.set(address, withPort(_settings[address].text(), _network->port()));
    // Must follow the loop, which sets the port. The network itself took its content path from the
    // unchanged options, so it knows the path without the edition.
    _settings.set("resourceUrl", _settings["resourceUrl"].text() + _network->edition());
    _settings.set("boardUrl", withPort(_settings["boardUrl"].text(), _network->boardPort()));
    // Absolute, so that a client with another working directory finds the file too.
    _settings.set("certificate", fs::absolute(certificate.certificate).string());
    _settings.set("standInSecret", fs::absolute(secretFile(options)).string());
}

// Defined here because the unique_ptr can delete a Network only where the class is complete.
LocalServer::~LocalServer() = default;

// After the signal the server goes on serving and asks `mayEnd` every half second, so that work in
// progress can finish. The coroutine uses the local variables by reference, which is possible
// because io.run() returns only after it has called stop().
void LocalServer::run(const std::function<bool()>& mayEnd) {
    asio::io_context& io = _network->io();
    asio::signal_set signals(io, SIGINT, SIGTERM, SIGHUP);
    asio::co_spawn(
        io,
        [&]() -> asio::awaitable<void> {
            co_await signals.async_wait(use_awaitable);
            asio::steady_timer pause(io);
            while (!mayEnd()) {
                pause.expires_after(500ms);
                co_await pause.async_wait(use_awaitable);
            }
            io.stop();
        },
        asio::detached);
    io.run();
}

// Runs what is ready and returns without waiting, so that a test can go on with its next frame.
void LocalServer::poll() { _network->io().poll(); }

}
