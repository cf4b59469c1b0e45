// Plays the game by itself and says in one line how it went; see USAGE.
#include "base/Json.h"
#include "playthrough/Player.h"

#include <chrono>
#include <filesystem>
#include <iostream>
#include <map>

using namespace dunmire;

static constexpr const char* USAGE =
    R"(Plays Dunmire Slots by itself, the real game against the real local server.

  playthrough [--machine ID] [--spins N] [--screen COMMAND] [--picture FILE.png] ...

  --machine ID      sits down there; without one it stays in the lobby
  --spins N         spins so often, with all that follows (100)
  --screen COMMAND  opens a screen by its console command, as "showStat"
  --picture FILE    saves the picture at the end
  --wait SECONDS    lets the game go on before that
  --catch SECONDS   presses once more, and saves the picture so long after that
  --seed N          another fate
  --coins N --level N    what the player begins with
  --bets 1          another bet for each spin
  --size WxH        of the window
  --pack FOLDER     the content pack (build/play/content)
  --log 1           shows the developer console's lines

Exits with 1 when the machine does not come to rest, or the game and the server count differently.
)";

int main(int count, char** arguments) {
    std::map<std::string, std::string> given;
    for (int i = 1; i < count; i += 2) {
        std::string name = arguments[i];
        if (!name.starts_with("--") || i + 1 >= count) return std::cerr << USAGE, 2;
        given[name.substr(2)] = arguments[i + 1];
    }
    auto number = [&](const char* name, double fallback) {
        return given.contains(name) ? std::stod(given[name]) : fallback;
    };
    namespace fs = std::filesystem;
    std::string data = fs::temp_directory_path() / "dunmire-XXXXXX";
    if (!mkdtemp(data.data())) return std::cerr << "no temporary folder could be made" << std::endl, 1;
    struct Cleanup {
        std::string folder;
        ~Cleanup() { fs::remove_all(folder); }
    } cleanup{data};

    auto begun = std::chrono::steady_clock::now();
    try {
        Player::Options options{.data = data,
                                .seed = uint64_t(number("seed", 1)),
                                .coins = number("coins", 0),
                                .level = int(number("level", 0)),
                                .anyBet = given.contains("bets"),
                                .window = given.contains("picture"),
                                .log = given.contains("log")};
        if (given.contains("pack")) options.pack = given["pack"];
        if (given.contains("size"))
            std::sscanf(given["size"].c_str(), "%dx%d", &options.width, &options.height);
        // where nobody looks or listens, there is no need for a window or a loudspeaker
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("ALSOFT_DRIVERS", "null", 0);
        Player player(options);
        player.signIn();
        int machine = int(number("machine", 0));
        if (machine) {
            player.enter(machine);
            player.spin(int(number("spins", 100)));
        }
        if (given.contains("screen")) player.open(given["screen"]);
        player.play(number("wait", 0));
        if (given.contains("catch")) {
            player.press();
            player.play(number("catch", 0));
        }
        if (given.contains("picture")) player.save(given["picture"]);
        if (given.contains("catch")) player.spin(0);

        double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
        bool idle = !machine || player.idle(), same = player.coinsClient() == player.coinsServer();
        const Player::Tally& tally = player.tally();
        std::cout << toJson(Value::object({{"machine", machine},
                                           {"spins", tally.spins},
                                           {"wins", tally.wins},
                                           {"freeSpins", tally.freeSpins},
                                           {"bonusGames", tally.bonusGames},
                                           {"coinsClient", player.coinsClient()},
                                           {"coinsServer", player.coinsServer()},
                                           {"seconds", std::round(seconds * 10) / 10},
                                           {"idle", idle}}))
                  << std::endl;
        return idle && same ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "The playthrough ended early: " << error.what() << std::endl;
        return 1;
    }
}
