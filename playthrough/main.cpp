// Plays Dunmire Slots automatically; see USAGE.
#include "base/Json.h"
#include "playthrough/Player.h"
#include "scene/Painter.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <utility>
#include <vector>

using namespace dunmire;

static constexpr const char* USAGE =
    R"(Plays Dunmire Slots by itself, the real game against the real local server.

  playthrough [--machine ID] [--spins N] [--screen COMMAND] [--picture FILE.png] ...

What it does, in the order given:
  --machine ID      sits down there; without one it stays in the lobby
  --bet N           chooses the machine's Nth bet, or its highest one if there are fewer
  --spins N         spins so often, with all that follows
  --machines N      in a room: so many machines play
  --until EVENT     spins until the game says so, as "slot_enter_bonus", or opens that window, as "win_effect3";
                    answers no window from then on
  --catch SECONDS   spins once more, and stops so long after that
  --bonus N,N,N     opens the machine's bonus game with such a list; the server knows nothing of it
  --window N,N,N    shows the wins of such a window; answers no window from then on
  --leave 1         goes back to the lobby, wherever the machine stands; answers windows again
  --celebrate WHAT,N  in a room: "win" of N bets, N "spins", or a "jackpot" of N symbols (where every
                    bet has its jackpot, of N bets); closes nothing
  --screen COMMAND  opens a screen by its console command, as "showStat"
  --tap NAME,NAME   presses buttons by their names, one after the other
  --fumble N        presses anything that can be pressed, N times, without waiting for what comes of it
  --hold NAME       keeps a finger on something for a while
  --wait SECONDS    lets the game go on
  --answer SECONDS  the same, and answers windows again
  --fault LINE      a trouble of the server from then on, as "104 late 20"; the help of "server" tells them all
  --picture FILE    saves a picture
  --film NAME       saves two pictures a second until the machine rests, as NAME001.png and so on
  --buttons MM      tells which buttons in sight are less than MM millimetres high for a finger, on a phone of
                    6.5 inches; with --size 2340x1080
  --lose graphics   takes everything from the GPU that it was given, as a phone does in the background
  --measure SECONDS lets the game go on. With it every frame is drawn, from the start on, and each step says what
                    its frames have cost the main thread, how much memory there is then, and how much has been
                    downloaded; alone with GALLIUM_NOOP=1, which draws nothing, is that the game's own work
How it begins:
  --seed N          another fate
  --coins N --level N    what the player has: a level that opens every machine, unless another is given
  --days N          how much later than today it is
  --vip N           VIP points, which open the VIP hall
  --idle 1          leaves bonus games as they are, to see what becomes of them
  --social 1        signs in by the social network, not as a guest
  --offline 1       without a game server: the game answers its commands itself
  --welcome 1       begins with the first windows of the day, and leaves them as they are
  --bets 1          another bet for each spin
  --size WxH        of the window
  --pack FOLDER     the content pack (build/play/content)
  --log 1           shows the developer console's lines

Says in one line how it went. Exits with 1 when the machine does not come to rest ("idle" is false then), or the
game and the server count differently.
)";

static std::vector<double> numbers(const std::string& list) {
    std::vector<double> numbers;
    std::istringstream texts(list);
    for (std::string number; std::getline(texts, number, ',');) numbers.push_back(std::stod(number));
    return numbers;
}

using Act = void (*)(Player&, const std::string& value);
static const std::map<std::string, Act> ACTS{
    {"machine", [](Player& player, const std::string& id) { player.enter(std::stoi(id)); }},
    {"bet", [](Player& player, const std::string& place) { player.setBet(std::stoi(place)); }},
    {"spins", [](Player& player, const std::string& count) { player.spin(std::stoi(count)); }},
    {"machines", [](Player& player, const std::string& count) { player.setMachines(std::stoi(count)); }},
    {"until", [](Player& player, const std::string& event) { player.spinUntil(event); }},
    {"catch",
     [](Player& player, const std::string& seconds) {
         player.press();
         player.play(std::stod(seconds));
     }},
    {"bonus", [](Player& player, const std::string& list) { player.openBonus(numbers(list)); }},
    {"window", [](Player& player, const std::string& list) { player.showWins(numbers(list)); }},
    {"leave", [](Player& player, const std::string&) { player.leave(); }},
    {"celebrate",
     [](Player& player, const std::string& value) {
         const size_t comma = value.find(',');
         player.celebrate(value.substr(0, comma), std::stod(value.substr(comma + 1)));
     }},
    {"screen", [](Player& player, const std::string& command) { player.open(command); }},
    {"tap",
     [](Player& player, const std::string& value) {
         std::istringstream names(value);
         for (std::string button; std::getline(names, button, ',');) player.tap(button);
     }},
    {"fumble", [](Player& player, const std::string& taps) { player.fumble(std::stoi(taps)); }},
    {"hold", [](Player& player, const std::string& name) { player.hold(name); }},
    {"wait", [](Player& player, const std::string& seconds) { player.play(std::stod(seconds)); }},
    {"answer", [](Player& player, const std::string& seconds) { player.watch(std::stod(seconds)); }},
    {"fault",
     [](Player& player, const std::string& line) {
         if (const Status status = player.casino().faults.add(line); !status)
             throw std::runtime_error(status.error());
     }},
    {"lose",
     [](Player& player, const std::string&) {
         player.engine().platform().window->push({.kind = Input::Kind::graphicsLost});
         player.engine().turn(0);
     }},
    {"picture", [](Player& player, const std::string& file) { player.save(file); }},
    {"film", [](Player& player, const std::string& name) { player.film(name); }},
    {"buttons", [](Player& player,
                   const std::string& height) { fmt::print("{}", player.smallButtons(std::stod(height))); }},
    {"measure", [](Player& player, const std::string& seconds) { player.play(std::stod(seconds)); }}};

/// Memory of this process in megabytes: "VmRSS" is the present value, "VmHWM" the maximum.
static double memory(const std::string& which) {
    std::ifstream status("/proc/self/status");
    for (std::string name; status >> name; status.ignore(1000, '\n'))
        if (double kilobytes = 0; name == which + ":" && status >> kilobytes) return kilobytes / 1024;
    return 0;
}

static void tellCost(Player& player, const std::string& step) {
    constexpr double MEGABYTE = 1 << 20;
    const Player::Frames frames = player.takeFrames();
    const Painter& painter = *player.engine().painter();
    const Painter::Memory pictures = painter.memory();
    fmt::print(
        "{}: a frame {:.2f} ms, at worst {:.1f} ms, {} of {} above 8 ms; {} draw calls; textures {:.0f} MB, "
        "their copies {:.0f} MB; memory {:.0f} MB, at most {:.0f} MB; {:.1f} MB downloaded\n",
        step, frames.usual, frames.worst, frames.late, frames.count, painter.statistics().drawCalls,
        double(pictures.textures) / MEGABYTE, double(pictures.copies) / MEGABYTE, memory("VmRSS"),
        memory("VmHWM"), double(player.network().received()) / MEGABYTE);
}

using Beginning = void (*)(Player::Options&, const std::string& value);
static const std::map<std::string, Beginning> BEGINNINGS{
    {"seed", [](Player::Options& options, const std::string& value) { options.seed = std::stoull(value); }},
    {"coins", [](Player::Options& options, const std::string& value) { options.coins = std::stod(value); }},
    {"level", [](Player::Options& options, const std::string& value) { options.level = std::stoi(value); }},
    {"days", [](Player::Options& options, const std::string& value) { options.days = std::stoi(value); }},
    {"vip", [](Player::Options& options, const std::string& value) { options.vipPoints = std::stoi(value); }},
    {"idle", [](Player::Options& options, const std::string&) { options.idle = true; }},
    {"social", [](Player::Options& options, const std::string&) { options.social = true; }},
    {"offline", [](Player::Options& options, const std::string&) { options.offline = true; }},
    {"welcome", [](Player::Options& options, const std::string&) { options.welcome = true; }},
    {"bets", [](Player::Options& options, const std::string&) { options.anyBet = true; }},
    {"size",
     [](Player::Options& options, const std::string& value) {
         std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
     }},
    {"pack", [](Player::Options& options, const std::string& folder) { options.pack = folder; }},
    {"log", [](Player::Options& options, const std::string&) { options.log = true; }}};

int main(int count, char** arguments) {
    std::vector<std::pair<std::string, std::string>> given;
    Player::Options options;
    for (int i = 1; i < count; i += 2) {
        std::string name = arguments[i];
        if (!name.starts_with("--") || i + 1 >= count) return std::cerr << USAGE, 2;
        name.erase(0, 2);
        std::string value = arguments[i + 1];
        if (const auto beginning = BEGINNINGS.find(name); beginning != BEGINNINGS.end()) {
            beginning->second(options, value);
            continue;
        }
        if (!ACTS.contains(name)) return std::cerr << USAGE << "\nThere is no --" << name << ".\n", 2;
        options.measured |= name == "measure";
        options.window |= options.measured || name == "picture" || name == "film" || name == "buttons";
        given.emplace_back(name, value);
    }
    namespace fs = std::filesystem;
    options.data = fs::temp_directory_path() / "dunmire-XXXXXX";
    if (!mkdtemp(options.data.data())) return std::cerr << "no temporary folder could be made" << std::endl, 1;
    struct Cleanup {
        std::string folder;
        ~Cleanup() { fs::remove_all(folder); }
    } cleanup{options.data};

    auto begun = std::chrono::steady_clock::now();
    try {
        // by default without a window and without sound
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("ALSOFT_DRIVERS", "null", 0);
        Player player(options);
        player.signIn();
        if (options.measured) tellCost(player, "to the lobby");
        std::string trouble;
        Value machine;
        try {
            for (const auto& [name, value] : given) {
                ACTS.at(name)(player, value);
                if (options.measured) tellCost(player, name + " " + value);
                if (name == "machine") machine = std::stoi(value);
            }
            player.rest();
        } catch (const std::exception& error) {
            trouble = error.what();
        }

        double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
        for (const std::string& error : player.errors())
            std::cerr << "The game has logged: " << error << std::endl;
        bool same = player.coinsClient() == player.coinsServer();
        const Player::Tally& tally = player.tally();
        std::cout << toJson(Value::object({{"machine", machine},
                                           {"spins", tally.spins},
                                           {"wins", tally.wins},
                                           {"freeSpins", tally.freeSpins},
                                           {"bonusGames", tally.bonusGames},
                                           {"jackpots", tally.jackpots},
                                           {"coinsClient", player.coinsClient()},
                                           {"coinsServer", player.coinsServer()},
                                           {"seconds", std::round(seconds * 10) / 10},
                                           {"idle", trouble.empty()}}))
                  << std::endl;
        if (!trouble.empty()) std::cerr << "The playthrough ended early: " << trouble << std::endl;
        return same && trouble.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "The playthrough ended early: " << error.what() << std::endl;
        return 1;
    }
}
