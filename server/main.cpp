/*
 * Starts the local server, or joins the one that already uses the same data folder. main() turns
 * the arguments into options, and Sharing then decides which role this process has. The serving
 * process builds LocalServer, publishes the resulting start arguments in a file and runs. A
 * joining process waits for that file, passes its lines on and stays until the server is gone.
 */
#include "base/Json.h"
#include "server/LocalServer.h"
#include "server/Sharing.h"

#include <fstream>
#include <iostream>
#include <iterator>
#include <thread>

using namespace dunmire;
using namespace dunmire::server;
namespace fs = std::filesystem;

static constexpr const char* USAGE =
    R"(The local server of Dunmire Slots, which the game connects to.

  server PACK [OPTIONS]

PACK is the folder that the program "pack" has built. The server can be reached from this machine only. It prints
its addresses and runs until it is stopped (Ctrl+C). If a server with the same accounts is running already, this
process prints that server's addresses, and the other server runs until both are stopped.

  --port=N             port of gateway, content and pictures (8443, or a free one if it is taken); 0: a free one
  --board=N            port of the announcement board (3000, or a free one if it is taken)
  --data=FOLDER        accounts, certificate and shared pictures ("server-data" beside PACK)
  --settings=FILE      the game's settings (settings.json beside this program)
  --arguments=FILE     writes the arguments with which the game finds this server into this file
  --seed=N             the same random numbers at every start
  --coins=N --level=N  coins and level of new players, the latter counted from 0
  --fault="FAULT"      fails on purpose, for tests; the faults are listed below
  --control            accepts faults while running: curl -k https://localhost:8443/control -d "201 drop once"
)";

// The path in the message shows which file is malformed; the handler of main() prints it and ends
// the process with 1.
static Value readJson(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    auto value = parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
    if (!value) throw std::runtime_error(fmt::format("{}: {}", path.string(), value.error()));
    return *value;
}

static void write(const fs::path& path, const std::string& text) {
    // The draft lies in the same folder because a rename can't cross file systems. The rename
    // replaces the target in one step, so a reader finds the old text or the whole new one.
    const fs::path draft = path.string() + ".new";
    // an empty file would keep the game that reads it waiting for ever
    if (!(std::ofstream(draft) << text).flush())
        throw std::runtime_error(fmt::format("{} cannot be written: {}", draft.string(), std::strerror(errno)));
    fs::rename(draft, path);
}

/// The game's start arguments, one in each line.
static std::string argumentsOf(const Value& before, const Value& settings) {
    // Holds only what the server changed or added. A setting with the same value in both is left
    // out, since the game's own settings have it already.
    std::string lines;
    for (const auto& [name, value] : settings.entries())
        if (before[name] != value) lines += fmt::format("--{}={}\n", name, value.text());
    return lines;
}

/// Represents one more game at the server that runs already, and ends with the game.
static int useServer(const Sharing& sharing, const fs::path& tell, const std::string& edition) {
    const auto goOnAfter = [&sharing](std::chrono::milliseconds pause) {
        std::this_thread::sleep_for(pause);
        return sharing.hasServer();
    };
    // The serving process writes this file only after its LocalServer is built, so a game started
    // in between has to wait. The check after each pause ends the wait if that server dies first.
    while (!fs::exists(sharing.arguments()))
        if (!goOnAfter(std::chrono::milliseconds(50)))
            throw std::runtime_error("the game server has stopped; start the game again");
    std::ifstream in(sharing.arguments());
    const std::string lines(std::istreambuf_iterator<char>(in), {});
    // The edition of this process's pack has to occur somewhere in the other server's arguments;
    // otherwise the game would be sent to the content of a different pack.
    if (lines.find(edition) == lines.npos)
        throw std::runtime_error("another version of the game is running; close it and start again");
    std::cout << "A server with these accounts runs already:\n" << lines << std::flush;
    if (!tell.empty()) write(tell, lines);
    // The body is empty because the condition itself sleeps for a second and then asks for the
    // server. The loop ends only when the server is gone, so the process always leaves here by the
    // exception.
    while (goOnAfter(std::chrono::seconds(1))) {
    }
    throw std::runtime_error("the game server has stopped; start the game again");
}

// The try block covers the whole body, so a number that std::stoi can't read, as in "--port=x",
// also ends with a message and 1. Wrong usage returns 2.
int main(int count, char** arguments) try {
    LocalServer::Options options{.orOtherPorts = true};
    std::vector<std::string> faults;
    fs::path settings = fs::canonical("/proc/self/exe").parent_path() / "settings.json", tell;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        // Without "=", both positions are clamped to the length, since substr() throws beyond it.
        // "--port=8443" gives "--port" and "8443"; "--control" gives the whole argument as name
        // and an empty value.
        const size_t equals = std::min(argument.find('='), argument.size());
        const std::string name = argument.substr(0, equals),
                          value = argument.substr(std::min(equals + 1, argument.size()));
        if (!argument.starts_with("--"))
            options.pack = argument;
        else if (name == "--port")
            options.port = std::stoi(value), options.orOtherPorts = false;
        else if (name == "--board")
            options.boardPort = std::stoi(value);
        else if (name == "--data")
            options.data = value;
        else if (name == "--settings")
            settings = value;
        else if (name == "--arguments")
            tell = value;
        else if (name == "--seed")
            options.casino.random = Random(std::stoull(value));
        else if (name == "--coins")
            options.casino.newPlayer.coins = std::stod(value);
        else if (name == "--level")
            options.casino.newPlayer.level = std::stoi(value);
        else if (name == "--control")
            options.hasControl = true;
        else if (name == "--fault")
            faults.push_back(value);
        else
            return std::cout << USAGE << "\n" << Faults::HELP, name == "--help" ? 0 : 2;
    }
    if (options.pack.empty()) return std::cerr << USAGE, 2;
    if (options.data.empty()) options.data = fs::absolute(options.pack).parent_path() / "server-data";
    options.settings = readJson(settings);

    // This comes before LocalServer, so that a second process with the same data folder doesn't
    // build another one. That process uses only the pack's edition and --arguments; its ports,
    // seed and faults have no effect.
    Sharing sharing(options.data);
    if (!sharing.isServer()) return useServer(sharing, tell, LocalServer::editionOf(options.pack));
    LocalServer server(options);
    for (const std::string& fault : faults)
        if (const Status status = server.casino().faults.add(fault); !status)
            return std::cerr << status.error() << std::endl, 2;
    for (const char* address : {"gateway", "resourceUrl", "imageUrl", "boardUrl", "certificate"})
        std::cout << address << ": " << server.settings()[address].text() << std::endl;
    const std::string lines = argumentsOf(options.settings, server.settings());
    // Releases the processes that wait in useServer(), so it has to follow the construction of the
    // server, whose settings hold the final addresses.
    write(sharing.arguments(), lines);
    if (!tell.empty()) write(tell, lines);
    // std::exchange returns the previous value of told, so the message appears at the first
    // refusal only.
    server.run([&sharing, told = false]() mutable {
        const bool mayEnd = sharing.mayEnd();
        if (!mayEnd && !std::exchange(told, true))
            std::cout << "Another game uses this server, which ends with that one." << std::endl;
        return mayEnd;
    });
} catch (const std::exception& error) {
    std::cerr << "The local server can't run: " << error.what() << std::endl;
    return 1;
}
