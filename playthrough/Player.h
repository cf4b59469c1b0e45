#pragma once
#include "AndroidMain.h"
#include "Application.h"
#include "base/Scope.h"
#include "playthrough/Reckoning.h"
#include "playthrough/TroubledHttp.h"
#include "server/LocalServer.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace dunmire {

class PopUpManager;

/// The game has told the player that it can't go on, or has ended itself.
struct GameEnded : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Plays the real game against the real local server, both in this one process, and presses what a player would
/// press. Time is turned by hand: nothing waits for a clock, and while an answer is under way no time passes,
/// so that a busy machine changes nothing.
class Player {
public:
    struct Options {
        std::string pack = "build/play/content";
        std::string data; ///< of the server and the client; another start with the same one goes on there
        uint64_t seed = 1;
        double coins = 0;     ///< of a new player; 0: what the server gives everybody
        int level = 30;       ///< opens every machine; a newcomer has 0
        int days = 0;         ///< later than today, for the server: other offers, another day of the week
        int vipPoints = 0;    ///< open the VIP hall
        bool welcome = false; ///< leaves the first windows of the day as they are
        bool social = false;  ///< signs in by the social network, not as the device's guest
        bool anyBet = false;  ///< another one for each spin, else the smallest
        bool idle = false;    ///< leaves bonus games as they are
        bool offline = false; ///< the game answers its commands itself; the server only gives the content
        bool window = false;  ///< for pictures; off screen unless SDL shows one
        bool measured = false; ///< draws every frame and notes what it costs
        int width = 960, height = 640;
        bool log = false; ///< what the developer console shows, also on stderr
    };
    explicit Player(const Options& options);
    ~Player();

    // Each goes on until it is done, and throws, with what the game says, when it cannot be.
    void signIn(); ///< and into the lobby, or into the machine where the last session broke off
    void enter(int machine, int mode = -1);
    void setMachines(int count); ///< that play in a room
    void spin(int count);        ///< as long as the coins last
    /// One more spin, without waiting for its end. Before it, the game and the server must agree on everything.
    void press();
    /// Spins until the game's bus tells of an event, or a window with that layout opens, and leaves all windows
    /// from then on as they are.
    void spinUntil(const std::string& event);
    void rest(); ///< answers what is open until the machine, if there is one, has come to rest
    void leave();
    /// Opens a screen or window by its console command, with its arguments if it takes some.
    void open(const std::string& command);
    /// The bonus game with such a list. The server knows nothing of it.
    void openBonus(const std::vector<double>& list);
    void showWins(const std::vector<double>& window); ///< of such a window, which are left as they are
    /// Whatever has that name on the screen, or the button with that text on an alert.
    void celebrate(const std::string& what, double amount); ///< in a room; see USAGE
    void ripenJackpots(); ///< of the room: so small that the next spins win them
    void hold(const std::string& name);
    void tap(const std::string& name);
    void fumble(int taps); ///< like a child: on anything, at any moment
    /// After fumble(): closes menus and the pay table, and stops the spins that go on by themselves.
    void comeBack();
    void closeWindows(); ///< in the lobby, until no more of them come

    /// What the client and the server have counted differently, or nothing.
    std::string difference();
    TroubledHttp& network() { return *_network; }
    void waitForTomorrow() { _later += server::DAY; } ///< for the server; the game goes on
    /// The game lies in the background for some seconds.
    void sleep(double seconds);
    /// Called before each frame of the game's time.
    std::function<void()> beforeFrame = [] {};

    void play(double seconds);          ///< lets it go on by itself, answering what appears
    void watch(double seconds);         ///< the same after spinUntil(), with answers again
    void save(const std::string& file); ///< the picture as it stands
    struct Frames {
        double usual = 0, worst = 0; ///< milliseconds of the main thread
        int count = 0, late = 0;     ///< late: more than 8 ms
    };
    /// What the frames since the last call have cost; only with Options::measured. With GALLIUM_NOOP=1 that is
    /// the game's own work.
    Frames takeFrames();

    struct Tally {
        int spins = 0, wins = 0, freeSpins = 0, bonusGames = 0, jackpots = 0;
    };
    const Tally& tally() const { return _tally; }
    /// What the game has logged as errors. A theme at fault, for one, only loses its show.
    const std::vector<std::string>& errors() const { return *_errors; }
    double coinsClient() const;
    double coinsServer();
    bool idle() const; ///< nothing is under way, and another spin could start
    Application& application() { return _application; }
    Engine& engine() { return _engine; }
    server::Casino& casino() { return _server.casino(); }

private:
    void openQuests(int machine);
    void turn();
    void drawFrame(double seconds);
    /// Turns until it is so.
    template <typename Condition>
    void until(const char* what, Condition condition, double seconds = 120);
    std::string whatCovers(const std::string& name);
    std::string whatIsOpen() const;
    void answerWindows();
    void answer(PopUpManager& popups);
    void count();
    void changeBet();

    std::shared_ptr<std::vector<std::string>> _errors = std::make_shared<std::vector<std::string>>();
    double _later; ///< seconds by which the server's clock is ahead
    server::LocalServer _server;
    Platform _platform;
    TroubledHttp* _network; ///< the platform's
    Engine _engine;
    Application _application;
    Ref<AndroidMain> _main;
    Tally _tally;
    std::optional<Reckoning> _reckoning; ///< at a single machine with a jackpot of its own
    bool _isWelcome, _isIdle, _isSocial, _isOffline;
    std::optional<Random> _bets;
    Random _fingers;                            ///< of somebody who fumbles
    std::optional<std::vector<double>> _frames; ///< while they are measured
    WeakRef<Object> _answered;                  ///< the window whose button was pressed last
    bool _answering = true;
    double _sinceAnswer = 0;
    unsigned _turns = 0;
    Scope _listening;
};

}
