#pragma once
#include "server/Casino.h"

#include <filesystem>
#include <memory>

namespace dunmire::server {

/// The servers of the game for one computer: gateway with game logic, content pack, image service and
/// announcement board. They listen on the loopback interface only.
///
/// Everything runs in one thread. The program calls run(); a test calls poll() between its frames.
class LocalServer {
public:
    struct Options {
        std::filesystem::path pack;        ///< folder that the program "pack" has created
        std::filesystem::path data;        ///< folder for accounts, certificate and pictures
        Value settings;                    ///< the client's settings.json
        int port = 8443, boardPort = 3000; ///< 0: any free port
        bool orOtherPorts = false;         ///< use other ports if these are in use
        bool hasControl = false; ///< accept lines for Faults at "/control", from any program on this computer
        /// Seconds in which a client must ask for something, and sign in at the announcement board. Only
        /// players may keep an idle connection.
        double patience = 15;
        Casino::Setup casino = {}; ///< pack, accounts and password are set from the other fields
    };
    explicit LocalServer(Options options);
    ~LocalServer();

    /// Serves until the program gets a signal to end and `mayEnd` returns true.
    void run(const std::function<bool()>& mayEnd);
    void poll(); ///< handles all requests that have arrived since the last call

    /// The client's settings, with this server's addresses, the path of its certificate as "certificate", and
    /// the path of the file with the stand-ins' secret as "standInSecret". Only the same user can read that
    /// file.
    const Value& settings() const { return _settings; }
    Casino& casino() { return _casino; }

    /// The folder name in content addresses. It changes with the pack, because clients keep each downloaded
    /// address for ever.
    static std::string editionOf(const std::filesystem::path& pack);

private:
    class Network;
    Value _settings;
    Casino _casino;
    std::unique_ptr<Network> _network;
};

}
