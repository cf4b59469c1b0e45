// Plays Dunmire Slots for a given time with random errors, restarts and taps; see USAGE.
#include "Qel.h"
#include "base/Json.h"
#include "datas/SlotSetting.h"
#include "playthrough/Player.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <numeric>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace dunmire;
namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

static constexpr const char* USAGE =
    R"(Plays all machines in turn, again and again, while the network fails, the game is killed, and a child taps
on the screen. After every visit the game and the server must have counted the same.

  soak [--minutes N] [--seed N] [--beside N] [--pack FOLDER]

  --minutes N     how long it goes on (10)
  --seed N        of the first round (1); each round visits every machine, with a new player: once, or four times
                  if the seed is even, without kills, to watch the memory
  --beside N      so many rounds at the same time (1)
  --rounds N      ends after so many
  --pack FOLDER   the content pack (build/play/content)
  --log 1         shows the developer console's lines

Each minute it prints what has been done. Each failure is printed with the command that repeats its round. Exits with
1 if there was one.
)";

namespace {

struct Options {
    double minutes = 10;
    uint64_t seed = 1;
    int beside = 1, rounds = 0;
    std::string pack = "build/play/content";
    bool log = false;
};

/// Figures of a round, in a file that each of its processes reads and continues.
class Progress {
public:
    // A file that is absent or can't be parsed leaves an empty object, so a new round and the
    // supervisor's sum start without figures.
    explicit Progress(const fs::path& folder) : _file(folder / "progress.json") {
        std::ifstream in(_file);
        const auto stored = parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
        if (stored) _values = *stored;
    }
    double operator[](const char* name) const { return _values.get<double>(name); }
    void add(const char* name, double amount = 1) { set(name, (*this)[name] + amount); }
    void set(const char* name, Value value) { _values.set(name, std::move(value)); }
    const std::string& text(const char* name) const { return _values[name].text(); }
    // Writes a second file and renames it over the first. The rename replaces it in one step, so
    // neither a kill in the middle nor a supervisor that reads meanwhile meets half a file. The
    // stream is a temporary, which closes the draft before the rename.
    void save() const {
        const fs::path draft = _file.string() + ".new";
        std::ofstream(draft) << toJson(_values);
        fs::rename(draft, _file);
    }

private:
    fs::path _file;
    Value _values = Value::object();
};

// The second number of statm counts resident pages: 51,200 pages of 4096 bytes are 200 MB.
double residentMegabytes() {
    double total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

/// One round of a player through all machines. Rounds with an even seed are played by one process, so that its
/// memory can be watched; in other rounds the process is killed at random.
class Round {
public:
    // The number of starts is mixed into the random numbers, so that a process that continues a
    // killed round doesn't take the same course to the same kill. _progress must be declared
    // before _chance, which is made from it. The options are kept by reference and must outlive
    // the round.
    Round(const Options& options, fs::path folder)
        : _options(options), _folder(std::move(folder)), _progress(_folder),
          _chance(options.seed * 1'000'003 + uint64_t(_progress["starts"]) * 7919) {}

    // Starts the game until start() has gone through all visits. The start is counted and saved
    // before it happens, so that a killed one counts too.
    void play() {
        while (!_isOver) {
            _progress.add("starts");
            _progress.save();
            try {
                start();
            } catch (const GameEnded& ended) {
                // after a network error the game may end with a message; then it is started again
                if (!_isTroubled && !_isSigningIn) fail(ended.what());
            } catch (const std::exception& error) {
                fail(error.what());
            }
            // playMachines() notes the starts when a visit begins, so the difference is the number
            // of starts without a new visit. If the last visit began at start 12, the round gives
            // up after start 43, as 43 - 12 = 31.
            if (_progress["starts"] - _progress["startsAtVisit"] > 30) {
                fail("the game was started 30 times and never reached a machine");
                _isOver = true;
            }
        }
    }

private:
    void start() {
        _isTroubled = false;
        Player player({.pack = _options.pack,
                       .data = _folder.string(),
                       .seed = _options.seed + uint64_t(_progress["starts"]),
                       .coins = RICH,
                       .level = 100,
                       .days = int(_progress["days"]),
                       .vipPoints = 100'000'000,
                       .anyBet = true,
                       .log = _options.log});
        enrich(player);
        player.beforeFrame = [this, &player] { disturb(player); };
        try {
            playMachines(player);
        } catch (const std::exception&) {
            // Copied now, because the player is destroyed before play() catches the error and
            // prints these lines.
            _recent = player.recent();
            throw;
        }
    }

    void playMachines(Player& player) {
        _isSigningIn = true;
        player.signIn();
        _isSigningIn = false;
        if (Qel::slotGame()) { // the last visit was interrupted here
            player.rest();
            player.leave();
        }
        // The order depends on the seed alone, so a continued round finds its place by the number
        // of visits. With 60 machines an even seed makes 240 visits, and after 65 of them the next
        // machine is at index 65 % 60 = 5.
        const std::vector<int> machines = machinesOf(player);
        const size_t visits = machines.size() * (_options.seed % 2 == 0 ? 4 : 1);
        while (size_t(_progress["visits"]) < visits) {
            _machine = machines[size_t(_progress["visits"]) % machines.size()];
            const int spins = player.tally().spins + player.tally().freeSpins;
            // after an error on a machine the round continues with the next one
            _progress.add("visits");
            _progress.set("startsAtVisit", _progress["starts"]);
            visit(player);
            _progress.add("spins", player.tally().spins + player.tally().freeSpins - spins);
            watchMemory();
            _progress.save();
            // After a network error or random taps, logged errors may be their consequence. Others
            // are reported once per process, however often they return.
            if (!_isTroubled)
                for (const std::string& error : player.errors())
                    if (_told.insert(error).second) fail("the game has logged an error: " + error);
        }
        _isOver = true;
    }

    /// Compares the memory after 50 visits with that after another 50, because machines need different amounts.
    void watchMemory() {
        constexpr size_t FEW = 50;
        _memory.push_back(residentMegabytes());
        _progress.set("memory", _memory.back());
        const auto usual = [this](size_t first) {
            const auto begin = _memory.begin() + std::ptrdiff_t(first);
            return std::accumulate(begin, begin + FEW, 0.0) / FEW;
        };
        // At the 100th visit this takes readings 51 to 100; the first 50 are left out. From then
        // on memoryAfter follows the last 50, for example 191 to 240 of 240. Both need one process
        // that lives for 100 visits, as a new one starts with an empty list.
        if (_memory.size() == 2 * FEW) _progress.set("memoryBefore", usual(FEW));
        if (_memory.size() >= 2 * FEW) _progress.set("memoryAfter", usual(_memory.size() - FEW));
    }

    /// Gives the player enough coins for every room.
    static void enrich(Player& player) {
        // Changes the server's records directly; start() does this before the player signs in.
        // Coins are only raised: 5 becomes 1e11, and 2e11 stays.
        const Value players = player.casino().database.all("player");
        for (const auto& [uid, stored] : players.entries()) {
            Value record = stored;
            record.set("coin", std::max(record.get<double>("coin"), RICH));
            player.casino().database.put("player", uid, record);
        }
    }

    std::vector<int> machinesOf(Player& player) const {
        std::vector<int> machines;
        for (const char* hall : {"online", "quest", "vip", "classic"}) {
            for (const auto& machine : player.casino().rules.slots().getAllByType(hall)) {
                const int type = machine->lobbyType();
                if (type != SlotSetting::HIDE && type != SlotSetting::COMMING_SOON &&
                    type != SlotSetting::COMMING_SOON_NO_ICON)
                    machines.push_back(machine->id());
            }
        }
        // Uses its own random numbers from the round's seed, not _chance, which differs at each
        // start. Otherwise a continued round would skip some machines and repeat others.
        Random order(_options.seed);
        for (size_t i = machines.size(); i > 1; --i) std::swap(machines[i - 1], machines[order.index(i)]);
        return machines;
    }

    void visit(Player& player) {
        player.enter(_machine);
        for (int64_t left = _chance.range(3, 20); left > 0; --left) {
            const double what = _chance.next();
            // Ranges of one random number choose the action: 85% spins, 5% waiting up to 5
            // seconds, 4% sleeping up to 10 minutes, 1% the next day, 5% taps. 0.92 puts the game
            // to sleep.
            if (what < 0.85) {
                player.press();
            } else if (what < 0.90) {
                player.play(_chance.next() * 5);
            } else if (what < 0.94) {
                player.sleep(_chance.next() * 600);
            } else if (what < 0.95) {
                player.waitForTomorrow();
                _progress.add("days");
            } else {
                _isTroubled = true; // a random tap can press "Exit"
                _progress.add("taps");
                player.fumble(int(_chance.range(1, 8)));
                player.comeBack();
                player.rest();
                if (!Qel::slotGame()) { // a random tap has left the machine
                    player.leave();
                    player.closeWindows();
                    player.enter(_machine);
                }
            }
        }
        if (_chance.chance(0.6)) player.rest();
        player.leave();
        player.closeWindows(); // rewards are credited when their windows close
        if (const std::string found = player.difference(); !found.empty()) {
            _progress.add("differences");
            _recent = player.recent();
            fail("after the visit the game and the server differ:" + found);
        }
    }

    /// Causes a random error, or none. Called before each frame.
    void disturb(Player& player) {
        constexpr double TROUBLE = 1.0 / 60'000,
                         KILL = 1.0 / 200'000; // probability for a frame; a spin takes some hundred frames
        // One number decides about both. Below 1/200,000 an odd seed kills the process; the rest
        // up to 1/60,000 is a network error, with a probability of 10/600,000 - 3/600,000 =
        // 7/600,000 for a frame. An even seed never kills, and uses the whole range for network
        // errors.
        const double chance = _chance.next();
        if (chance < KILL && _options.seed % 2 == 1) {
            _progress.add("kills");
            // Nothing runs after SIGKILL, so the figures must be in the file before it.
            // Supervisor::isOver() recognizes the signal and continues the round in a new process.
            _progress.save();
            raise(SIGKILL);
        }
        if (chance > TROUBLE) return;
        using Trouble = TroubledHttp::Trouble;
        const auto trouble = Trouble(_chance.range(int(Trouble::lostRequest), int(Trouble::late)));
        _progress.add("troubles");
        _isTroubled = true;
        player.network().plan(trouble, trouble == Trouble::late ? _chance.next() * 40 : 0);
    }

    // Reports and counts a failure, but doesn't stop anything; the callers go on. The recent
    // actions are printed once and then dropped, so that they don't appear with a later failure.
    void fail(const std::string& what) {
        _progress.add("failures");
        _progress.save();
        for (const std::string& line : std::exchange(_recent, {})) std::cout << "  " << line << '\n';
        std::cout << fmt::format(
                         "machine {}, visit {}, start {}: {}\n  repeat: soak --seed {} --rounds 1 --pack {}",
                         _machine, _progress["visits"], _progress["starts"], what, _options.seed, _options.pack)
                  << std::endl;
    }

    static constexpr double RICH = 1e11;
    const Options& _options;
    fs::path _folder;
    Progress _progress;
    Random _chance;
    int _machine = 0;
    std::vector<double> _memory; ///< megabytes of this process after each visit
    bool _isOver = false;
    bool _isTroubled = false; ///< an error since the last start may end the game
    /// The player refuses every question. If a random tap has connected the account, this includes the sign-in,
    /// and the game ends.
    bool _isSigningIn = false;
    std::set<std::string> _told;
    std::deque<std::string> _recent; ///< what the player did before the failure
};

/// Plays rounds in separate processes, and adds up their figures.
class Supervisor {
public:
    explicit Supervisor(Options options) : _options(std::move(options)) {}

    // Begins rounds while time and number allow, looks at them about ten times a second, and
    // returns when the last one has ended. The result is the program's exit code.
    int run() {
        const auto begun = Clock::now();
        auto told = begun;
        const auto minutes = [&] {
            return std::chrono::duration<double, std::ratio<60>>(Clock::now() - begun).count();
        };
        const auto mayStart = [&] {
            return minutes() < _options.minutes && (_options.rounds == 0 || _begun < _options.rounds);
        };
        while (mayStart() || !_running.empty()) {
            while (mayStart() && int(_running.size()) < _options.beside) begin();
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            // isOver() also restarts killed rounds. With --rounds the last argument stays false,
            // so rounds that have begun may finish after the minutes are over; without it they are
            // stopped then.
            for (auto round = _running.begin(); round != _running.end();)
                round = isOver(*round, minutes() >= _options.minutes && _options.rounds == 0)
                            ? _running.erase(round)
                            : std::next(round);
            if (Clock::now() - told < std::chrono::minutes(1)) continue;
            told = Clock::now();
            tell(minutes());
        }
        tell(minutes());
        return _total["failures"] > 0 ? 1 : 0;
    }

private:
    struct Running {
        uint64_t seed;
        fs::path folder;
        pid_t process;
        // Sum of visits and starts at the last look; a change of it sets moved.
        double visits = 0;
        Clock::time_point moved = Clock::now();
    };

    // Seeds count up from the first: --seed 5 --beside 3 begins 5, 6 and 7, and the next round
    // gets 8. The process is 0 until spawn() has forked.
    void begin() {
        std::string folder = fs::temp_directory_path() / "dunmire-soak-XXXXXX";
        if (!mkdtemp(folder.data())) throw std::runtime_error("the temporary folder could not be created");
        _running.push_back({.seed = _options.seed + uint64_t(_begun++), .folder = folder, .process = 0});
        spawn(_running.back());
    }

    void spawn(Running& round) const {
        // Text left in the buffer would be copied by fork() and printed by both processes.
        std::cout << std::flush;
        round.process = fork();
        if (round.process != 0) return;
        Options options = _options;
        options.seed = round.seed;
        Round(options, round.folder).play();
        std::cout << std::flush;
        // _exit() skips the destructors and exit handlers that the child has inherited from the
        // supervisor. It doesn't flush std::cout either, hence the flush before it.
        _exit(0);
    }

    bool isOver(Running& round, bool isLate) {
        constexpr auto PATIENCE = std::chrono::minutes(10);
        int status = 0;
        const Progress progress(round.folder);
        if (progress["visits"] + progress["starts"] != round.visits) {
            round.visits = progress["visits"] + progress["starts"];
            round.moved = Clock::now();
        }
        // 0 means that the process still runs. It is stopped if its round has not moved for ten
        // minutes, which is a failure, or if the time is up, which is not. The second waitpid()
        // collects the killed process, which would otherwise remain as a zombie.
        if (waitpid(round.process, &status, WNOHANG) == 0) {
            const bool hangs = Clock::now() - round.moved > PATIENCE;
            if (!hangs && !isLate) return false;
            kill(round.process, SIGKILL);
            waitpid(round.process, &status, 0);
            if (hangs) tellFailure(round, "no visit has ended for ten minutes");
            return end(round);
        }
        const bool isKilled = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        if (!isKilled) {
            // The raw status of waitpid(): exit code 1 prints as 0x100, and signal 11 without a
            // core dump as 0xb.
            if (status != 0) tellFailure(round, fmt::format("the process has ended with status {:#x}", status));
            return end(round);
        }
        spawn(round);
        return false;
    }

    void tellFailure(const Running& round, const std::string& what) {
        _total.add("failures");
        std::cout << fmt::format("{}\n  repeat: soak --seed {} --rounds 1 --pack {}", what, round.seed,
                                 _options.pack)
                  << std::endl;
    }

    static constexpr const char* FIGURES[] = {"visits", "spins", "troubles",    "taps",
                                              "starts", "kills", "differences", "failures"};

    // Moves the round's figures into _total before its folder goes, since tell() reads only
    // running rounds from their files.
    bool end(const Running& round) {
        const Progress progress(round.folder);
        for (const char* figure : FIGURES) _total.add(figure, progress[figure]);
        // Present only if one process has made 100 visits; "310>315" shows a growth of 5 MB.
        if (progress["memoryBefore"] > 0)
            _growth.push_back(fmt::format("{:.0f}>{:.0f}", progress["memoryBefore"], progress["memoryAfter"]));
        fs::remove_all(round.folder);
        return true;
    }

    void tell(double minutes) const {
        std::string line = fmt::format("{:.0f} min:", minutes);
        std::string memory;
        for (const char* figure : FIGURES) {
            double sum = _total[figure];
            for (const Running& round : _running) sum += Progress(round.folder)[figure];
            line += fmt::format(" {} {},", figure, sum);
        }
        for (const Running& round : _running)
            memory += fmt::format(" {:.0f}", Progress(round.folder)["memory"]);
        line += fmt::format(" MB now{}", memory.empty() ? " 0" : memory);
        if (!_growth.empty())
            line += fmt::format(", MB at visits 51 to 100 and at the last 50 {}", fmt::join(_growth, " "));
        std::cout << line << std::endl;
    }

    Options _options;
    int _begun = 0;
    std::vector<Running> _running;
    std::vector<std::string> _growth;
    // Lives in memory alone: save() is never called on it, and the path just has no file to read.
    Progress _total{"/nonexistent"};
};

}

int main(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        if (value.empty()) return std::cerr << USAGE, 2;
        if (name == "--minutes")
            options.minutes = std::stod(value);
        else if (name == "--seed")
            options.seed = std::stoull(value);
        else if (name == "--beside")
            options.beside = std::stoi(value);
        else if (name == "--rounds")
            options.rounds = std::stoi(value);
        else if (name == "--pack")
            options.pack = value;
        else if (name == "--log")
            options.log = true;
        else
            return std::cerr << USAGE, 2;
    }
    // Set before any fork, so that the rounds inherit them. The 0 keeps values given from outside.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("ALSOFT_DRIVERS", "null", 0);
    return Supervisor(options).run();
}
