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

/// Polls until the condition is true, for ten seconds at most.
bool until(Platform& platform, const std::function<bool()>& reached);

/// A temporary folder, and a platform without window and sound that stores its files there.
struct Bench {
    std::string folder;
    Platform platform;

    Bench();
    ~Bench();
    bool until(const std::function<bool()>& reached) { return dunmire::until(platform, reached); }
};

/// A local server that handles each connection by one function, in a thread of its own.
class TestServer {
public:
    class Peer {
    public:
        Peer(int socket, ssl_ctx_st* tls);
        ~Peer();
        Peer(const Peer&) = delete;
        std::string read(size_t most = 65536); ///< empty if the client has closed the connection
        std::string readRequest();             ///< header and body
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
    /// File with the server's certificate, which clients must trust. It is valid for "localhost" only.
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
