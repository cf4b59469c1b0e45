/*
 * Plays the slot game without a person: it runs the client and a local server in one process and
 * drives both from a single loop. All waiting ends in turn(), which polls the server, lets the
 * engine advance by a frame and moves the server's date along, so game time stands still while an
 * answer is outstanding. The other methods build on that loop: they tap objects by name, spin, and
 * wait until the machine is at rest. The flag _answering is shared by them and decides whether
 * turn() deals with open windows by itself or leaves them on the screen. Before a spin the
 * client's figures are compared with the server's record, and a difference, an error window or a
 * timeout ends the run with an exception.
 */
#include "playthrough/Player.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Json.h"
#include "base/Log.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "platform/parts.h"
#include "server/Jackpot.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/AccountContext.h"
#include "views/scene/contexts/LoginContext.h"
#include "views/scene/contexts/casino/WeeklyQuestContext.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/JackpotCollectionsContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/quest/QuestContext.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/slot/Reel.h"
#include "views/scene/effects/viproom/Celebration.h"
#include "views/scene/popups/MessagePopUp.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <ranges>
#include <sstream>
#include <stdexcept>

namespace dunmire {

namespace {

// Seconds of game time in a frame. The engine, the server's date and the simulated network all
// advance by this same amount in turn(), so they keep step with one another.
constexpr double FRAME = 1.0 / 60;

// The parameter now is kept by reference in the server's clock, so the variable behind it must
// live at least as long as the server. The constructor passes the Player's own _now, and that is
// how a change of _now changes the server's date.
server::LocalServer::Options serverOptions(const Player::Options& options, const Value& settings,
                                           const double& now) {
    server::LocalServer::Options server{
        .pack = options.pack, .data = options.data + "/server", .settings = settings};
    server.port = server.boardPort = 0;
    server.casino.random = Random(options.seed);
    // With coins of 0 or less the server's own default for new players stays in force, while level
    // and VIP points are always overwritten.
    if (options.coins > 0) server.casino.newPlayer.coins = options.coins;
    server.casino.newPlayer.level = options.level;
    server.casino.newPlayer.vipPoints = options.vipPoints;
    server.casino.clock = [&now] { return now; };
    return server;
}

double secondsSince1970() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

/// The settings.json in the folder of the game's program.
Value shippedSettings() {
    // The link /proc/self/exe leads to the running program, so the working directory doesn't
    // matter. If the settings don't lie beside the program, its parent folder is tried, which
    // suits a program in a subfolder. If they are missing there too, the parser gets an empty
    // text.
    auto folder = std::filesystem::canonical("/proc/self/exe").parent_path();
    if (!std::filesystem::exists(folder / "settings.json")) folder = folder.parent_path();
    std::ifstream in(folder / "settings.json");
    auto settings = parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
    if (!settings) throw std::runtime_error("settings.json: " + settings.error());
    return *settings;
}

// Works on a clone, because a Value shares its contents with its copies and the offline mark must
// not show up in the settings that the server uses.
Settings clientSettings(const Player::Options& options, const Value& server) {
    Settings settings(server.clone());
    if (options.offline) settings.set("offline", true);
    return settings;
}

Platform platform(const Player::Options& options) {
    Folders folders{.storage = options.data + "/client"};
    const WindowOptions window{.width = options.width, .height = options.height, .waitForDisplay = false};
    // Without a window a silent platform takes the place of the desktop, and the rest of the code
    // runs on either of them in the same way.
    auto platform = options.window ? Platform::desktop(window, folders) : Result(Platform::silent(folders));
    if (!platform) throw std::runtime_error(platform.error());
    if (!platform->storage) throw std::runtime_error(platform->storage.error());
    if (!options.sound.empty()) platform->sound = makeSilentSound(options.sound);
    // The constructor casts the platform's http back to TroubledHttp without a check, so this
    // wrapper must stay the outermost one.
    platform->http = std::make_unique<TroubledHttp>(std::move(platform->http));
    return *std::move(platform);
}

/// Finds an object by its name; the topmost one comes first.
DisplayObject* find(Sprite& in, const std::string& name) {
    // Later children are drawn above earlier ones, hence the reverse order. The search goes deep
    // first: a group on top is searched completely before its lower neighbour is looked at, and an
    // invisible group hides everything in it from the search.
    for (const auto& child : std::views::reverse(in.children())) {
        if (!child->visible()) continue;
        if (child->name() == name) return child.get();
        auto* group = dynamic_cast<Sprite*>(child.get());
        if (DisplayObject* found = group ? find(*group, name) : nullptr) return found;
    }
    return nullptr;
}

}

// The order of construction counts: the server's clock refers to _now, the network pointer and the
// engine use the platform, and the application takes its settings from the finished server. The
// pointer _network doesn't own its object, which belongs to the platform.
Player::Player(const Options& options)
    : _now(secondsSince1970() + options.days * server::DAY),
      _server(serverOptions(options, shippedSettings(), _now)), _platform(platform(options)),
      _network(static_cast<TroubledHttp*>(_platform.http.get())),
      _engine(_platform, AndroidMain::WIDTH, AndroidMain::HEIGHT),
      _application(_engine, clientSettings(options, _server.settings())), _isWelcome(options.welcome),
      _isIdle(options.idle), _isSocial(options.social), _isOffline(options.offline), _fingers(options.seed),
      _listening(_engine.scheduler()) {
    // The client has to accept the local server's certificate before its first request, so this
    // comes before the game is created.
    if (Status trusted = _platform.http->trust(_server.settings()["certificate"].text()); !trusted) {
        throw std::runtime_error(trusted.error());
    }
    // The server, the game, the random bets and the random taps have a generator each, all started
    // from the same seed. Thus a seed repeats a run, and an additional draw in one of them doesn't
    // shift the numbers of the others.
    _application.runtime.random = Random(options.seed);
    if (options.anyBet) _bets.emplace(options.seed);
    if (options.measured) _frames.emplace();
    if (options.social) {
        Value answers = _application.settings["standIns"].clone();
        answers.set("social", "done");
        _application.settings.set("standIns", answers);
    }
    _main = make<AndroidMain>(_application);
    // The new sink has to pass messages on to the previous one, which is known only after
    // setLogSink() has returned. So the sink holds a shared, still empty place that the assignment
    // fills, and it tests that place before calling it. It captures no pointer to the Player
    // itself.
    auto console = std::make_shared<LogSink>();
    *console = setLogSink([console, errors = _errors, recent = _recent,
                           log = options.log](std::string_view type, std::string_view text) {
        // The last packets and taps are kept as a trail for error reports: the 31st entry pushes
        // out the first, and a longer text is cut to 400 characters. The tests below depend on how
        // the log messages begin.
        constexpr size_t LINES = 30, LENGTH = 400;
        if (log) fmt::print(stderr, "[{}] {}\n", type, text);
        if (text.starts_with("json packet") || text.starts_with("pressed")) {
            recent->emplace_back(text.substr(0, LENGTH));
            if (recent->size() > LINES) recent->pop_front();
        }
        // Errors are collected without a limit, because open() recognises a failed command by the
        // growth of this list.
        if (type == LogType::ERROR) errors->emplace_back(text);
        if (*console) (*console)(type, text);
    });
    count();
}

// The callbacks hold a pointer to this Player, so they are ended here, before the members that
// they use are destroyed.
Player::~Player() { _listening.end(); }

/// Counts spins and features by the events that the game dispatches.
void Player::count() {
    EventDispatcher& bus = _application.eventBus();
    _listening.on(bus, SlotEvent::SPIN, [this](Event&) {
        // Paid and free spins are told apart by the state of the machine at the moment of the
        // event. The callers that look for used up coins compare the paid spins alone, and a spin
        // without an open machine counts as paid.
        const ISlotGame* machine = Qel::slotGame();
        ++(machine && machine->isFreeSpin() ? _tally.freeSpins : _tally.spins);
    });
    _listening.on(bus, SlotEvent::SHOW_WIN, [this](Event&) { ++_tally.wins; });
    _listening.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
        // The event carries either a SpinResult or the plain answer, and each form marks a jackpot
        // with a different key. The truth value adds 0 or 1, so an answer counts once at most.
        const auto* single = event.data().handle<SpinResult>();
        _tally.jackpots += single ? single->data().has("new_jp") : event.data().has("jp_result");
    });
    // the celebrations of a room wait for a touch
    _listening.on(bus, SlotEvent::SHOW_BINGO_EFFECT, [this](Event& event) {
        if (auto* effect = dynamic_cast<viproom::Celebration*>(event.data().handle<Object>());
            effect && _answering)
            effect->test();
    });
    _listening.on(bus, SlotEvent::ENTER_BONUS_GAME, [this](Event&) {
        ++_tally.bonusGames;
        if (_isIdle) return;
        // The bonus game is looked up when the delay is over and not at the event, so one that
        // isn't there at that time is skipped. The tally has been raised before, even for an idle
        // player who leaves the game alone.
        _listening.after(1, [] {
            if (auto* game = Qel::contextManager().getContext<BonusGame>("bonusGame")) game->test();
        });
    });
}

// One step of the loop on which all waiting rests. While a request or a job of the worker is
// pending, the step waits for it and moves game time by nothing or next to nothing. Otherwise a
// whole frame passes. So a slow computer makes a run longer, but it doesn't use up the time limits
// of the game.
void Player::turn() {
    _server.poll();
    bool waiting = _platform.http->running() > 0 || _application.runtime.worker->pending() > 0;
    if (waiting)
        _platform.http->wait(1);
    else
        beforeFrame();
    // only frames that are saved are drawn
    if (_frames)
        drawFrame(waiting ? 0 : FRAME);
    else if (waiting)
        _engine.advance(1e-6); // without drawing; so short that nothing moves
    else
        _engine.advance(FRAME);
    // What follows belongs to a frame in which game time has passed. The server's date, the
    // network's delays and the pause between two answers must not run on while an answer is
    // awaited.
    if (waiting) return;
    _now += FRAME;
    _network->pass(FRAME);
    _sinceAnswer += FRAME;
    // Half a second, about 30 frames, lies between two answers, so a window has time to open or
    // close before the next look.
    if (_answering && _sinceAnswer > 0.5) answerWindows();
    if (_platform.device->exiting()) throw GameEnded("the game has ended itself");
}

// Measures the processor time of this thread in milliseconds and not the time on the clock, so
// waiting for the display or for other programs doesn't count. A reading of 2 seconds and
// 500,000,000 nanoseconds becomes 2500.
void Player::drawFrame(double seconds) {
    auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    };
    double begun = now();
    _engine.turn(seconds);
    _frames->push_back(now() - begun);
}

// Returns the median, the longest frame, the number of frames and the number that took more than 8
// ms, and starts a new measurement by emptying the list. For 5, 7, 8 and 9 ms that is 8, 9, 4 and
// 1: index 4 / 2 is the upper of the two middle values, and exactly 8 ms isn't late.
Player::Frames Player::takeFrames() {
    if (!_frames || _frames->empty()) return {};
    std::vector<double> frames = std::exchange(*_frames, {});
    std::ranges::sort(frames);
    const auto late = frames.end() - std::ranges::upper_bound(frames, 8);
    return {frames[frames.size() / 2], frames.back(), int(frames.size()), int(late)};
}

// Deals with one thing of each kind per call: an alert of the system first, then the game's
// windows, then the quest screen. A screen is answered by its own test() method, and the
// exceptions thrown here end the run.
void Player::answerWindows() {
    _sinceAnswer = 0;
    if (const Alert* alert = _platform.alerts->current()) {
        // an alert with two buttons is a question and can be refused; an alert with one button reports an error
        if (alert->buttons.size() < 2) {
            throw GameEnded(fmt::format("the game says: {} {}", alert->title, alert->text));
        }
        // Presses the last button, which is index 1 of two. That is the refusal in the alerts of
        // this game.
        _platform.alerts->press(int(alert->buttons.size()) - 1);
    }
    if (!Qel::hasContextManager()) return;
    answer(Qel::popupManager());
    answer(Qel::systemPopupManager());
    auto* quest = Qel::contextManager().getContext<QuestContext>(ContextName::QUEST);
    // The object answered last is remembered, since it can stay open for several more calls while
    // it closes or plays, and test() must not start again meanwhile.
    if (!quest || !quest->isOpened() || _answered.get() == quest) return;
    _answered = quest;
    quest->test();
}

// A window that has no root yet can't be answered and is left for a later call. The refresh
// message is treated as the end of the game, and its text goes into the exception.
void Player::answer(PopUpManager& popups) {
    PopUpCommand* window = popups.current();
    if (!window || !window->root() || _answered.get() == window) return;
    if (dynamic_cast<RefreshMessagePopUp*>(window)) {
        throw GameEnded("the game says: " + static_cast<MessagePopUp*>(window)->msgText()->text());
    }
    _answered = window;
    window->test();
}

// Runs the loop until the condition holds, with a limit in seconds of game time, while the timers
// count milliseconds. The condition is tested before the first turn and then once after each turn,
// so it may act as well as ask: several callers tap or close something in it. If it holds at once,
// no time passes.
template <typename Condition>
void Player::until(const char* what, Condition condition, double seconds) {
    double end = _engine.timers().now() + seconds * 1000;
    while (!condition()) {
        if (_engine.timers().now() > end)
            throw std::runtime_error(fmt::format("still waiting for {}; there is {}", what, whatIsOpen()));
        turn();
    }
}

/// The open screens and windows, for error messages.
std::string Player::whatIsOpen() const {
    if (!Qel::hasContextManager()) return "nothing yet";
    std::string found;
    for (const char* name :
         {ContextName::LOBBY, ContextName::SLOT_GAME, ContextName::BONUS_GAME, ContextName::EFFECT,
          ContextName::QUEST, ContextName::PAYTABLE, ContextName::JACKPOT_COLLECTIONS}) {
        if (auto* screen = Qel::contextManager().getContext<Context>(name))
            found += fmt::format(" {}{}", name, screen->isOpened() ? "" : " (not open)");
    }
    for (const PopUpManager* windows : {&Qel::popupManager(), &Qel::systemPopupManager()}) {
        if (const PopUpCommand* window = windows->current())
            found += fmt::format(" window {}/{}", window->table(), window->name());
        if (windows->pause()) found += " (windows are held back)";
    }
    if (const ISlotGame* game = Qel::slotGame())
        found += fmt::format(" busy {} free spins {} by itself {} held {}", game->isBusy(), game->isFreeSpin(),
                             game->isAutoSpin(), game->isPause());
    // Each part begins with a space, and the first of these is cut off here.
    return found.empty() ? "nothing" : found.substr(1);
}

// Moves the server's date forward to the given seconds before the next end of a period, counted
// from 1970. With _now at 1000, a period of 300 and 10 before, 1010 / 300 is rounded up to 4, and
// the date becomes 4 * 300 - 10 = 1190. A date that is already there stays. The timers of the
// engine don't jump along, so the game finds out about it later.
void Player::waitForEnd(double period, double before) {
    _now = std::ceil((_now + before) / period) * period - before;
}

// The frames go on while the window is deactivated, so the server's date and the network advance
// as they do when the player has turned to another program.
void Player::sleep(double seconds) {
    _platform.window->push({.kind = Input::Kind::deactivate});
    play(seconds);
    _platform.window->push({.kind = Input::Kind::activate});
}

// Passes game time, not real time. With 0 seconds no turn is made at all, which fumble() uses for
// touches without a pause.
void Player::play(double seconds) {
    double end = _engine.timers().now() + seconds * 1000;
    while (_engine.timers().now() < end) turn();
}

// Leaves the answering switched on afterwards; methods that want to keep a window on the screen
// switch it off themselves.
void Player::watch(double seconds) {
    _answering = true;
    play(seconds);
}

// Works for a first visit and for a later one. If the game goes past the login by itself, no login
// context is found and that step is skipped. A game that resumes on a machine gets a few seconds
// to settle; otherwise the windows of the lobby are closed, or kept open if the welcome is wanted.
void Player::signIn() {
    auto opened = [](const char* name) {
        auto* screen = Qel::hasContextManager() ? Qel::contextManager().getContext<Context>(name) : nullptr;
        return screen && screen->isOpened();
    };
    _answering = true;
    auto isIn = [&] { return opened("lobby") || opened("slot_game"); };
    // the machine may open only after a bonus game of the last visit, which can take minutes
    constexpr double BONUS_GAME = 300;
    until("the login, the lobby or a machine", [&] { return opened("login") || isIn(); }, BONUS_GAME);
    if (auto* login = Qel::contextManager().getContext<LoginContext>("login"))
        _isSocial ? login->enterFacebook() : login->enterGuest();
    until("the lobby or a machine", isIn, BONUS_GAME);
    if (opened("slot_game"))
        play(3);
    else if (_isWelcome)
        _answering = false, play(3);
    else
        closeWindows();
}

/// Presses the close buttons of the screens over the lobby or the machine. Returns false if there are none.
bool Player::closeScreens() {
    bool found = false;
    const auto tap = [this](DisplayObject* button) { return button && _engine.stage().tap(*button); };
    // a random tap or a late purchase can have opened any of them, and one can cover another
    if (auto* account = Qel::contextManager().getContext<AccountContext>(ContextName::ACCOUNT)) {
        // A screen that is still opening counts as found though its button isn't pressed yet.
        // Callers therefore keep waiting until the screen has really gone, instead of taking the
        // moment before it opens for a clear view.
        found = true;
        if (account->isOpened()) tap(account->root()->child("closeButton"));
    }
    for (MenuScreen* screen : MenuScreens::all()) {
        if (dynamic_cast<QuestContext*>(screen)) continue; // answerWindows() plays it
        found = true;
        if (!screen->isOpened()) continue;
        // the page with the weekly missions covers the button, and has one of its own
        auto* weekly = dynamic_cast<WeeklyQuestContext*>(screen->getContext(ContextName::WEEKLY_QEUST));
        // A tap fails if something covers the button, and this failure is the sign to try the
        // weekly page's own button.
        if (!tap(screen->closeButton()) && weekly) tap(weekly->okButton());
        if (!dynamic_cast<WheelScreen*>(screen)) continue;
        // it stays open until all bought turns are played
        for (const char* name : {"spinButton", "stopButton"}) tap(find(*screen->root(), name));
    }
    return found;
}

/// Collects the daily bonus, and closes the screens that follow.
void Player::closeWindows() {
    // Milliseconds without a window, a screen or a pending command. One quiet moment isn't enough,
    // because the next window may come only after the previous one has closed. Whenever something
    // is found, the count starts again. The windows themselves are answered in turn(), so
    // _answering must be on.
    constexpr double QUIET = 3000;
    double busy = _engine.timers().now();
    until("the windows to be closed", [&] {
        const double now = _engine.timers().now();
        if (closeScreens() || Qel::popupManager().current() || Qel::systemPopupManager().current() ||
            Qel::conn().isBusy())
            busy = now;
        return now - busy > QUIET;
    });
}

/// Unlocks a quest machine without playing all quests of the machines before it.
void Player::openQuests(int machine) {
    const SlotSetting wanted(_application, machine);
    if (wanted.parentSlot() == 0) return;
    const SlotSetting parent(_application, wanted.parentSlot());
    const std::string uid = Qel::userData().uid();
    // The change goes straight into the server's record, so it has to be made before the machine
    // is loaded, as enter() does. The state taken from the record shares its contents, and the
    // put() at the end stores the whole record with it.
    server::Player record(casino().rules, uid, casino().record(uid), casino().now());
    Value state = record.machine(parent.id());
    // One more than the number of quests, so that all of them lie behind the player: a parent with
    // 10 quests gets index 11. A record that has come this far already is left as it is.
    const int done = int(parent.quest().size()) + 1;
    if (state["quest"].get<int>("index") >= done) return;
    state.set("quest", Value::object({{"type", 1}, {"index", done}, {"current", 0}, {"complete", 100}}));
    casino().database.put("player", uid, record.record);
}

void Player::enter(int machine, int mode) {
    openQuests(machine);
    Qel::gameManager().loadSlot(machine, mode);
    until("the machine", [] { return Qel::slotGame() && Qel::slotGame()->context().isOpened(); });
    play(3);
}

// Tells whether a spin could begin. It looks at the machine and at both queues of windows but not
// at the menu screens, so press() combines it with closeScreens(). The queues are asked only after
// a machine has been found.
bool Player::idle() const {
    ISlotGame* game = Qel::slotGame();
    // between two windows none is shown, and the next one waits
    const auto isClear = [](const PopUpManager& popups) { return !popups.current() && !popups.hasNext(); };
    return game && game->context().isOpened() && !game->isBusy() && isClear(Qel::popupManager()) &&
           isClear(Qel::systemPopupManager());
}

// Lists what differs, with the client's value first and the server's second, or returns an empty
// text. The game changes its own figures ahead of the server's answers, so the comparison means
// something only after awaitAnswers(). Without a connection there is nothing to compare.
std::string Player::difference() {
    if (_isOffline) return {};
    UserData& user = Qel::userData();
    const Value record = _server.casino().record(user.uid());
    std::string found;
    auto compare = [&found](std::string_view what, const Value& client, const Value& server) {
        if (client != server) found += fmt::format(" {} {} and {}", what, toJson(client), toJson(server));
    };
    compare("coins", user.coin, record["coin"]);
    compare("experience", user.exp(), record["exp"]);
    compare("level", user.level, record["level"]);
    compare("VIP points", user.vipPoints(), record["vp"]);
    compare("bought turns of the wheel", user.buyRotaryTable(), record.get<int>("wheelSpins"));
    // the game has the missions of an earlier day or week for a while if the server's date has jumped
    constexpr double MINUTE = 60;
    const server::Player served(_server.casino().rules, user.uid(), record, _now);
    // After a jump of the date both sides may count different weeks. Their missions are compared
    // only if both are at the same time of the week to within a minute.
    if (std::abs(user.weeklyQuestTime() - served.secondsOfWeek()) < MINUTE)
        for (const auto& [id, mission] : user.weeklyQuest())
            compare(fmt::format("weekly mission {}", id), mission->progress,
                    record["weekly"]["missions"][std::to_string(id)]["progress"]);
    for (const auto& [id, mission] : user.dailyQuest())
        if (mission->day == record["daily"].get<int>("day"))
            compare(fmt::format("daily mission {}", mission->id()), mission->progress,
                    record["daily"]["missions"][std::to_string(mission->id())]["progress"]);
    // the client also lists the item that can be won on the open machine, with the number 0
    for (const auto& [id, item] : user.jp_items().entries())
        if (item.get<int>("count") > 0) compare("jackpot item " + id, item, record["items"][id]);
    return found;
}

/// Chooses another bet for the next spin, and in a room another number of machines.
void Player::changeBet() {
    if (auto* machine = dynamic_cast<SlotGame*>(Qel::slotGame())) {
        auto& bar = machine->slotGameController();
        return bar.setBetIndex(int(_bets->index(bar.betArray().size())));
    }
    const SlotSetting& room = *Qel::gameManager().slotSetting();
    const Value levels = room.bet_level();
    Qel::slotGame()->setBet(levels[_bets->index(levels.size())].number());
    // The index starts at 0 and the number of machines at 1, so a room with 5 places gets from 1
    // to 5 machines.
    setMachines(1 + int(_bets->index(size_t(room.slot()))));
}

/// Waits until the server has carried out and answered all commands. A late answer holds back the commands
/// after it, such as the end of a bonus game, whose coins the game has credited already.
void Player::awaitAnswers() {
    // A few frames first, so that a command which the game is just about to send is already on its
    // way when the connection is asked.
    play(3 * FRAME);
    until("the server's answers", [] { return !Qel::conn().isBusy(); });
    if (_answering) answerWindows(); // ends the game if the last request was lost
}

// For methods that need the bet bar or the reels of a single machine. The reference is good only
// as long as that machine stays open.
static SlotGame& machineAtWhich() {
    auto* game = Qel::contextManager().getContext<SlotGame>("slot_game");
    if (!game) throw std::runtime_error("no machine is open");
    return *game;
}

// Places count from 1, and one that is too high means the highest bet: place 9 of 5 levels becomes
// index 4. The place must be at least 1.
void Player::setBet(int place) {
    if (auto* room = dynamic_cast<RoomScreen*>(Qel::slotGame())) {
        const Value levels = Qel::gameManager().slotSetting()->bet_level();
        return room->setBet(levels[std::min(size_t(place), levels.size()) - 1].number());
    }
    auto& bar = machineAtWhich().slotGameController();
    bar.setBetIndex(std::min(place, int(bar.betArray().size())) - 1);
}

// Starts one spin, after checking the previous one. The checks need a machine at rest and a server
// that has answered everything, because coins on their way would look like a difference. Waiting
// for the answers takes game time, in which something new can open, hence the loop.
void Player::press() {
    do {
        if (!Qel::slotGame()) throw std::runtime_error("no machine is open");
        until("the machine to come to rest", [this] { return !closeScreens() && idle(); }, 900);
        awaitAnswers();
    } while (!idle()); // repeat, because a celebration may have started in the meantime
    if (const std::string found = difference(); !found.empty())
        throw std::runtime_error("the game and the server differ:" + found);
    // The coins are checked against the open reckoning before the next stake is taken from them. A
    // reckoning that is over, or the first press, starts a new one instead.
    if (_reckoning && !_reckoning->isOver()) {
        if (const std::string found = _reckoning->missing(coinsClient()); !found.empty())
            throw std::runtime_error("a win was not credited:" + found);
    } else {
        _reckoning.emplace();
    }
    // Changes the bet after the comparison and before the tap, at a time when no spin is under
    // way.
    if (_bets) changeBet();
    // a closing window may still cover the button, and another one may open
    constexpr int TRIES = 20;
    for (int tries = 0; tries < TRIES; ++tries) {
        until("the windows to be closed", [this] { return !closeScreens() && idle(); }, 900);
        DisplayObject* button = find(_engine.stage(), "spinButton");
        if (button && _engine.stage().tap(*button)) return;
        play(0.5);
    }
    throw std::runtime_error("the spin button can't be pressed: " + whatCovers("spinButton"));
}

/// The object that a touch on the named object would reach, and its parents.
std::string Player::whatCovers(const std::string& name) {
    DisplayObject* wanted = find(_engine.stage(), name);
    if (!wanted) return "it isn't there";
    // The bounds are in the object's own coordinates and have to be converted, because the stage
    // looks for hits in its global ones.
    const Point middle = wanted->localToGlobal(wanted->ownBounds().center());
    std::string found = "above it lies";
    for (DisplayObject* object = _engine.stage().hitTest(middle); object; object = object->parent())
        found += fmt::format(" {} \"{}\"", object->type().name(), object->name());
    return found;
}

// Does nothing to the machines if none is open, but the second passes all the same.
void Player::setMachines(int count) {
    if (ISlotGame* room = Qel::slotGame()) room->setSlotCount(count);
    play(1); // until the machines have moved to their places
}

// Makes up to the given number of paid spins. Two frames after the press the tally must have
// grown: from 7 to 8 goes on, a second 8 means that no spin began, and the loop ends. Free spins
// have a tally of their own and are played out by the next press() or by rest().
void Player::spin(int count) {
    _answering = true; // a window of the machine would hold up the first spin
    for (int i = 0, before = _tally.spins; i < count; ++i) {
        press();
        play(2 * FRAME);
        // no spin was possible, because the coins are used up
        if (_tally.spins == std::exchange(before, _tally.spins)) break;
    }
    rest();
}

// Waits for the machine and then for the server, so that the figures of both can be read
// afterwards. A machine that is left in the meantime ends the wait too.
void Player::rest() {
    _answering = true;
    ISlotGame* game = Qel::slotGame();
    // skip if another screen is open in place of the machine
    if (game && (game->context().isOpened() || game->isBusy()))
        until("the machine to come to rest", [this] { return !Qel::slotGame() || idle(); }, 900);
    awaitAnswers();
}

// Spins until an event of the game is dispatched or a window of that name has opened. Answering
// stops in the same moment, so that what was waited for stays on the screen.
void Player::spinUntil(const std::string& event) {
    constexpr int PATIENCE = 5000;
    _answering = true;
    bool heard = false;
    // The callbacks refer to local variables, so they must not outlive this call. That is why they
    // don't join the Player's own listeners.
    Scope listening(_engine.scheduler());
    auto stop = [&heard, this] {
        heard = true;
        _answering = false;
    };
    listening.on(_application.eventBus(), event, [stop](Event&) { stop(); });
    listening.on(Qel::popupManager(), UIEvent::OPEN_COMPLETED, [stop, &event](Event& opened) {
        const auto& window = *opened.data().handle<PopUpCommand>();
        // Windows without a name of their own are known by their table.
        if ((window.name().empty() ? window.table() : window.name()) == event) stop();
    });
    // The limit counts paid spins from now on: with 12 in the tally the search is given up at
    // 5013, however many free spins came between.
    const int last = _tally.spins + PATIENCE;
    while (!heard) {
        if (_tally.spins > last)
            throw std::runtime_error("the event " + event + " did not come in the given number of spins");
        if (idle()) {
            const int before = _tally.spins;
            press();
            play(2 * FRAME);
            // Unchanged spins alone don't prove that the coins are used up, because the awaited
            // event may have come during the press.
            if (_tally.spins == before && !heard)
                throw std::runtime_error("the event " + event + " did not come before the coins were used up");
        }
        turn();
    }
}

// Opens the bonus game with a result that is made up here and not asked of the server. The list
// becomes the "bonus" part of the answer, and 15 equal symbols with a win on places 0 to 2 stand
// for the reels.
void Player::openBonus(const std::vector<double>& list) {
    SlotGame& machine = machineAtWhich();
    Value reply = Value::object({{"bonus", Value::list({list.begin(), list.end()})},
                                 {"result", Value::list(std::vector<Value>(15, 1))}});
    // The result keeps sharing the contents of the reply, and so the mark that is set at the end
    // still reaches the open game.
    auto result = make<SpinResult>(int64_t(machine.bet()), machine.line(), reply);
    result->setBingo({make<BingoData>(Win{.type = BingoData::TYPE_BONUS1, .winLine = {0, 1, 2}})});
    machine.enterBonusGame(result);
    play(1);
    // set after the bonus game has opened, because some games change the list if the answer is a test
    reply.set("test", 1);
}

/// Puts the symbols of a window on reels that rest.
static void layOnReels(const ReelsContext& reels, const std::vector<int>& window) {
    // The window is listed row by row, while a reel wants its column from top to bottom. With 5
    // columns, row 1 of column 2 is at 2 + 1 * 5 = 7 and goes to cell 2 of the reel, because cell
    // 0 lies above the window. The cells above and below keep their symbols. A list that is too
    // short throws in at().
    for (int column = 0; column < reels.cols(); ++column) {
        Reel* reel = reels.reel(column + 1);
        std::vector<int> symbols = reel->getSymbolFromReels(); // with the cells above and below the window
        for (int row = 0; row < int(symbols.size()) - 2; ++row)
            symbols[size_t(row) + 1] = window.at(size_t(column + row * reels.cols()));
        reel->setSymbolToReels(symbols);
    }
}

// Shows the wins of a given picture without a spin. The machine's own handler finds the wins in
// it, so they follow the rules of that machine. Answering is off, so that the windows stay to be
// looked at.
void Player::showWins(const std::vector<double>& window) {
    constexpr double JACKPOT = 400; // in bets
    SlotGame& machine = machineAtWhich();
    _answering = false;
    const int item = 10 * Qel::gameManager().slotSetting()->id() + 1;
    const Value reply =
        Value::object({{"result", Value::list({window.begin(), window.end()})}, {"test", 1}, {"jp_id", item}});
    const auto result = machine.bingoHandler()->createSpinResult(int64_t(machine.bet()), machine.line(), reply);
    // The made-up reply brings no amount, so it is added up here: with a bet of 10, a line that
    // pays 25 gives 250, and a jackpot at a total bet of 200 gives 400 * 200 = 80,000.
    double win = 0;
    for (const auto& each : result->bingos()) {
        if (each->type == BingoData::TYPE_JP) win += JACKPOT * double(result->totalBet());
        if (each->type == BingoData::TYPE_LINE) win += double(each->payout) * machine.bet();
    }
    result->setWin(win);
    // The symbols are laid before the test for wins, so a picture without a win is shown too.
    layOnReels(*machine.reelsContext(), result->reels());
    if (result->bingos().empty()) return;
    // A machine with a custom effect gets only the event, which is dispatched in both cases.
    if (!machine.getContext(ContextName::CUSTOM_EFFECT)) machine.effectContext()->playAll(result);
    Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, result);
}

// Opens the celebration directly. A word other than "jackpot" and "spins" means a line win. For a
// machine the amount counts total bets: 20 at a total bet of 500 is a win of 10,000. In a room it
// also serves as the number of free spins and of icons, and a jackpot has a fixed win there.
void Player::celebrate(const std::string& what, double amount) {
    _answering = false;
    const bool isJackpot = what == "jackpot";
    const int type = isJackpot         ? BingoData::TYPE_VIPJP
                     : what == "spins" ? BingoData::TYPE_SCATTER
                                       : BingoData::TYPE_LINE;
    if (auto* machines = dynamic_cast<SlotGameContext*>(Qel::slotGame())) {
        auto result = make<SpinResult>(int64_t(machines->bet()), machines->line(),
                                       Value::object({{"win", amount * machines->totalBet()}}));
        result->setBingo({make<BingoData>(Win{.type = type})});
        return Qel::contextManager().open(ContextName::EFFECT, Value::list({result}));
    }
    auto* room = VipSlotGame::current();
    if (!room) throw std::runtime_error("no room is open");
    Qel::contextManager().open(ContextName::EFFECT,
                               Value::object({{"type", type},
                                              {"freeSpinCount", int(amount)},
                                              {"iconCount", int(amount)},
                                              {"win", isJackpot ? 1.2e9 : amount * room->totalBet()}}));
}

void Player::leave() {
    if (ISlotGame* game = Qel::slotGame()) game->exitSlot();
    _answering = true; // the next machine may open windows for pending games as well
    // The screen of the jackpot collections can lie between the machine and the lobby, so its
    // button is tried on every turn until the lobby is open.
    until("the lobby", [this] {
        if (Qel::contextManager().getContext<JackpotCollectionsContext>(ContextName::JACKPOT_COLLECTIONS))
            if (DisplayObject* back = find(_engine.stage(), "returnButton")) _engine.stage().tap(*back);
        auto* lobby = Qel::contextManager().getContext<Context>("lobby");
        return lobby && lobby->isOpened();
    });
}

// The first word is the command, and the others are passed to it as texts, even if they look like
// numbers. Spaces can't be part of an argument.
void Player::open(const std::string& line) {
    std::istringstream words(line);
    std::string command;
    words >> command;
    if (!Console::hasCommand(command)) throw std::runtime_error("unknown console command: " + command);
    Value arguments = Value::list();
    for (std::string word; words >> word;) arguments.push(word);
    _answering = false;
    // A command reports its failure through the log, so the number of errors before and after the
    // call is compared. Errors in the three seconds afterwards don't count.
    const size_t errors = _errors->size();
    Console::call(command, arguments);
    if (_errors->size() > errors) throw std::runtime_error(command + ": " + _errors->back());
    play(3);
}

// Sends the touch to the middle of the object without testing whether something covers it.
// Whatever lies on top there receives it.
void Player::hold(const std::string& name) {
    DisplayObject* found = find(_engine.stage(), name);
    if (!found) throw std::runtime_error("no object is named " + name);
    const Point middle = found->bounds(&_engine.stage()).center();
    _engine.stage().touch({.phase = TouchEvent::Phase::began, .global = middle});
    play(1.5);
    _engine.stage().touch({.phase = TouchEvent::Phase::ended, .global = middle});
    play(1);
}

void Player::hover(const std::string& name) {
    Point place;
    // Takes either a place such as "120,80", for which both numbers are read, or a name. A name
    // that happens to begin with a number fills at most x, and that is overwritten with the
    // object's middle.
    if (std::sscanf(name.c_str(), "%f,%f", &place.x, &place.y) < 2) {
        DisplayObject* found = find(_engine.stage(), name);
        if (!found) throw std::runtime_error("no object is named " + name);
        place = found->bounds(&_engine.stage()).center();
    }
    _engine.stage().touch({.phase = TouchEvent::Phase::hover, .global = place});
    play(FRAME);
}

// Tries on every turn until the tap succeeds, because the object may not exist yet or may still be
// covered; after 20 seconds of game time it gives up. The text for the error is a temporary that
// lives until the whole call of until() is over.
void Player::tap(const std::string& name, double seconds) {
    until(("a way to " + name).c_str(),
          [&] {
              // An alert lies over the game, so while one is shown its labels alone are searched,
              // and an object of the same name underneath isn't touched.
              if (const Alert* alert = _platform.alerts->current()) {
                  const auto button = std::ranges::find(alert->buttons, name);
                  if (button == alert->buttons.end()) return false;
                  _platform.alerts->press(int(button - alert->buttons.begin()));
                  return true;
              }
              DisplayObject* found = find(_engine.stage(), name);
              return found && _engine.stage().tap(*found);
          },
          20);
    play(seconds);
}

/// Collects the visible buttons on the screen; those of a closed drawer are beside it.
static void collectButtons(Sprite& in, Stage& stage, std::vector<Ref<DisplayObject>>& buttons) {
    for (const auto& child : in.children()) {
        if (!child->visible()) continue;
        auto* group = dynamic_cast<Sprite*>(child.get());
        // The shortened ending matches "spinButton" as well as a plain "button". The parts of a
        // button aren't searched, so it is listed once.
        if (child->name().ends_with("utton") || dynamic_cast<kit::Button*>(child.get())) {
            const Rect box = child->bounds(&stage);
            const float x = box.x + box.width / 2, y = box.y + box.height / 2;
            if (x > 0 && y > 0 && x < stage.stageWidth() && y < stage.stageHeight()) buttons.push_back(child);
        } else if (group) {
            collectButtons(*group, stage, buttons);
        }
    }
}

/// Collects what reacts to a tap: a button or another object with a hand cursor or a listener.
static void collectPressable(Sprite& in, std::vector<DisplayObject*>& found) {
    // An object that can't be seen or touched is left out with all that it contains. Unlike
    // collectButtons(), this goes on into an object that was found, so a pressable part of a
    // pressable group is measured separately.
    for (const auto& child : in.children()) {
        if (!child->visible() || !child->touchable() || child->alpha() <= 0) continue;
        if (child->useHandCursor() || child->hasListener(SceneEvent::TOUCH) ||
            child->hasListener(SceneEvent::TRIGGERED))
            found.push_back(child.get());
        if (auto* group = dynamic_cast<Sprite*>(child.get())) collectPressable(*group, found);
    }
}

// Lists what is less high than the given size on a screen of 6.5 inches. For a window of 1600 by
// 1200 pixels the diagonal is 2000, and a pixel measures 6.5 * 25.4 / 2000 = 0.083 mm. The area is
// found by probing and not by the bounds, so a cover makes it smaller.
std::string Player::smallButtons(double millimetres) {
    constexpr double INCH = 25.4, DIAGONAL = 6.5, STEP = 0.25;
    constexpr int FAR = 4000;
    Stage& stage = _engine.stage();
    const double pixel = DIAGONAL * INCH / std::hypot(_platform.window->width(), _platform.window->height());
    // millimetres of a unit of the stage, which fills every screen
    const double wide = pixel * stage.viewPort().width / stage.stageWidth(),
                 high = pixel * stage.viewPort().height / stage.stageHeight();
    std::vector<DisplayObject*> buttons;
    collectPressable(stage, buttons);
    std::string found;
    for (DisplayObject* button : buttons) {
        const Point middle = button->bounds(&stage).center();
        auto reaches = [&](Point finger) { return button->contains(stage.reach(finger)); };
        // Walks from the middle in steps of a quarter unit while the touch still arrives at the
        // button or a part of it; 40 steps are 10 units. The bound FAR ends the walk after 1000
        // units.
        auto extent = [&](Point way) {
            int steps = 0;
            while (steps < FAR && reaches(middle + way * float(steps * STEP))) ++steps;
            return steps * STEP;
        };
        // A button whose middle is covered, or lies beside the stage, can't be measured from there
        // and is left out.
        if (!reaches(middle) || middle.x < 0 || middle.x > stage.stageWidth()) continue;
        const double height = (extent({0, 1}) + extent({0, -1})) * high;
        // The height alone decides; the width is merely reported.
        if (height >= millimetres) continue;
        found +=
            fmt::format("{:.1f} mm high, {:.1f} mm wide: \"{}\" in \"{}\" at {:.0f}, {:.0f}{}\n", height,
                        (extent({1, 0}) + extent({-1, 0})) * wide, button->name(), button->parent()->name(),
                        middle.x, middle.y, button->useHandCursor() ? "" : ", without a hand cursor");
    }
    return found;
}

// Presses at random, and the same seed gives the same choices. Answering is off, because the
// random taps are meant to meet the windows themselves. An alert is handled first, with any of its
// buttons, even the one that agrees.
void Player::fumble(int taps) {
    _answering = false;
    for (int i = 0; i < taps; ++i) {
        if (const Alert* alert = _platform.alerts->current()) {
            _platform.alerts->press(int(_fingers.index(alert->buttons.size())));
        } else if (_fingers.chance(0.2)) {
            // The values in braces are evaluated from left to right, so x is drawn before y, and
            // the sequence of random numbers stays fixed for a seed.
            auto anywhere = [this, &stage = _engine.stage()] {
                return Point{stage.stageWidth() * float(_fingers.next()),
                             stage.stageHeight() * float(_fingers.next())};
            };
            // Half of these touches are drags to another place, the others end where they began.
            const Point from = anywhere(), to = _fingers.chance(0.5) ? anywhere() : from;
            _engine.stage().touch({.phase = TouchEvent::Phase::began, .global = from});
            play(_fingers.next() * 0.2);
            _engine.stage().touch({.phase = TouchEvent::Phase::moved, .global = to});
            // One touch in five is held long enough for a long press. The others end without a
            // frame between the move and the release.
            play(_fingers.chance(0.2) ? 1.5 : 0);
            _engine.stage().touch({.phase = TouchEvent::Phase::ended, .global = to});
        } else {
            std::vector<Ref<DisplayObject>> buttons;
            collectButtons(_engine.stage(), _engine.stage(), buttons);
            // several tries, because most buttons are covered
            for (int tries = 0; tries < 20 && !buttons.empty(); ++tries) {
                // The list holds references, so a button stays valid even if its tap removes it
                // from the stage.
                const auto& button = buttons[_fingers.index(buttons.size())];
                const std::string name = button->name();
                if (!_engine.stage().tap(*button)) continue;
                // The beginning of this text is what the log sink looks for when it keeps the
                // trail of recent actions.
                logInfo("pressed: " + name);
                break;
            }
        }
        // In three of ten cases the next tap follows without a frame between, as with an impatient
        // player; otherwise up to two seconds pass.
        play(_fingers.chance(0.3) ? 0 : 2 * _fingers.next());
    }
}

// The hit may be a part of the object, such as its label, and that counts as reaching it.
static bool isReachable(const DisplayObject& object, Stage& stage) {
    return object.contains(stage.hitTest(object.localToGlobal(object.ownBounds().center())));
}

// Finds the way from whatever the random taps have opened back to a free spin button. Rounds count
// only while the machine isn't busy: up to 40 with a machine and 4 without, so long free spins
// don't use them up. The time limit of 15 minutes of game time holds for both.
void Player::comeBack() {
    // The wheel can't be closed before its answer has come, perhaps forty seconds late, and it has stopped.
    constexpr int FEW = 4, MANY = 40;
    _answering = true;
    bool wasFree = false; // asked twice, because the last touch may still open a screen
    const auto isBusy = [] { return Qel::slotGame() && Qel::slotGame()->isBusy(); };
    const double end = _engine.timers().now() + 900'000;
    // a busy machine comes to rest by itself, perhaps after many free spins
    for (int menus = 0; menus < (Qel::slotGame() ? MANY : FEW); menus += !isBusy()) {
        if (_engine.timers().now() > end) break;
        std::vector<const char*> buttons{"closeButton", "stopButton"};
        // the wheel has a spin button of its own, and stays open until all bought turns are played
        const bool isAtWheel = Qel::contextManager().hasContext(ContextName::ROTARY_TABLE_BONUS);
        if (isAtWheel) buttons.push_back("spinButton");
        for (const char* name : buttons) {
            DisplayObject* button = find(_engine.stage(), name);
            if (button && _engine.stage().tap(*button)) play(1);
        }
        // from there the key would lead into the lobby
        const bool isAtMachine = Qel::slotGame() && !isAtWheel;
        DisplayObject* spinButton = isAtMachine ? find(_engine.stage(), "spinButton") : nullptr;
        const bool isClear = spinButton && isReachable(*spinButton, _engine.stage());
        // a celebration that has just begun doesn't cover the button yet
        const bool isFree = isClear && !isBusy();
        // The button must be free in two rounds in a row, about a second apart or more.
        if (isFree && wasFree) return;
        wasFree = isFree;
        // if nothing else is open, the game asks whether to leave, and the answer is "NO"
        if (!isClear) _platform.window->push({.kind = Input::Kind::back});
        play(1);
    }
    // Without a machine the end of the rounds is no error, and the method simply returns.
    if (Qel::slotGame()) throw std::runtime_error("no way leads back to the machine; there is " + whatIsOpen());
}

double Player::coinsClient() const { return Qel::userData().coin; }

// Changes the jackpots of the open machine or room in the server's database. A room has several,
// numbered from 1, and a machine has one. The stored entry is read first, so that its other fields
// survive.
void Player::ripenJackpots() {
    SlotSetting room(casino().rules, Qel::gameManager().slotSetting()->id());
    // an average bet far below 0 lets the jackpot of a single machine stay that small
    if (!room.isRoom())
        casino().database.put("jackpot", fmt::format("{}.usual", room.id()), Value::object({{"usual", -1e6}}));
    for (int place = 1; place <= (room.isRoom() ? server::Jackpot::countOf(room) : 1); ++place) {
        const std::string key = server::Jackpot::keyOf(room, place);
        Value jackpot = casino().database.get("jackpot", key);
        jackpot.set("jp", room.isRoom() ? 10'000 : 100);
        jackpot.set("at", casino().now()); // or the invented players would win it first
        casino().database.put("jackpot", key, jackpot);
    }
}

// Reads the server's record, while coinsClient() gives the figure that the game shows. The two may
// differ until the server has carried out all commands.
double Player::coinsServer() { return _server.casino().record(Qel::userData().uid()).get<double>("coin"); }

// Saves a picture every half second, numbered from 001, until the machine is idle; if it is idle
// at the start, there are none. The limit of 2000 pictures is 1000 seconds of game time.
void Player::film(const std::string& name) {
    constexpr double STEP = 0.5, READ = 6; // seconds between pictures, and until a window is answered
    constexpr int LONGEST = 2000;
    _answering = false;
    const PopUpCommand* seen = nullptr;
    double since = 0;
    for (int number = 1; !idle(); ++number) {
        if (number > LONGEST) throw std::runtime_error("the film doesn't end; there is " + whatIsOpen());
        play(STEP);
        save(fmt::format("{}{:03}.png", name, number));
        const PopUpCommand* window = Qel::popupManager().current();
        // Measures how long the same window has been in front. A new one starts at 0 and is
        // answered 12 pictures later, after 6 seconds. No window at all counts as the same one
        // too, so alerts and the quest screen also get their answer about every six seconds.
        since = std::exchange(seen, window) == window ? since + STEP : 0;
        if (since >= READ) answerWindows(), since = 0;
    }
}

void Player::save(const std::string& file) {
    auto png = encodePng(_engine.screenshot());
    if (!png) throw std::runtime_error(png.error());
    // The flush writes the data out before the test, so a full disk is noticed as well as a file
    // that couldn't be opened.
    if (!(std::ofstream(file, std::ios::binary) << *png).flush())
        throw std::runtime_error("the picture can't be written: " + file);
}

}
