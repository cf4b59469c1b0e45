#pragma once
#include <filesystem>

namespace dunmire::server {

/// One server for all games on this machine that use a data folder, because two would write to the same
/// accounts. The first process that asks becomes the server. Each later one stands for one more game, and the
/// server goes on until the last of them has ended. The system gives the locks back however a process ends.
class Sharing {
public:
    explicit Sharing(const std::filesystem::path& data);
    ~Sharing();
    Sharing(const Sharing&) = delete;

    bool isServer() const { return _isServer; }
    /// Of the server: whether no other game needs it. After true, a new process waits for the end of this one.
    bool mayEnd();
    /// Of a later process: whether the server still runs.
    bool hasServer() const;
    /// Where the server writes, when it is ready, by which arguments games find it. Nothing is there before.
    const std::filesystem::path& arguments() const { return _arguments; }

private:
    std::filesystem::path _arguments;
    int _door, _server, _games; ///< descriptors that carry the locks
    bool _isServer = false;
};

}
