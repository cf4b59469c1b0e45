#pragma once
#include <filesystem>

namespace dunmire::server {

/// Lets all games on this computer that use the same data folder share one server, because two servers would
/// write to the same accounts. The first process becomes the server. Each later process represents one more
/// game, and the server runs until the last of them has ended. File locks show which processes run; the system
/// releases them also after a crash.
class Sharing {
public:
    explicit Sharing(const std::filesystem::path& data);
    ~Sharing();
    Sharing(const Sharing&) = delete;

    bool isServer() const { return _isServer; }
    /// For the server: true if no other game needs it. After that, a new process waits until this one has
    /// ended.
    bool mayEnd();
    /// For a later process: true while the server runs.
    bool hasServer() const;
    /// The file into which the server writes the games' start arguments when it is ready. Before that it does
    /// not exist.
    const std::filesystem::path& arguments() const { return _arguments; }

private:
    std::filesystem::path _arguments;
    int _door, _server, _games; ///< file descriptors that hold the locks
    bool _isServer = false;
};

}
