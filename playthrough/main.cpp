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

// Goes to standard error, with exit code 2, if an argument is unknown or lacks its value. The
// names must agree with the keys of ACTS and BEGINNINGS, which decide what is accepted.
static constexpr const char* USAGE =
    R"(Plays Dunmire Slots automatically: the real game with the real local server.

  playthrough [--machine ID] [--spins N] [--screen COMMAND] [--picture FILE.png] ...

Steps, carried out in the given order:
  --machine ID      enters this machine; without it the player stays in the lobby
  --bet N           chooses the Nth bet of the machine or room, or its highest bet if there are fewer
  --spins N         plays N spins, with the free spins and bonus games that they win
  --machines N      in a room: the number of machines that play
  --until EVENT     spins until the game dispatches this event, for example "slot_enter_bonus", or opens a window
                    with this layout, for example "win_effect3"; from then on windows stay open
  --catch SECONDS   starts one spin, and stops so many seconds later
  --bonus N,N,N     opens the machine's bonus game with this list, without the server
  --window N,N,N    shows the wins of these symbols; from then on windows stay open
  --leave 1         returns to the lobby at once; from then on windows are closed again
  --celebrate WHAT,N  in a room: celebrates a "win" of N bets, N free "spins", or a "jackpot" of N symbols (of N
                    bets if every bet has its own jackpot)
  --screen COMMAND  opens a screen by its console command, for example "showStat"
  --tap NAME,NAME   presses buttons by their names, one after the other
  --fumble N        presses N random buttons at random moments
  --hold NAME       touches an object for a second and a half
  --hover NAME      leaves the mouse over an object, whose tooltip appears, or at a place "X,Y" of 960 by 640
  --wait SECONDS    waits
  --sleep SECONDS   puts the game into the background for so long
  --answer SECONDS  waits, and closes windows that open from then on
  --fault FAULT     lets the server fail from then on, for example "104 late 20"; "server --help" lists all faults
  --picture FILE    saves a picture
  --film NAME       saves two pictures a second until the machine rests: NAME001.png and so on
  --buttons MM      lists the visible buttons that are less than MM millimetres high for a finger on a phone of
                    6.5 inches; needs --size 2340x1080
  --lose graphics   frees everything in the GPU's memory, as a phone does with a game in the background
  --measure SECONDS waits. With this option every frame is drawn from the start on, and each step prints the main
                    thread's time for its frames, the memory in use, and the size of all downloads. With the
                    environment variable GALLIUM_NOOP=1 the graphics driver's work is left out
Options:
  --seed N          other random numbers
  --coins N         coins of the player
  --level N         level of the player, counted from 0 (30, which opens every machine)
  --days N          how many days the date is ahead
  --data FOLDER     keeps the player's and the server's files there; the next start continues with them, so that
                    a second one with --days 2 shows the trial day
  --vip N           VIP points, which open the VIP hall; its rooms also need --coins 3000000000
  --idle 1          doesn't play bonus games
  --social 1        signs in by the social network, not as a guest
  --offline 1       without a game server: the game answers its commands itself
  --welcome 1       leaves the first windows of the day open
  --bets 1          chooses a random bet for each spin
  --size WxH        size of the window
  --pack FOLDER     the content pack (build/play/content)
  --sound FILE.wav  records the game's sound, in the game's time
  --log 1           shows the developer console's lines

Prints a summary in one line. Exits with 1 if the machine does not come to rest ("idle" is false then), or if the
game and the server differ in the player's coins.
)";

// Splits at the commas: "100,5,20" gives 100, 5 and 20, and an empty text gives an empty list. A
// part that is not a number, also an empty one as in "1,,2", makes std::stod() throw, which ends
// the playthrough.
static std::vector<double> numbers(const std::string& list) {
    std::vector<double> numbers;
    std::istringstream texts(list);
    for (std::string number; std::getline(texts, number, ',');) numbers.push_back(std::stod(number));
    return numbers;
}

using Act = void (*)(Player&, const std::string& value);
// Steps by their names without the dashes. The map's order doesn't matter, because main() keeps
// the steps in a list in the order of the command line. The functions capture nothing, so that
// they fit the plain pointer Act. A value that can't be converted to a number makes them throw,
// which main() catches.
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
         // "win,20" becomes "win" and 20. Without a comma, npos + 1 wraps around to 0, so
         // std::stod() gets the whole text and throws on a word such as "jackpot".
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
    {"hover", [](Player& player, const std::string& name) { player.hover(name); }},
    {"wait", [](Player& player, const std::string& seconds) { player.play(std::stod(seconds)); }},
    {"sleep", [](Player& player, const std::string& seconds) { player.sleep(std::stod(seconds)); }},
    {"answer", [](Player& player, const std::string& seconds) { player.watch(std::stod(seconds)); }},
    {"fault",
     [](Player& player, const std::string& line) {
         // A fault that was not understood ends the run here; otherwise the steps after it would
         // seem to pass under an error that never happens.
         if (const Status status = player.casino().faults.add(line); !status)
             throw std::runtime_error(status.error());
     }},
    {"lose",
     [](Player& player, const std::string&) {
         // The loss is queued like an event of the real window, and the turn after it runs the
         // engine once before the next step.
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
    // The file has lines such as "VmRSS:  204800 kB", which gives 200. The loop reads the first
    // word of a line and skips the rest of it, up to 1000 characters.
    std::ifstream status("/proc/self/status");
    for (std::string name; status >> name; status.ignore(1000, '\n'))
        if (double kilobytes = 0; name == which + ":" && status >> kilobytes) return kilobytes / 1024;
    // No such line, or no such file, as on systems other than Linux.
    return 0;
}

// Prints what a step has cost, with the frames that takeFrames() hands over. It needs a painter;
// main() calls it only in measured runs, for which it has also set options.window.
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
// Options by their names without the dashes. main() applies them while it reads the command line,
// before the player exists, so that their place among the steps has no effect; of two values for
// one option the last counts. Switches such as --idle ignore their value, but the reading in pairs
// still needs one.
static const std::map<std::string, Beginning> BEGINNINGS{
    {"seed", [](Player::Options& options, const std::string& value) { options.seed = std::stoull(value); }},
    {"coins", [](Player::Options& options, const std::string& value) { options.coins = std::stod(value); }},
    {"level", [](Player::Options& options, const std::string& value) { options.level = std::stoi(value); }},
    {"days", [](Player::Options& options, const std::string& value) { options.days = std::stoi(value); }},
    {"data", [](Player::Options& options, const std::string& folder) { options.data = folder; }},
    {"vip", [](Player::Options& options, const std::string& value) { options.vipPoints = std::stoi(value); }},
    {"idle", [](Player::Options& options, const std::string&) { options.idle = true; }},
    {"social", [](Player::Options& options, const std::string&) { options.social = true; }},
    {"offline", [](Player::Options& options, const std::string&) { options.offline = true; }},
    {"welcome", [](Player::Options& options, const std::string&) { options.welcome = true; }},
    {"bets", [](Player::Options& options, const std::string&) { options.anyBet = true; }},
    {"size",
     [](Player::Options& options, const std::string& value) {
         // "1280x720" sets both numbers. A text that doesn't fit leaves the rest at its default:
         // "1280" sets the width alone.
         std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
     }},
    {"pack", [](Player::Options& options, const std::string& folder) { options.pack = folder; }},
    {"sound", [](Player::Options& options, const std::string& file) { options.sound = file; }},
    {"log", [](Player::Options& options, const std::string&) { options.log = true; }}};

// Reads all arguments first, then makes the player, signs in, and carries out the steps in order.
// Exit codes: 0 if all went well and the coins agree, 1 after a failure, 2 for a wrong command
// line.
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
        // Both are collected before the player is made, because they are options of its
        // constructor: a --measure or --picture at the very end already affects how the player
        // starts.
        options.measured |= name == "measure";
        options.window |= options.measured || name == "picture" || name == "film" || name == "buttons";
        // A list, not a map, so that a step can come twice, as in --spins 5 --picture a.png
        // --spins 5 --picture b.png.
        given.emplace_back(name, value);
    }
    namespace fs = std::filesystem;
    // Removes the temporary folder when main() returns. It is declared outside the try block, so
    // that the player, which is destroyed first, no longer uses the files. A folder given with
    // --data is never stored here and stays.
    struct Cleanup {
        std::string folder;
        ~Cleanup() { fs::remove_all(folder); }
    } cleanup;
    if (options.data.empty()) {
        options.data = fs::temp_directory_path() / "dunmire-XXXXXX";
        // mkdtemp() replaces the six X in the string itself, so options.data holds the real name
        // afterwards.
        if (!mkdtemp(options.data.data()))
            return std::cerr << "no temporary folder could be made" << std::endl, 1;
        cleanup.folder = options.data;
    }

    auto begun = std::chrono::steady_clock::now();
    try {
        // by default without a window and without sound
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        // The 0 keeps a value that the environment already has, so a real window or sound can be
        // chosen from outside. Both must be set before the player starts these libraries.
        setenv("ALSOFT_DRIVERS", "null", 0);
        Player player(options);
        player.signIn();
        if (options.measured) tellCost(player, "to the lobby");
        std::string trouble;
        Value machine;
        // An error in a step ends the steps but not the program: the summary below still tells how
        // far the player came. Errors before this point, when the player is made or signs in, go
        // to the outer handler, and no summary is printed.
        try {
            for (const auto& [name, value] : given) {
                ACTS.at(name)(player, value);
                if (options.measured) tellCost(player, name + " " + value);
                // Set after the step has succeeded, so the summary names the last machine that was
                // entered, or none for the lobby.
                if (name == "machine") machine = std::stoi(value);
            }
            // The coins can be compared only at rest; a step such as --catch leaves a spin
            // running.
            player.rest();
        } catch (const std::exception& error) {
            trouble = error.what();
        }

        double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
        // Logged errors are shown, but don't change the exit code.
        for (const std::string& error : player.errors())
            std::cerr << "The game has logged: " << error << std::endl;
        const bool same = options.offline || player.coinsClient() == player.coinsServer();
        const Player::Tally& tally = player.tally();
        // "idle" is false after any error in a step, not only when the machine didn't rest. The
        // seconds are rounded to tenths: 12.34 * 10 = 123.4 becomes 123, printed as 12.3.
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
