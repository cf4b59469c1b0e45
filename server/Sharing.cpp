#include "server/Sharing.h"

#include <cerrno>
#include <fcntl.h>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

namespace dunmire::server {

namespace fs = std::filesystem;

static int openLock(const fs::path& path) {
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) throw std::runtime_error(fmt::format("{}: {}", path.string(), std::strerror(errno)));
    return file;
}

static bool lock(int file, int kind) {
    int result = 0;
    do result = flock(file, kind);
    while (result != 0 && errno == EINTR);
    return result == 0;
}

Sharing::Sharing(const fs::path& data) : _arguments(data / "arguments") {
    fs::create_directories(data);
    _door = openLock(data / "door.lock");
    _server = openLock(data / "server.lock");
    _games = openLock(data / "games.lock");
    // while a process holds this lock, the server does not end, so the process can rely on it
    lock(_door, LOCK_EX);
    _isServer = lock(_server, LOCK_EX | LOCK_NB);
    if (_isServer)
        fs::remove(_arguments);
    else
        lock(_games, LOCK_SH);
    lock(_door, LOCK_UN);
}

Sharing::~Sharing() {
    for (int file : {_games, _server, _door}) close(file);
}

bool Sharing::mayEnd() {
    lock(_door, LOCK_EX);
    // keep the lock, so that a new process waits for the end of this server
    if (lock(_games, LOCK_EX | LOCK_NB)) return true;
    lock(_door, LOCK_UN);
    return false;
}

bool Sharing::hasServer() const {
    lock(_door, LOCK_EX);
    const bool isGone = lock(_server, LOCK_EX | LOCK_NB);
    if (isGone) lock(_server, LOCK_UN);
    lock(_door, LOCK_UN);
    return !isGone;
}

}
