#pragma once
#include "base/Log.h"
#include "platform/Platform.h"

#include <atomic>
#include <filesystem>
#include <list>
#include <thread>

struct ssl_st;
struct ssl_ctx_st;

namespace dunmire {

/// Turns until something is true, for at most ten seconds.
bool until(Platform& platform, const std::function<bool()>& reached);

/// A folder that is gone after the test, and the silent platform on it.
struct Bench {
    std::string folder;
    Platform platform;

    Bench();
    ~Bench();
    bool until(const std::function<bool()>& reached) { return dunmire::until(platform, reached); }
};

/// A server on this machine whose every connection is one function, on a thread of its own.
class TestServer {
public:
    class Peer {
    public:
        Peer(int socket, ssl_ctx_st* tls);
        ~Peer();
        Peer(const Peer&) = delete;
        std::string read(size_t most = 65536); ///< empty when the other side has gone
        std::string readRequest();             ///< head and body
        bool write(std::string_view bytes);
        int socket() const { return _socket; }

    private:
        int _socket;
        ssl_st* _tls = nullptr;
    };
    enum class Kind { plain, secure };

    TestServer(Kind kind, std::function<void(Peer&)> serve);
    ~TestServer();
    std::string address(std::string_view scheme, std::string_view host = "localhost") const;
    /// What a client must trust for this server: a certificate for "localhost" only.
    const std::string& certificateFile() const { return _certificateFile; }

private:
    void accept();

    std::function<void(Peer&)> _serve;
    int _socket, _port = 0;
    ssl_ctx_st* _tls = nullptr;
    std::string _certificateFile;
    std::atomic<bool> _ending = false;
    struct Serving {
        std::thread thread;
        std::atomic<bool> over = false;
    };
    std::list<Serving> _peers;
    std::thread _accepting;
};

}
