#pragma once
#include "server/Casino.h"

#include <filesystem>
#include <memory>

namespace dunmire::server {

/// What the client talks to on a developer's machine: the game's gateway with all that it decides, the content
/// pack, the image service and the announcement board. It listens on the loopback interface alone.
///
/// One thread does everything. The program gives it its own; a test calls poll() between its frames.
class LocalServer {
public:
    struct Options {
        std::filesystem::path pack;        ///< as the program "pack" has built it
        std::filesystem::path data;        ///< where accounts, certificate and pictures are kept
        Value settings;                    ///< the client's settings.json
        int port = 8443, boardPort = 3000; ///< 0 for any that is free
        bool orOtherPorts = false;         ///< when these are taken
        bool hasControl = false; ///< takes lines for Faults at "/control", from every program on this machine
        Casino::Setup casino = {};         ///< pack, accounts and password are filled in from the others
    };
    explicit LocalServer(Options options);
    ~LocalServer();

    /// Until the program is told to end, and from then on until it may.
    void run(const std::function<bool()>& mayEnd);
    void poll(); ///< what has come in since the last time

    /// The client's settings with the addresses of this server, its certificate as "certificate", and as
    /// "standInSecret" the file that only the client of the same user can read.
    const Value& settings() const { return _settings; }
    Casino& casino() { return _casino; }

    /// The folder in content addresses that changes with the pack. Clients keep what they have once downloaded
    /// from an address for ever.
    static std::string editionOf(const std::filesystem::path& pack);

private:
    class Network;
    Value _settings;
    Casino _casino;
    std::unique_ptr<Network> _network;
};

}
