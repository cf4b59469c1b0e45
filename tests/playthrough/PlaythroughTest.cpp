/*
 * Starts the game twice against a local server and checks that a guest's identity and coins
 * survive the restart. Playthrough owns what lasts between starts: the server, the folder and the
 * secrets. Start owns what ends with one run: platform, engine, application and main object. Game
 * and server take turns in one loop, until(), so the server makes progress only while a test waits
 * there for something.
 */
#include "AndroidMain.h"
#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "base/Json.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/contexts/Context.h"
#include "server/LocalServer.h"

#include <chrono>
#include <filesystem>

using namespace dunmire;

namespace {

constexpr int MACHINE = 402;

/// A server and a device that outlive the game's starts.
class Playthrough : public testing::Test {
protected:
    /// What the device's key ring holds.
    struct Secrets : KeyStore {
        // Keeps a reference to the fixture's map, so a secret stored in the first start can be
        // read in the second, when the first key store no longer exists.
        explicit Secrets(std::map<std::string, std::string>& known) : known(known) {}
        void put(const std::string& name, const std::string& secret) override { known[name] = secret; }
        std::optional<std::string> get(const std::string& name) override {
            // Asks with contains() first, because operator[] would add an empty secret for an
            // unknown name.
            return known.contains(name) ? std::optional(known[name]) : std::nullopt;
        }
        void remove(const std::string& name) override { known.erase(name); }
        std::map<std::string, std::string>& known;
    };

    /// The game as main() starts it, but for its clock.
    struct Start {
        explicit Start(Playthrough& test)
            : test(test), platform(Platform::silent({.storage = test.folder + "/device"})) {
            // Keys and certificate are in place before the engine and the application are made, so
            // the game finds them from its first frame on.
            platform.keys = std::make_unique<Secrets>(test.secrets);
            EXPECT_TRUE(platform.http->trust(test.server->settings()["certificate"].text()));
            engine = std::make_unique<Engine>(platform, AndroidMain::WIDTH, AndroidMain::HEIGHT);
            // The settings come back from the server, not from the fixture's constructor. The
            // clone keeps changes made by one start away from the server and the next start.
            application = std::make_unique<Application>(*engine, Settings(test.server->settings().clone()));
            main = make<AndroidMain>(*application);
        }
        // Takes things down in reverse order, since the application was built on the engine and
        // the main object on the application. The platform, a plain member, goes last.
        ~Start() {
            main = nullptr;
            application = nullptr;
            engine = nullptr;
        }
        /// Frames of a sixtieth, between which the server has its turn.
        bool until(const std::function<bool()>& reached, int seconds = 60) {
            // The limit is real time, while each turn advances the game by a sixtieth of a second
            // however long it takes. The game can therefore play more than 60 seconds within a
            // limit of 60.
            const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
            while (!reached() && std::chrono::steady_clock::now() < end) {
                engine->turn(1 / 60.0);
                test.server->poll();
            }
            // Asks once more, so that a condition met by the last turn before the deadline still
            // counts.
            return reached();
        }
        // Waits until the screen exists and is also open. The context manager may not exist yet in
        // the first frames, hence the question before its use.
        bool opened(const char* screen) {
            return until([&] {
                auto* context =
                    Qel::hasContextManager() ? Qel::contextManager().getContext<Context>(screen) : nullptr;
                return context && context->isOpened();
            });
        }

        Playthrough& test;
        Platform platform;
        std::unique_ptr<Engine> engine;
        std::unique_ptr<Application> application;
        Ref<AndroidMain> main;
    };

    Playthrough() {
        // The pack is found from the program's own place, not from the working directory: a
        // program in build/check looks for build/content_sample.
        const auto program = std::filesystem::canonical("/proc/self/exe").parent_path();
        Value settings = Value::object({{"version", "7.26.0"}, {"clientPassword", "secret"}});
        for (const char* address : {"gateway", "developmentGateway"})
            settings.set(address, "localhost:8443/gateway.php");
        for (const char* address : {"resourceUrl", "imageUrl", "appLink"})
            settings.set(address, "https://localhost:8443/" + std::string(address) + "/");
        settings.set("boardUrl", "wss://localhost:3000/");
        // The fixed seed makes the server's draws repeatable. The 1e7 coins of a new player are
        // the amount that the test later expects to have changed.
        server = std::make_unique<server::LocalServer>(server::LocalServer::Options{
            .pack = program.parent_path() / "content_sample",
            .data = folder + "/server",
            .settings = settings,
            .port = 0,
            .boardPort = 0,
            .casino = {.random = Random(7), .newPlayer = {.coins = 1e7, .level = 1}}});
    }
    ~Playthrough() override {
        // The server keeps its data in the folder, so it has to end before the folder is removed.
        server = nullptr;
        std::filesystem::remove_all(folder);
    }
    // Needs a running start with a player signed in, whose uid it looks up.
    double coinsOnServer() { return server->casino().record(Qel::userData().uid()).get<double>("coin"); }

    // Initialised before the constructor's body, which derives the server's data path from it.
    // mkdtemp() replaces the X's in place.
    std::string folder = [] {
        std::string path = std::filesystem::temp_directory_path() / "playthrough.XXXXXX";
        if (!mkdtemp(path.data())) std::abort();
        return path;
    }();
    std::map<std::string, std::string> secrets;
    std::unique_ptr<server::LocalServer> server;
};

}

TEST_F(Playthrough, AGuestPlaysLeavesAndComesBack) {
    std::string player;
    double coins = 0;
    {
        Start game(*this);
        ASSERT_TRUE(game.opened("login"));
        // The test gives no further input: this command makes the game play, return to the lobby
        // and quit.
        Console::callCommand("spinTest", MACHINE, 15);
        ASSERT_TRUE(game.opened("slot_game"));
        player = Qel::userData().uid();
        // it plays, leaves for the lobby and quits
        ASSERT_TRUE(game.until([&] { return game.platform.device->exiting(); }, 240));
        EXPECT_EQ(Qel::gameManager().schedule(), "lobby");
        coins = Qel::userData().coin;
        // Shows that the spins moved the balance, so the comparisons of coins below aren't met by
        // an untouched account.
        EXPECT_NE(coins, 1e7);
        EXPECT_EQ(coins, coinsOnServer());
    }
    // The first start has ended with its block. Only the server, the device's folder and the
    // secrets can bring the player back, and this time the lobby must open without any command.
    Start game(*this);
    ASSERT_TRUE(game.opened("lobby"));
    EXPECT_EQ(Qel::userData().uid(), player);
    EXPECT_EQ(Qel::userData().coin, coins);
}
