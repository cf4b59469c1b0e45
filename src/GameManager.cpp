/*
 * Moves the player between the lobby and the machines in a chain of asynchronous steps: begin()
 * covers the old screen, load() disposes of it and fetches bundles, enter() waits for the server,
 * open() shows the new screen and finish() fades the loading screen. Each step puts its listeners
 * into _move and ends them before the next step starts, so one step at a time can continue the
 * move. The chosen machine travels through _slotId, _mode and _slotSetting, which later callbacks
 * read. A step that fails ends the chain with a refresh message.
 */
#include "GameManager.h"

#include "Board.h"
#include "ExternalAPI.h"
#include "Qel.h"
#include "SNSData.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "app/AnalyticsEvent.h"
#include "app/StoreManager.h"
#include "base/Guard.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/contexts/BundleLoaderContext.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "resource/PreferencesSetting.h"
#include "services/QuestManager.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/LoadingContext.h"
#include "views/scene/contexts/casino/lobby/MainLobby.h"
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

const std::vector<std::string> GameManager::GAME_FONTS = {"hobostd",
                                                          "button_font",
                                                          "verdanaFont",
                                                          "coin_font",
                                                          "charlemagne_std",
                                                          "charlemagne_std_72",
                                                          "charlemagne_std_72_bold",
                                                          "new_verdana",
                                                          "cambria",
                                                          "trade_winds",
                                                          "time_new_roman",
                                                          "ui_common::coinFont",
                                                          "font_calibri(all)"};

namespace {

/// The kinds of machines, each with the bundle that its machines share. If a machine is in several lists, the
/// first list decides.
struct Mode {
    // The word is at once the type asked of the slot lists, the key of the hall in the lobby
    // reply, the lobby's tab and the value of schedule().
    const char *word, *bundle;
};
constexpr Mode MODES[] = {{"online", "bundle/slots/online_slots.bundle"},
                          {"quest", "bundle/slots/quest_slots.bundle"},
                          {"vip", "bundle/slots/vip_slots.bundle"},
                          {"classic", "bundle/slots/online_slots.bundle"}};

const Mode* modeOf(int slotId) {
    for (const Mode& mode : MODES) {
        if (Qel::services().slots().isType(slotId, mode.word)) return &mode;
    }
    return nullptr;
}

/// Ids of the machines in which free spins or a bonus game wait for the player.
void takeUnfinished(const Value& halls) {
    std::set<int>& unfinished = Qel::userData().unfinishedSlots;
    unfinished.clear();
    for (const auto& [hall, machines] : halls.entries())
        for (const auto& [id, status] : machines.entries())
            if (truthy(status["unfinished"])) unfinished.insert(toInt32(id));
}

Value gameFonts() {
    Value names = Value::list();
    for (const std::string& font : GameManager::GAME_FONTS) names.push(font);
    return names;
}

}

// reset() runs here already, so the store manager and ExternalAPI have to be reachable through Qel
// before this object is made; the UI manager may still be missing.
GameManager::GameManager() : _move(Qel::scheduler()) { reset(); }
GameManager::~GameManager() = default;

void GameManager::setSlotSetting(Ref<SlotSetting> machine) { _slotSetting = std::move(machine); }

std::string GameManager::getSlotMode() const {
    const Mode* mode = modeOf(_slotId);
    return mode ? mode->word : "lobby";
}

void GameManager::endSession() {
    _move.end();
    _isEnding = true;
}

void GameManager::reset() {
    _move.end();
    _isMoving = _isEnding = false;
    _firstLoad = true;
    _schedule = "start";
    _slotId = 0;
    _mode = -1;
    _slotSetting = nullptr;
    _lobbyData = {};
    Qel::storeManager().reset();
    Qel::externalAPI().reset();
    if (Qel::uiManager()) Qel::uiManager()->unregisterBitmapFontByNames(gameFonts());
    if (_board) std::exchange(_board, {})->disconnect();
}

void GameManager::startGame() {
    Qel::slotManager().registerSlots();
    Qel::externalAPI().initAd();
    // This only queues the bundle: it is fetched when the first load() calls startLoadData(),
    // together with the bundles of that lobby or machine.
    loadingBar().addLoadData("main", std::string(Qel::LOAD_PATH) + "bundle/main.bundle");
    if (Qel::userData().enterSlot == 0) return loadCasinoLobby();
    // the session goes on in the machine in which the last one has ended, without the lobby in between
    enterLobby();
}

// Checks once a frame. isMoving() is no substitute, because finish() clears it a second before the
// loading screen closes.
Script GameManager::untilSeen() const {
    while (Qel::contextManager().isShown(ContextName::LOADING_BAR)) co_await nextFrame();
}

// --- to the lobby

void GameManager::loadCasinoLobby() {
    if (_isEnding) return; // the player was just leaving a machine
    _slotSetting = nullptr;
    _schedule = "lobby";
    begin("loadlobby", "image/lobby/load_lobbybg.jpg?v=1");
    loadingBar().addLoadData("lobby", std::string(Qel::LOAD_PATH) + "bundle/casino.bundle");
    load("loadlobby", [this] {
        firstLoad();
        Qel::soundManager().stop(SoundName::LOADING);
        appendSlotResources();
        enterLobby();
    });
}

void GameManager::enterLobby() {
    enter("enterlobby", Qel::conn().enterLobbyService().send(), ServiceEvent::ENTER_LOBBY_RESULT,
          [this](const Value& reply) {
              _lobbyData = reply;
              takeUnfinished(reply);
              // Taken and cleared in one step, so the machine is entered once. With enterSlot 12,
              // this reply leads to loadSlot(12) and the next one to the lobby. If no slot list
              // has machine 12, loadSlot() falls back to loadCasinoLobby(), which then finds 0
              // here and ends in the lobby instead of circling.
              const int machine = std::exchange(Qel::userData().enterSlot, 0);
              if (machine != 0)
                  loadSlot(machine);
              else
                  openLobby();
          });
}

void GameManager::openLobby() {
    std::vector<std::string> tabs;
    for (const Mode& mode : MODES) {
        if (!_lobbyData[mode.word].isNone()) tabs.push_back(mode.word);
    }
    open("openlobby", ContextName::LOBBY, make<MainLobby>(tabs, _lobbyData));
}

// --- to a machine

void GameManager::loadSlot(int slotId, int mode) {
    if (_isEnding) return;
    // With id 0 both stored values stay and the mode argument is ignored: after loadSlot(7, 2),
    // loadSlot(0, 3) opens machine 7 in mode 2 again.
    if (slotId != 0) {
        _slotId = slotId;
        _mode = mode;
    }
    const Mode* kind = modeOf(_slotId);
    if (!kind) {
        // the server can name a machine that this content pack lacks
        logError(fmt::format("not found slot id in slotlist: {}", _slotId));
        // Forgets the id, so that a later loadSlot(0) doesn't try the same missing machine again.
        _slotId = 0;
        return loadCasinoLobby();
    }
    _schedule = kind->word;
    _slotSetting = make<SlotSetting>(Qel::services(), _slotId);
    // Settles -1 before the move starts, because the request to the server and the new screen both
    // receive _mode.
    if (_mode == -1) _mode = _slotSetting->mode();
    Qel::snsData().setSlot(_slotSetting);
    begin("loadslot", _slotSetting->background());
    loadingBar().addLoadData("slots", std::string(Qel::LOAD_PATH) + kind->bundle);
    loadingBar().addLoadData(_slotSetting->name(), Qel::LOAD_PATH + _slotSetting->bunlde(),
                             _slotSetting->slotPath());
    load("loadslot", [this] {
        firstLoad();
        // The function looks for the open machine when it is called, because the new machine's
        // screen doesn't exist yet at this point. It answers false while there is none.
        Qel::conn().spinService().setSlotSetting(_slotSetting, [] {
            const ISlotGame* machine = Qel::slotGame();
            return machine && machine->isFreeSpin();
        });
        enter("enterslot", Qel::conn().enterSlotService().send(_slotId, _mode), ServiceEvent::ENTER_SLOT_RESULT,
              [this](const Value& reply) { openSlot(reply); });
    });
}

void GameManager::openSlot(const Value& reply) {
    Qel::soundManager().stop(SoundName::LOADING);
    appendSlotResources();
    if (_slotSetting->isQuest() && reply.has("quest")) Qel::userData().updateQuest(reply["quest"]);
    // A machine without a registered screen gives an empty factory; open() then receives null and
    // reports the step as failed.
    const SlotManager::ScreenFactory& screen = Qel::slotManager().getSlotClass(_slotId);
    open("openslot", ContextName::SLOT_GAME, screen ? screen() : Ref<Context>(),
         Value::object({{"mode", _mode}, {"data", reply}}));
}

// --- steps of every move

BundleLoaderContext& GameManager::loadingBar() {
    ContextManager& contexts = Qel::contextManager();
    // Made on demand, because the end of a session disposes of the contexts and the next move
    // needs the loading screen again. Callers fetch it each time and don't keep the reference.
    if (!contexts.hasContext(ContextName::LOADING_BAR))
        contexts.addContext(ContextName::LOADING_BAR, make<BundleLoaderContext>(make<LoadingContext>(), 0.3));
    return *contexts.getContext<BundleLoaderContext>(ContextName::LOADING_BAR);
}

void GameManager::begin(const char* step, const std::string& background) {
    _move.end();
    _isMoving = true;
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, step);
    if (_board) _board->makeWay();
    MenuScreens::closeAll(); // else the next screen's top bar would cover their close buttons
    // popups wait until the player sees the next screen
    Qel::popupManager().setPause(true);
    loadingBar().getContext<LoadingContext>("loading")->setBackground(background);
    Qel::contextManager().open(ContextName::LOADING_BAR);
}

void GameManager::load(const char* step, std::function<void()> onLoaded) {
    // Both outcomes are listened for before releaseOld() is called, since loading starts inside
    // that call if no old screen has to close.
    _move.on(loadingBar(), "complete", [this, step, onLoaded = std::move(onLoaded)](Event&) {
        // Copied, because _move.end() removes the listener that holds onLoaded, and the callback
        // is still needed to begin the next step.
        auto next = onLoaded;
        _move.end();
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, step);
        // the next step throws if the content is inconsistent, for example if a machine has no pay table
        if (!guarded(next)) fail(step);
    });
    _move.on(loadingBar(), "fatalError", [this, step](Event&) { fail(step); });
    releaseOld([this] { loadingBar().startLoadData(); });
}

/// Ends the move with a message. The loading screen stays open behind it, because no other screen is there.
void GameManager::fail(const char* step) {
    // Also drops listeners that a throwing step had registered before it threw. _isMoving stays
    // true, so isMoving() goes on reporting a move until another one finishes or reset() runs.
    _move.end();
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, step);
    Qel::showRefreshMessage(Qel::getString(1400));
}

/// Disposes of the screens that the player leaves, and frees their resources.
void GameManager::releaseOld(std::function<void()> onReleased) {
    ContextManager& contexts = Qel::contextManager();
    // Counts the screens still closing, plus one for this function itself. With the lobby and the
    // collections open it rises to 3, their two events bring it to 1, and the last line brings it
    // to 0. Without the extra one, a screen that closes inside dispose() would start the loading
    // while others are still to be disposed of.
    auto waiting = std::make_shared<int>(1);
    auto released = [waiting, onReleased = std::move(onReleased)] {
        if (--*waiting > 0) return;
        // Runs after the last screen has gone, because a screen may use its resources until then.
        for (const char* table : {"slots_resource", "language_slots_resource"}) Qel::unload(table, false, true);
        for (const char* bundle : {"lobby", "slots"}) Qel::unload(bundle);
        onReleased();
    };
    // a machine has further screens beside SLOT_GAME; JACKPOT_COLLECTIONS may be open in place of any screen
    for (const char* name :
         {ContextName::LOBBY, ContextName::PAYTABLE, ContextName::BONUS_GAME, ContextName::BACKGROUND,
          ContextName::SLOT_GAME, ContextName::JACKPOT_COLLECTIONS}) {
        auto* screen = contexts.getContext<Context>(name);
        // a machine that the player leaves by its own button is disposed of already
        if (!screen || screen->isDisposed()) continue;
        // Counted and listened for before dispose(), because the event may come during that call.
        ++*waiting;
        _move.on(*screen, UIEvent::DISPOSE_COMPLETED, [released](Event&) { released(); });
        contexts.dispose(name);
    }
    released();
}

/// Runs once in a session, after the tables are loaded.
void GameManager::firstLoad() {
    // Both loads call this, as a session can begin in the lobby or in a machine; the first call
    // clears the flag and reset() sets it for the next session.
    if (!std::exchange(_firstLoad, false)) return;
    Qel::uiManager()->registerBitmapFontByNames(gameFonts());
    Qel::questManager().init();
    if (!_board) _board = make<Board>();
    if (Qel::preferences().announcement() && !_board->isConnected()) _board->connect();
}

// Has to follow a finished load, because releaseOld() unloads both tables before each load.
void GameManager::appendSlotResources() {
    for (const char* table : {"slots_resource", "language_slots_resource"})
        ORVO::resourceManager().appendResourceUrl(Qel::getData(table));
}

void GameManager::enter(const char* step, Service& service, const char* event,
                        std::function<void(const Value&)> onEntered) {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, step);
    // The callers' send() runs before this, while the arguments are evaluated, so the answer must
    // not arrive inside send(), or this listener would miss it. The event has to be a
    // ServiceEvent, as the cast below doesn't check it.
    _move.on(service, event, [this, step, onEntered = std::move(onEntered)](Event& answer) {
        auto next = onEntered;
        _move.end();
        const auto& result = static_cast<ServiceEvent&>(answer);
        AnalyticsEvent::send(
            result.error() == 0 ? AnalyticsEvent::PROGRESS_COMPLETE : AnalyticsEvent::PROGRESS_FAIL, step);
        if (result.error() != 0)
            Qel::showRefreshMessage(Qel::getStringAndCombine(4, {result.error()}));
        else if (!guarded([&] { next(result.data()); }))
            fail(step);
    });
}

void GameManager::open(const char* step, const char* name, Ref<Context> screen, const Value& args) {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, step);
    if (!screen) return fail(step);
    // Registered before the screen is opened, because it may finish or fail within that call.
    _move.on(*screen, UIEvent::OPEN_COMPLETED, [this, step](Event&) {
        _move.end();
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, step);
        finish();
    });
    // without this, the loading screen would stay for ever if a layout can't be built
    _move.on(*screen, IContext::STEP_FAILED, [this, step](Event&) { fail(step); });
    Qel::contextManager().addContext(name, screen);
    Qel::contextManager().open(name, args);
}

void GameManager::finish() {
    // The move is over before the fade, so a new one can begin during that second; its begin()
    // ends _move, and this fade no longer closes the loading screen beneath it.
    _isMoving = false;
    _move.tween(loadingBar().root(), {{"alpha", 0}}, {.seconds = 1, .onComplete = [] {
                                                          Qel::contextManager().close(ContextName::LOADING_BAR);
                                                          Qel::popupManager().setPause(false);
                                                          Qel::storeManager().connect();
                                                      }});
}

}
