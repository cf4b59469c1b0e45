/*
 * Runs plain or TLS servers on the local machine for tests, and sets up a temporary folder with a
 * silent platform. A server's constructor starts one accepting thread, which starts another thread
 * for each connection; that one wraps the socket in a Peer and passes it to the test's function.
 * Until the destructor has joined the accepting thread, only that thread touches the list of
 * connections, so the list needs no lock.
 */
#include "tests/support/TestServer.h"

#include <arpa/inet.h>
#include <csignal>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace dunmire {

using namespace std::chrono_literals;

Bench::Bench() : folder(std::filesystem::temp_directory_path() / "dunmire-test.XXXXXX") {
    // mkdtemp replaces the X's in place, so the platform's paths below must be built after it.
    if (!mkdtemp(folder.data())) std::abort();
    platform = Platform::silent({.storage = folder + "/storage", .package = folder + "/package"});
}

Bench::~Bench() {
    platform = {};
    std::filesystem::remove_all(folder);
}

bool until(Platform& platform, const std::function<bool()>& reached) {
    const auto end = std::chrono::steady_clock::now() + 10s;
    while (std::chrono::steady_clock::now() < end) {
        platform.poll(1);
        if (reached()) return true;
        std::this_thread::sleep_for(1ms);
    }
    return false;
}

TestServer::Peer::Peer(int socket, ssl_ctx_st* tls) : _socket(socket) {
    if (!tls) return;
    _tls = SSL_new(tls);
    SSL_set_fd(_tls, socket);
    SSL_accept(_tls);
}

TestServer::Peer::~Peer() {
    if (_tls) {
        // The closing message travels over the socket, so this comes before the close. SSL_free
        // leaves the descriptor open, because SSL_set_fd does not hand over its ownership.
        SSL_shutdown(_tls);
        SSL_free(_tls);
    }
    ::close(_socket);
}

std::string TestServer::Peer::read(size_t most) {
    std::string bytes(most, '\0');
    const auto size = _tls ? SSL_read(_tls, bytes.data(), int(most)) : ::recv(_socket, bytes.data(), most, 0);
    // A closed connection, an error and a time-out all give an empty string.
    bytes.resize(size > 0 ? size_t(size) : 0);
    return bytes;
}

std::string TestServer::Peer::readRequest() {
    std::string request;
    // Until the header's end has arrived, this is the largest size_t, so the loop goes on reading.
    size_t wanted = std::string::npos;
    while (request.size() < wanted) {
        const std::string part = read();
        if (part.empty()) break;
        request += part;
        const size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
        if (head == request.npos) continue;
        // With the header's end found at 50 and a stated length of 5, this is 50 + 4 + 5 = 59
        // bytes. Without a length, find gives npos, which is not below head, so no body is
        // awaited.
        wanted = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
    }
    return request;
}

bool TestServer::Peer::write(std::string_view bytes) {
    while (!bytes.empty()) {
        const auto size = _tls ? SSL_write(_tls, bytes.data(), int(bytes.size()))
                               : ::send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (size <= 0) return false;
        bytes.remove_prefix(size_t(size));
    }
    return true;
}

namespace {

/// Creates a self-signed certificate for "localhost".
ssl_ctx_st* makeContext(const std::string& certificateFile) {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    // The value 2 means X.509 version 3, which extensions need.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("test"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(certificate, names, -1);
    X509_EXTENSION_free(names);
    // The signature covers the fields set above, so it has to come after them.
    X509_sign(certificate, key, EVP_sha256());

    ssl_ctx_st* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    FILE* file = std::fopen(certificateFile.c_str(), "w");
    PEM_write_X509(file, certificate);
    std::fclose(file);
    // The context holds its own references to the certificate and key, so these can be released.
    X509_free(certificate);
    EVP_PKEY_free(key);
    return context;
}

}

TestServer::TestServer(Kind kind, std::function<void(Peer&)> serve)
    : _serve(std::move(serve)), _socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    std::signal(SIGPIPE, SIG_IGN); // the TLS library can write to closed sockets
    // Port 0 lets the system choose a free port, which getsockname reads back below.
    sockaddr_in local{
        .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(local);
    if (::bind(_socket, reinterpret_cast<sockaddr*>(&local), size) || ::listen(_socket, 16)) std::abort();
    ::getsockname(_socket, reinterpret_cast<sockaddr*>(&local), &size);
    _port = ntohs(local.sin_port);
    if (kind == Kind::secure) {
        _certificateFile = std::filesystem::temp_directory_path() / fmt::format("dunmire-{}.pem", _port);
        _tls = makeContext(_certificateFile);
    }
    _accepting = std::thread([this] { accept(); });
}

TestServer::~TestServer() {
    // The accepting thread ends first, so that no connection is added during the joins. The TLS
    // context is freed only after the last connection's thread.
    _ending = true;
    _accepting.join();
    for (Serving& peer : _peers) peer.thread.join();
    ::close(_socket);
    if (_tls) SSL_CTX_free(_tls);
    if (!_certificateFile.empty()) std::filesystem::remove(_certificateFile);
}

void TestServer::accept() {
    while (!_ending) {
        // end finished threads now, because some tests measure memory
        _peers.remove_if([](Serving& peer) {
            if (peer.over) peer.thread.join();
            return peer.over.load();
        });
        pollfd waiting{.fd = _socket, .events = POLLIN, .revents = 0};
        // The wait ends after 10 ms, so that the loop soon notices _ending.
        if (::poll(&waiting, 1, 10) <= 0) continue;
        const int socket = ::accept(_socket, nullptr, nullptr);
        if (socket < 0) continue;
        // a time-out, so that no test can hang
        const timeval patience{.tv_sec = 5, .tv_usec = 0};
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
        ::setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof(patience));
        // A list keeps its elements in place when others come or go, so the thread can hold this
        // reference.
        Serving& serving = _peers.emplace_back();
        serving.thread = std::thread([this, socket, &serving] {
            {
                Peer peer(socket, _tls);
                _serve(peer);
            }
            // Set after the Peer is destroyed, so joining a finished thread hardly waits.
            serving.over = true;
        });
    }
}

std::string TestServer::address(std::string_view scheme, std::string_view host) const {
    return fmt::format("{}://{}:{}", scheme, host, _port);
}

}
