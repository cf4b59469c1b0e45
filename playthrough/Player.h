#pragma once
#include "AndroidMain.h"
#include "Application.h"
#include "base/Scope.h"
#include "playthrough/Reckoning.h"
#include "playthrough/TroubledHttp.h"
#include "server/LocalServer.h"

#include <deque>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace dunmire {

class PopUpManager;

/// Thrown if the game has shown a fatal message, or has quit.
struct GameEnded : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Plays the real game against a real local server in the same process, by pressing its buttons. The game's
/// clock is advanced frame by frame, without waiting for real time. While a request is under way the clock
/// stands still, so the result does not depend on the computer's load.
class Player {
public:
    struct Options {
        std::string pack = "build/play/content";
        /// Folder for the files of server and client; the next start with the same folder continues the
        /// session.
        std::string data;
        uint64_t seed = 1;
        double coins = 0;     ///< coins of a new player; 0: the server's usual number
        int level = 30;       ///< level of a new player; 30 opens every machine
        int days = 0;         ///< days by which the server's date is ahead, for other offers and other weekdays
        int vipPoints = 0;    ///< VIP points of a new player; they open the VIP hall
        bool welcome = false; ///< true: the first windows of the day stay open
        bool social = false;  ///< true: signs in by the social network; false: as the device's guest
        bool anyBet = false;  ///< true: a random bet for each spin; false: the lowest bet
        bool idle = false;    ///< true: bonus games are not played
        /// Offline mode: the game generates the server's answers; the server only delivers the content.
        bool offline = false;
        bool window = false;   ///< true: with graphics, for pictures; offscreen, unless SDL opens a window
        bool measured = false; ///< true: every frame is drawn and measured
        int width = 960, height = 640;
        std::string sound = {}; ///< file into which the game's sound is recorded
        bool log = false;       ///< true: prints the lines of the developer console to stderr
    };
    explicit Player(const Options& options);
    ~Player();

    // These functions return when the action is complete. If it can't be completed, they throw with the game's
    // state.
    void signIn(); ///< opens the lobby, or the machine in which the last session was interrupted
    void enter(int machine, int mode = -1);
    void setMachines(int count); ///< number of machines that play in a room
    void setBet(int place);      ///< the machine's bets, from 1; a greater number chooses the highest
    void spin(int count);        ///< ends earlier if the coins are used up
    /// Starts one spin without waiting for its end. Before that, coins and other possessions of game and server
    /// are compared.
    void press();
    /// Spins until the game dispatches the event, or opens a window with that layout. From then on all windows
    /// stay open.
    void spinUntil(const std::string& event);
    void rest(); ///< closes windows and plays bonus games until the machine rests
    void leave();
    /// Opens a screen or window by its console command and arguments.
    void open(const std::string& command);
    /// Opens the bonus game with this list, without the server.
    void openBonus(const std::vector<double>& list);
    /// Shows the wins of a window, and leaves them on the screen.
    void showWins(const std::vector<double>& window);
    void celebrate(const std::string& what, double amount); ///< shows a room's celebration; see USAGE
    /// Makes the machine's jackpots so small that the next spin wins them; in a room, one of the next spins.
    void ripenJackpots();
    /// Taps the object with this name, or the button with this text on an alert, and waits.
    void tap(const std::string& name, double seconds = 2);
    void hold(const std::string& name); ///< like tap(), but the finger stays for a while
    void hover(const std::string& name); ///< leaves the mouse over the object, or at "X,Y"
    void fumble(int taps);               ///< random taps on any buttons at any time
    /// Call it after fumble(): closes menus and the pay table, and ends auto-spin.
    void comeBack();
    void closeWindows(); ///< closes the lobby's windows until no more open

    /// Differences between client and server, or an empty text.
    std::string difference();
    TroubledHttp& network() { return *_network; }
    void waitForTomorrow() { _now += server::DAY; } ///< advances the server's date by a day
    /// Advances the server's clock to so many seconds before the end of the day, or of another period.
    void waitForEnd(double period, double before);
    /// Puts the game into the background for some seconds.
    void sleep(double seconds);
    /// Called before each frame.
    std::function<void()> beforeFrame = [] {};

    void play(double seconds);          ///< advances the clock, and closes windows that open
    void watch(double seconds);         ///< like play(), after spinUntil() has left windows open
    void save(const std::string& file); ///< saves the present frame
    /// Saves two pictures a second until the machine rests, and leaves every window open for some seconds.
    void film(const std::string& name);
    /// Describes the buttons in sight that are less than so many millimetres high for a finger, on a phone of
    /// 6.5 inches. Needs the size of its screen, 2340 by 1080.
    std::string smallButtons(double millimetres);
    struct Frames {
        double usual = 0, worst = 0; ///< milliseconds of the main thread: median and maximum
        int count = 0, late = 0;     ///< late: number of frames above 8 ms
    };
    /// Durations of the frames since the last call; needs Options::measured. With GALLIUM_NOOP=1 the graphics
    /// driver's work is left out.
    Frames takeFrames();

    struct Tally {
        int spins = 0, wins = 0, freeSpins = 0, bonusGames = 0, jackpots = 0;
    };
    const Tally& tally() const { return _tally; }
    /// Errors in the game's log. An exception in a theme, for example, is only logged.
    const std::vector<std::string>& errors() const { return *_errors; }
    /// The last packets to and from the server, and the last random taps.
    const std::deque<std::string>& recent() const { return *_recent; }
    double coinsClient() const;
    double coinsServer();
    bool idle() const; ///< true if the next spin can start
    Application& application() { return _application; }
    Engine& engine() { return _engine; }
    server::Casino& casino() { return _server.casino(); }

private:
    void openQuests(int machine);
    bool closeScreens();
    void turn();
    void drawFrame(double seconds);
    /// Advances the clock until the condition is true.
    template <typename Condition>
    void until(const char* what, Condition condition, double seconds = 120);
    std::string whatCovers(const std::string& name);
    std::string whatIsOpen() const;
    void answerWindows();
    void answer(PopUpManager& popups);
    void count();
    void awaitAnswers();
    void changeBet();

    std::shared_ptr<std::vector<std::string>> _errors = std::make_shared<std::vector<std::string>>();
    std::shared_ptr<std::deque<std::string>> _recent = std::make_shared<std::deque<std::string>>();
    double _now; ///< the server's clock, in seconds since 1970; it runs with the game's
    server::LocalServer _server;
    Platform _platform;
    TroubledHttp* _network; ///< owned by the platform
    Engine _engine;
    Application _application;
    Ref<AndroidMain> _main;
    Tally _tally;
    std::optional<Reckoning> _reckoning; ///< only at a single machine with its own jackpot
    bool _isWelcome, _isIdle, _isSocial, _isOffline;
    std::optional<Random> _bets;
    Random _fingers;                            ///< random taps of fumble()
    std::optional<std::vector<double>> _frames; ///< durations in milliseconds, while frames are measured
    WeakRef<Object> _answered;                  ///< the window whose button was pressed last
    bool _answering = true;
    double _sinceAnswer = 0;
    Scope _listening;
};

}
