/*
 * Speaks the WebSocket protocol as a client over a byte stream that libcurl opens. Each poll()
 * gives the listed connections one step(), which moves them from connecting through greeting to
 * open, and at the end through ended to over, when they leave the list. Received bytes gather in
 * _in, are cut into frames by deliver() and joined to messages in _message, while outgoing pieces
 * wait in _out. Calls of send() and close() only queue, so nothing is sent without poll(), and the
 * callbacks run inside it.
 */
#include "base/Guard.h"
#include "platform/Trust.h"
#include "platform/parts.h"

#include <chrono>
#include <curl/curl.h>
#include <deque>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace dunmire {

namespace {

using Clock = std::chrono::steady_clock;

constexpr auto PATIENCE = std::chrono::seconds(30); ///< timeout of connecting and of closing
// 8388608 bytes; the limit holds for a single frame and for the sum of a message's fragments.
constexpr size_t LARGEST_MESSAGE = 8 << 20;
constexpr size_t LARGEST_GREETING = 16 << 10;

// The values are the low four bits of a frame's first byte. Those from CLOSE upwards are control
// frames, which deliver() recognises by comparison.
enum Opcode : uint8_t { CONTINUED = 0, TEXT = 1, BINARY = 2, CLOSE = 8, PING = 9, PONG = 10 };

std::string base64(std::span<const uint8_t> bytes) {
    // Four characters for each started group of three bytes, plus one for the null that
    // EVP_EncodeBlock appends. 16 bytes need 18 / 3 * 4 + 1 = 25, and the resize then cuts the
    // text to 24.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(
        size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()))));
    return text;
}

/// The Sec-WebSocket-Accept value that a server must answer to a key.
std::string acceptance(const std::string& key) {
    const std::string salted = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    std::array<uint8_t, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    EVP_Digest(salted.data(), salted.size(), digest.data(), &size, EVP_sha1(), nullptr);
    return base64(std::span(digest).first(size));
}

// Builds a complete frame with its final bit set, so outgoing messages are never split.
std::string frame(Opcode opcode, std::string_view content) {
    std::string bytes{char(0x80 | opcode)};
    const size_t size = content.size();
    // Up to 125 the size fits into the second byte; from 126 to 65535 two more bytes hold it,
    // above that eight.
    const int sizeBytes = size < 126 ? 0 : size < 65536 ? 2 : 8;
    bytes += char(0x80 | (sizeBytes == 0 ? size : sizeBytes == 2 ? 126 : 127));
    // Writes the size with the high byte first: 300 becomes 0x01, 0x2C after the marker 126.
    // Without extra bytes the shift starts at -8 and the loop does nothing.
    for (int shift = 8 * (sizeBytes - 1); shift >= 0; shift -= 8) bytes += char(uint64_t(size) >> shift);
    std::array<uint8_t, 4> mask;
    RAND_bytes(mask.data(), int(mask.size()));
    bytes.append(reinterpret_cast<char*>(mask.data()), mask.size());
    const size_t start = bytes.size();
    bytes += content;
    // The protocol demands that a client masks its content, and the server undoes this with the
    // same four bytes.
    for (size_t i = 0; i < size; ++i) bytes[start + i] = char(bytes[start + i] ^ mask[i % 4]);
    return bytes;
}

/// A WebSocket connection. Curl connects (name server, proxy, certificates); after that it only transports
/// bytes.
/// The list of connections owns it until it is over, because the close frame may still have to be sent.
class Connection {
public:
    WebSocketEvents events;

    // A bad URL doesn't throw. It leaves both curl handles null and the state at ended, so the
    // first step() reports the error through onClose, after the caller's events are in place.
    Connection(const std::string& url, const Trust& trust) : _deadline(Clock::now() + PATIENCE) {
        const bool secure = url.starts_with("wss://");
        const std::string web =
            secure || url.starts_with("ws://") ? (secure ? "https" : "http") + url.substr(url.find(':')) : "";
        if (!readAddress(web)) {
            fail(fmt::format("\"{}\" is not a WebSocket URL", url));
            return;
        }
        _easy = curl_easy_init();
        // curl_easy_setopt is variadic, so numbers must be passed as long. CONNECT_ONLY stops curl
        // once the connection stands, the tunnel makes a proxy pass the bytes through, and without
        // ALPN the server can't choose HTTP/2, which the handwritten HTTP/1.1 request would not
        // fit.
        auto set = [this](CURLoption option, auto value) { curl_easy_setopt(_easy, option, value); };
        set(CURLOPT_URL, web.c_str());
        set(CURLOPT_CONNECT_ONLY, 1L);
        set(CURLOPT_HTTPPROXYTUNNEL, 1L);
        set(CURLOPT_SSL_ENABLE_ALPN, 0L);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // without this option a cancel blocks until the name server answers
        set(CURLOPT_TCP_KEEPALIVE, 1L);
        trust.applyTo(_easy);
        // an own multi handle, because a shared one closes connections that look idle
        _multi = curl_multi_init();
        curl_multi_add_handle(_multi, _easy);
    }
    Connection(const Connection&) = delete;
    ~Connection() { disconnect(); }

    bool open() const { return _state == State::open; }
    bool over() const { return _state == State::over; }

    void send(std::string text) {
        // Messages sent before the connection is open wait in _out; from closing on they are
        // dropped silently.
        if (_state < State::closing) _out.push_back(frame(TEXT, text));
    }

    /// Sends the waiting messages and a close frame, then waits for the server's close frame.
    void close() {
        // Before the handshake is done there is nobody to send a close frame to, so the connection
        // just ends, with an empty error.
        if (_state < State::open) fail({});
        if (_state != State::open) return;
        _out.push_back(farewell(1000));
        _state = State::closing;
        // The deadline was cleared when the connection opened; now it limits the wait for a server
        // that never answers.
        _deadline = Clock::now() + PATIENCE;
    }

    // The states are checked one after another without else, so one call can pass through several
    // of them. Flushing comes last, so that pongs and messages queued by callbacks leave in the
    // same step.
    void step() {
        if (_state == State::connecting) connect();
        if (_state == State::greeting) greet();
        if (_state == State::open || _state == State::closing) {
            receive();
            deliver();
        }
        if (_state == State::open || _state == State::closing) flush();
        if (_deadline && Clock::now() > *_deadline && _state < State::ended)
            fail(_state == State::closing ? "" : "Timed out before the server accepted the connection");
        if (_state == State::ended) {
            // The state changes and the events are emptied before onClose runs, so the callback
            // comes only once, and it may call close() or destroy its WebSocket without disturbing
            // this function.
            _state = State::over;
            disconnect();
            const auto onClose = std::exchange(events, {}).onClose;
            if (onClose) guarded([&] { onClose(_error); });
        }
    }

private:
    // The order matters, because send(), close(), step() and fail() compare states with < and >=.
    enum class State { connecting, greeting, open, closing, ended, over };

    // Once the state is ended, a later failure doesn't replace the error. The curl handles stay
    // alive until step() disconnects, since callers may still be working with the connection.
    void fail(std::string error) {
        if (_state >= State::ended) return;
        _state = State::ended;
        _error = std::move(error);
    }

    void disconnect() {
        if (_multi) {
            // The easy handle must leave the multi handle before either is freed. Both are null
            // afterwards, so the destructor can call this again.
            curl_multi_remove_handle(_multi, _easy);
            curl_easy_cleanup(std::exchange(_easy, nullptr));
            curl_multi_cleanup(std::exchange(_multi, nullptr));
        }
    }

    bool readAddress(const std::string& url) {
        const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
        if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return false;
        auto part = [&](CURLUPart which) {
            char* found = nullptr;
            std::string text;
            if (curl_url_get(parts.get(), which, &found, 0) == CURLUE_OK) text = found;
            curl_free(found);
            return text;
        };
        const std::string port = part(CURLUPART_PORT), query = part(CURLUPART_QUERY);
        _host = part(CURLUPART_HOST) + (port.empty() ? "" : ":" + port);
        _target = part(CURLUPART_PATH) + (query.empty() ? "" : "?" + query);
        return !_host.empty();
    }

    void connect() {
        int count = 0;
        curl_multi_perform(_multi, &count);
        const CURLMsg* message = curl_multi_info_read(_multi, &count);
        // No message means that curl is still connecting; the next step() asks again.
        if (!message) return;
        if (message->data.result != CURLE_OK) return fail(curl_easy_strerror(message->data.result));
        std::array<uint8_t, 16> random;
        RAND_bytes(random.data(), int(random.size()));
        _key = base64(random);
        // The request goes to the front, because send() may already have queued messages that must
        // follow it.
        _out.push_front(
            fmt::format("GET {} HTTP/1.1\r\nHost: {}\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                        "Sec-WebSocket-Key: {}\r\nSec-WebSocket-Version: 13\r\n\r\n",
                        _target, _host, _key));
        _state = State::greeting;
    }

    /// Performs the WebSocket handshake; messages wait in _out until the server has accepted it.
    void greet() {
        // Without _greeted the next call would send the first waiting message before the server
        // has accepted the handshake.
        if (!_greeted) _greeted = sendFirst();
        receive();
        const size_t end = _in.find("\r\n\r\n");
        if (end == _in.npos) {
            if (_in.size() > LARGEST_GREETING) fail("The server's answer is not a WebSocket handshake");
            return;
        }
        const std::string answer = _in.substr(0, end + 2);
        // What follows the empty line stays in _in, since the server's first frames may have
        // arrived together with its answer.
        _in.erase(0, end + 4);
        if (!answer.starts_with("HTTP/1.1 101"))
            return fail("The server rejected the connection: " + answer.substr(0, answer.find('\r')));
        // Only a server that has read this key and knows the protocol can give the matching value.
        if (headerOf(answer, "sec-websocket-accept") != acceptance(_key))
            return fail("The server's answer is not a WebSocket handshake");
        _state = State::open;
        _deadline.reset();
        // Works on a copy, because the callback may destroy the WebSocket, which empties events.
        if (const auto onOpen = events.onOpen) guarded(onOpen);
    }

    // Finds a header without regard to case and returns its value without outer spaces. The result
    // points into answer, which must outlive it.
    static std::string_view headerOf(std::string_view answer, std::string_view wanted) {
        while (!answer.empty()) {
            const std::string_view line = answer.substr(0, answer.find("\r\n"));
            answer.remove_prefix(std::min(line.size() + 2, answer.size()));
            const size_t colon = line.find(':');
            // The colon must stand right behind the name: at position 20 for
            // "sec-websocket-accept". Lines without a colon give npos and are skipped.
            if (colon != wanted.size() || !curl_strnequal(line.data(), wanted.data(), colon)) continue;
            std::string_view value = line.substr(colon + 1);
            while (value.starts_with(' ')) value.remove_prefix(1);
            while (value.ends_with(' ')) value.remove_suffix(1);
            return value;
        }
        return {};
    }

    /// Sends the first piece of _out; true when all of it is sent. The piece stays in place until then, because
    /// the TLS library must be called again with the same buffer.
    bool sendFirst() {
        const std::string& first = _out.front();
        size_t done = 0;
        // CURLE_AGAIN means that the connection takes no more at present. The unsent rest then
        // stays in front for the next step().
        const CURLcode code = curl_easy_send(_easy, first.data() + _sent, first.size() - _sent, &done);
        if (code != CURLE_OK && code != CURLE_AGAIN) fail(curl_easy_strerror(code));
        _sent += done;
        if (_sent < first.size()) return false;
        _out.pop_front();
        _sent = 0;
        return true;
    }

    void flush() {
        while (!_out.empty() && sendFirst()) {
        }
    }

    void receive() {
        // 64 blocks of 16384 bytes make 1 MiB per call. The 16 bytes above the largest message
        // leave room for a frame's header of up to 10 bytes, so a frame of the full size can still
        // be completed.
        std::array<char, 16384> block;
        // read at most 64 blocks, so that a server which sends without pause cannot block the frame
        for (int i = 0; i < 64 && _in.size() <= LARGEST_MESSAGE + 16; ++i) {
            size_t size = 0;
            const CURLcode code = curl_easy_recv(_easy, block.data(), block.size(), &size);
            if (code == CURLE_AGAIN) return;
            if (code != CURLE_OK || size == 0) {
                // Only noted here when the connection is open or closing, so that deliver() can
                // still handle the frames that came before the loss.
                _lost = true;
                if (_state == State::greeting) fail("The server closed the connection during the handshake");
                return;
            }
            _in.append(block.data(), size);
        }
    }

    /// Reads the complete frames in _in and calls onText for complete messages.
    void deliver() {
        size_t read = 0;
        // The state is checked for each frame, because a close frame or a callback can change it.
        while (_state == State::open || _state == State::closing) {
            const auto at = [&](size_t i) { return uint8_t(_in[read + i]); };
            const size_t available = _in.size() - read;
            if (available < 2) break;
            const uint8_t opcode = at(0) & 15;
            const bool last = at(0) & 0x80;
            // The bytes 0x81, 0x7E, 0x01, 0x2C announce a final text frame: 126 asks for two size
            // bytes, which give 1 << 8 | 44 = 300, and the content starts at byte 4.
            uint64_t size = at(1) & 127;
            const size_t sizeBytes = size == 126 ? 2 : size == 127 ? 8 : 0;
            if (available < 2 + sizeBytes) break;
            if (sizeBytes) size = 0;
            for (size_t i = 0; i < sizeBytes; ++i) size = size << 8 | at(2 + i);
            const bool control = opcode >= CLOSE;
            // reserved bits need an extension, and a server must not mask its frames
            if (at(0) & 0x70 || at(1) & 0x80 || (control && (!last || size > 125))) return refuse(1002);
            // The size is judged from the header, before the content arrives. A huge 64-bit size
            // fails the first comparison, so the sum can't overflow.
            if (size > LARGEST_MESSAGE || (!control && _message.size() + size > LARGEST_MESSAGE))
                return refuse(1009);
            if (available < 2 + sizeBytes + size) break;
            const std::string content = _in.substr(read + 2 + sizeBytes, size);
            read += 2 + sizeBytes + size;
            take(opcode, last, content);
        }
        _in.erase(0, read);
        // After our own close frame a lost connection is a normal end. If a close frame was read
        // above, the state is already ended and this changes nothing.
        if (_lost) fail(_state == State::closing ? "" : "The connection was lost");
    }

    // Handles one frame. Control frames may come between the fragments of a message and leave
    // _kind and _message alone: "Hel" as TEXT, a PING, then "lo" as the last CONTINUED still give
    // "Hello".
    void take(uint8_t opcode, bool last, const std::string& content) {
        switch (opcode) {
        case PING: _out.push_back(frame(PONG, content)); return;
        case PONG: return;
        case CLOSE:
            // While closing, our close frame is already queued, so a second one is not added.
            if (_state == State::open) _out.push_back(farewell(1000));
            // This is the last chance to send, as step() no longer flushes after fail().
            flush();
            return fail({});
        case TEXT:
        case BINARY:
            if (_kind != CONTINUED) return refuse(1002);
            _kind = Opcode(opcode);
            break;
        case CONTINUED:
            if (_kind == CONTINUED) return refuse(1002);
            break;
        default: return refuse(1002);
        }
        _message += content;
        if (!last) return;
        const std::string message = std::exchange(_message, {});
        const bool text = std::exchange(_kind, CONTINUED) == TEXT;
        // Binary messages are joined and checked like text but then dropped, and so is text that
        // arrives while closing.
        if (const auto onText = events.onText; onText && text && _state == State::open)
            guarded([&] { onText(message); });
    }

    static std::string farewell(int code) {
        // The code travels with its high byte first: 1000 becomes 0x03, 0xE8.
        return frame(CLOSE, std::string{char(code >> 8), char(code & 255)});
    }
    void refuse(int code) {
        _out.push_back(farewell(code));
        flush();
        fail("The server sent an invalid or too large WebSocket frame");
    }

    State _state = State::connecting;
    CURL* _easy = nullptr;
    CURLM* _multi = nullptr;
    std::string _host, _target, _key, _error;
    // Empty while the connection is open, which has no time limit.
    std::optional<Clock::time_point> _deadline;
    // Adding to either end of a deque doesn't move its other elements, so a half-sent piece keeps
    // its buffer.
    std::deque<std::string> _out; ///< the handshake, then frames
    size_t _sent = 0;             ///< bytes of _out.front() that are already sent
    std::string _in, _message;
    Opcode _kind = CONTINUED; ///< type of the incomplete message, CONTINUED if there is none
    bool _greeted = false, _lost = false;
};

// The caller's end of a connection. After the list has dropped the connection, calls do nothing
// and open() is false.
class CurlWebSocket : public WebSocket {
public:
    explicit CurlWebSocket(std::weak_ptr<Connection> connection) : _connection(std::move(connection)) {}
    ~CurlWebSocket() override {
        if (auto connection = _connection.lock()) {
            // Emptied first, so that no callback reaches an owner that is gone while the
            // connection still sends its close frame.
            connection->events = {};
            connection->close();
        }
    }
    void send(std::string text) override {
        if (auto connection = _connection.lock()) connection->send(std::move(text));
    }
    void close() override {
        if (auto connection = _connection.lock()) connection->close();
    }
    bool open() const override {
        auto connection = _connection.lock();
        return connection && connection->open();
    }

private:
    std::weak_ptr<Connection> _connection;
};

class CurlWebSockets : public WebSockets {
public:
    explicit CurlWebSockets(std::shared_ptr<Trust> trust) : _trust(std::move(trust)) {}
    Ref<WebSocket> connect(const std::string& url, WebSocketEvents events) override {
        auto connection = std::make_shared<Connection>(url, *_trust);
        connection->events = std::move(events);
        _connections.push_back(connection);
        return make<CurlWebSocket>(connection);
    }
    void poll() override {
        // Iterates over a copy, because a callback may call connect() and so change the list. A
        // connection added this way gets its first step at the next poll().
        const auto connections = _connections;
        for (const auto& connection : connections) connection->step();
        std::erase_if(_connections, [](const auto& connection) { return connection->over(); });
    }

private:
    std::shared_ptr<Trust> _trust;
    std::vector<std::shared_ptr<Connection>> _connections;
};

}

std::unique_ptr<WebSockets> makeWebSockets(std::shared_ptr<Trust> trust) {
    return std::make_unique<CurlWebSockets>(std::move(trust));
}

}
