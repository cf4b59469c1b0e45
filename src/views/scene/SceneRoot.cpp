/*
 * Leads the game from its first frame to the login and redeems waiting gifts later on. Control
 * passes through a chain of callbacks: startup, the server's status, the first bundle, then the
 * last login or the login screen. A new start enters the chain again at the server check. Failures
 * on the way end in alerts that lead out of the game, and one flag keeps connection alerts from
 * piling up. Gifts are sent one at a time, and each step is certain to go on just once, whether
 * through an answer, an error or a timeout.
 */
#include "views/scene/SceneRoot.h"

#include "Application.h"
#include "ExternalAPI.h"
#include "GameManager.h"
#include "LoginGame.h"
#include "Qel.h"
#include "app/AnalyticsEvent.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "events/ServiceEvent.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Shapes.h"
#include "views/scene/Celebrations.h"
#include "views/scene/RootCommands.h"
#include "views/scene/contexts/LoginContext.h"

namespace dunmire {

namespace {

constexpr const char* DEFAULT_FONTS[] = {"arial"};

// Writes a waiting time in words, rounded up to full minutes and never below one. 3661 seconds
// become 62 minutes and so "1 hour and 2 minutes"; 7200 give "2 hours", without a part for the
// minutes; 0 gives "1 minute".
std::string remaining(int seconds) {
    const auto count = [](int number, const char* unit) {
        return fmt::format("{} {}{}", number, unit, number == 1 ? "" : "s");
    };
    const int all = std::max(1, (seconds + 59) / 60), hours = all / 60, minutes = all % 60;
    if (hours == 0) return count(minutes, "minute");
    return count(hours, "hour") + (minutes > 0 ? " and " + count(minutes, "minute") : "");
}

}

// The scope works on the scheduler that RootCommands::restart purges.
SceneRoot::SceneRoot() : _alive(Qel::scheduler()) {}
SceneRoot::~SceneRoot() = default;

void SceneRoot::start() {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "initialize");
    // Made ahead of startup, so the commands from its constructor are on the console early; those
    // that need the game's parts follow in initialize.
    _commands = make<RootCommands>(*this);
    // Startup runs from the scheduler and not inside this call, so the caller gets control back
    // first.
    _alive.after(0.01, [this] { initialize(); });
}

void SceneRoot::initialize() {
    Qel::application().startup();
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "initialize");
    _commands->initialize();
    // Its constructor subscribes to the user data and the event bus, so it comes after startup.
    _celebrations = make<Celebrations>();
    Qel::setBackButton(0, false, [this] { confirmExitApp(); });
    checkServerStatus();
    // A resource that fails at any later time counts as a lost connection, too. If the preloader
    // reports the same failure, endWithAlert lets only one alert through.
    ORVO::resourceManager().onFailed = [this](const std::string&) { net_onError_Alert(); };
    // Called once by hand, because the listener below runs only when the size changes.
    fitScreen();
    stage()->on(SceneEvent::RESIZE, this, &SceneRoot::fitScreen);
    Qel::eventBus().on(ServiceEvent::QUERY_USER_NAME, this, &SceneRoot::bus_onUserName);
    Qel::eventBus().on(ServiceEvent::QUERY_USER_ICON, this, &SceneRoot::bus_onUserIcon);
}

void SceneRoot::bus_onUserName(Event& event) { Qel::externalAPI().setUserName(event.data()); }
void SceneRoot::bus_onUserIcon(Event& event) { Qel::externalAPI().setUserIcon(event.data()); }

// selectLogin registers this list and a new start unregisters it, so both have to take it from
// here.
Value SceneRoot::defaultFonts() {
    Value fonts = Value::list();
    for (const char* font : DEFAULT_FONTS) fonts.push(font);
    return fonts;
}

void SceneRoot::fitScreen() {
    Engine& engine = Qel::application().engine;
    // A window that refuses immersive mode is only logged; the layout below goes on with the size
    // it has.
    if (const std::string error = engine.platform().window->setImmersive(true); !error.empty())
        logError("fullscreen erro :" + error);
    const float width = engine.nativeStage().stageWidth(), height = engine.nativeStage().stageHeight();
    // the stage fills the window; its layers keep the proportions
    engine.stage().setViewPort({0, 0, width, height});
    Qel::uiManager()->scaleToFitStage(Point{width, height});
    // The contexts are aligned after the layers have their new scale.
    Qel::contextManager().align();
    const Rect& port = engine.stage().viewPort();
    Console::println(fmt::format("resolution = {},{} scaleTo x: {}, y:{}, width: {}, height: {}", width, height,
                                 port.x, port.y, port.width, port.height));
}

void SceneRoot::confirmExitApp() {
    Qel::showAlert("Message", "Are you sure you want to exit Dunmire Slots?",
                   {.first = "YES", .onFirst = [] { Qel::externalAPI().exitApp(); }, .second = "NO"});
}

/// Several services may report a lost connection at once, but only one alert opens.
void SceneRoot::net_onError_Alert() {
    static constexpr const char* MESSAGE = "Connection error! You have lost connection, please check your "
                                           "internet connection and restart the app again.";
    // Later reports end here, so the analytics receive one event for an alert and not one for each
    // service.
    if (!endWithAlert("Error", MESSAGE)) return;
    AnalyticsEvent::send(AnalyticsEvent::ANALYTICS_ERROR, "netError", MESSAGE);
}

void SceneRoot::conn_onReplaced() {
    endWithAlert(
        "You're playing elsewhere",
        "You've signed in to this account in another window or on another device, so the game ends here. "
        "Your coins are safe.");
}

/// Shows an alert that ends the game. Returns false if such an alert is open already.
bool SceneRoot::endWithAlert(const char* title, const char* text) {
    // Reads the flag and sets it in one step. The alert about playing elsewhere shares it, so the
    // loss of connection that follows opens no second alert.
    if (std::exchange(_connectionAlert, true)) return false;
    Qel::showAlert(title, text, {.first = "Exit", .onFirst = [this] {
                                     _connectionAlert = false;
                                     Qel::externalAPI().exitApp();
                                 }});
    // The flag is set by now, so an error caused by this disconnect shows nothing more.
    Qel::conn().disconnect();
    return true;
}

// --- may it play?

void SceneRoot::checkServerStatus() {
    // Set at each check and before the request goes out, because a new start has cleared onError.
    Qel::conn().onError = [this](const std::string&) { net_onError_Alert(); };
    Qel::conn().onReplaced = [this] { conn_onReplaced(); };
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "checkServerStatus");
    const Value admin = Qel::parameters()["admin"];
    // A truthy "admin" parameter is sent in place of the version number.
    Service& service =
        Qel::conn().checkServerStatusService().send(truthy(admin) ? toText(admin) : Qel::versionNumber());
    // The listener is added after the request was sent, so this relies on the answer arriving
    // later than this call.
    service.on(ServiceEvent::SERVER_STATUS, this, &SceneRoot::service_onServerStatus);
}

void SceneRoot::service_onServerStatus(ServiceEvent& event) {
    // A new start runs the check again; with the old listener still there, one answer would start
    // two preloads.
    event.target()->off(ServiceEvent::SERVER_STATUS, this, &SceneRoot::service_onServerStatus);
    if (event.error() == 0) {
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "checkServerStatus");
        return preload();
    }
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, "checkServerStatus", event.error());
    auto exit = [] { Qel::externalAPI().exitApp(); };
    switch (event.error()) {
    // The event's data is the time left in seconds: 5400 reads as "1 hour and 30 minutes".
    case 2001:
        return Qel::showAlert("Server Announcement",
                              "We're working on the game right now. It should be back in " +
                                  remaining(toInt32(event.data())) + ".",
                              {.first = "OK", .onFirst = exit});
    case 2002:
        return Qel::showAlert("Update Needed", "New update available in Google Play!\nUpdate Now.",
                              {.first = "Download", .onFirst = [exit] {
                                   Qel::application().native.pages->open("Google Play",
                                                                         Qel::settings().storeUrl(), exit);
                               }});
    // The text names code 2000 for all other errors; the actual code goes only to the analytics
    // event above.
    default:
        return Qel::showAlert("Message", "Something went wrong (code 2000).\n\nPlease restart the game.",
                              {.first = "OK", .onFirst = exit});
    }
}

// --- the first bundle

void SceneRoot::preload() {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "preload");
    _progress = make<ProgressBar>(make<Quad>(500, 5, 0x00FF00), make<Quad>(500, 5, 0x555555));
    _progress->setName("progress");
    _progress->setPosition(230, 315);
    Qel::uiManager()->topLayer().add(_progress);

    // the time in the address keeps caches from sending an old copy
    const double now = Qel::application().engine.platform().device->wallClock();
    _preloader = ORVO::resourceManager().load(
        "preload", fmt::format("{}bundle/preload.bundle?t={}", Qel::LOAD_PATH, numberText(std::floor(now))));
    // endPreload has to take off just these three listeners.
    _preloader->on("complete", this, &SceneRoot::preloader_onComplete);
    _preloader->on("error", this, &SceneRoot::preloader_onError);
    _preloader->on("progress", this, &SceneRoot::preloader_onProgress);
}

void SceneRoot::preloader_onProgress(ProgressEvent& event) {
    // A total of 0 gives no ratio, so the bar then stays where it is.
    if (event.total > 0) _progress->setValue(event.loaded / event.total);
}

void SceneRoot::endPreload() {
    // The local reference keeps the loader alive while its listeners are taken off, even though
    // this runs inside one of its own events. The member is empty from here on.
    Ref<ResourceLoader> loader = std::exchange(_preloader, nullptr);
    loader->off("complete", this, &SceneRoot::preloader_onComplete);
    loader->off("error", this, &SceneRoot::preloader_onError);
    loader->off("progress", this, &SceneRoot::preloader_onProgress);
}

void SceneRoot::preloader_onError() {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, "preload");
    endPreload();
    // The progress bar stays behind the alert, which offers only the exit.
    net_onError_Alert();
}

void SceneRoot::preloader_onComplete() {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "preload");
    endPreload();
    std::exchange(_progress, nullptr)->dispose();
    selectLogin();
}

void SceneRoot::selectLogin() {
    // Runs after the preload, because these fonts come with the first bundle.
    Qel::uiManager()->registerBitmapFontByNames(defaultFonts());
    for (const char* table : {"language_resource", "resource"})
        ORVO::resourceManager().appendResourceUrl(Qel::getData(table));

    // A reference into the application, so the assignment replaces the login of an earlier
    // session.
    Ref<LoginGame>& login = Qel::application().loginGame;
    login = make<LoginGame>();
    // Players who can use their last login never see the login screen.
    if (login->useLastLogin()) return;
    Qel::contextManager().addContext(ContextName::LOGIN, make<LoginContext>(*login));
    Qel::contextManager().open(ContextName::LOGIN);
}

// --- gifts

void SceneRoot::showFanGift(std::function<void()> onComplete) {
    logInfo(" fanGift ");
    // The pointer to a member picks the list of tokens, so one function serves all three kinds of
    // gift.
    redeem(Qel::conn().fanGiftService(), &SNSData::fanGift, std::move(onComplete));
}

void SceneRoot::showShareGift(std::function<void()> onComplete) {
    logInfo(" shareGift ");
    redeem(Qel::conn().shareGiftService(), &SNSData::shareGift, std::move(onComplete));
}

void SceneRoot::showNotificationGift(std::function<void()> onComplete) {
    logInfo(" notificationGift ");
    redeem(Qel::conn().notificationGiftService(), &SNSData::notification_gift, std::move(onComplete));
}

/// Redeems all gifts of a kind, one after the other.
template <typename GiftService>
void SceneRoot::redeem(GiftService& service, SNSData::Tokens SNSData::* kind,
                       std::function<void()> onComplete) {
    SNSData::Tokens& waiting = Qel::snsData().*kind;
    // Ends the chain. With two tokens, redeem runs three times: it sends the first, sends the
    // second, then finds the list empty and calls back. With none, it calls back at once.
    if (waiting.empty()) {
        if (onComplete) onComplete();
        return;
    }
    const std::string token = waiting.front();
    // Removed before it is sent, so no token goes out twice, even if its answer fails or another
    // call works on the same list.
    waiting.erase(waiting.begin());
    // The answer may come after the root is gone, so the lambda holds only a weak reference and
    // then lets the chain end.
    await(service.send(token), [self = WeakRef<SceneRoot>(this), &service, kind, onComplete] {
        if (self) self->redeem(service, kind, onComplete);
    });
}

void SceneRoot::await(Service& service, std::function<void()> onComplete) {
    // Copies of goOn share one stored function. Whichever path comes first takes it out and
    // schedules it half a second later; the others find it empty and do nothing.
    auto goOn = [waiting = std::make_shared<std::function<void()>>(std::move(onComplete))] {
        if (auto next = std::exchange(*waiting, nullptr)) Qel::scheduler().after(0.5, next);
    };
    service.onAnswer([goOn, &service](int error, const Value& reply) {
        const double coins = std::trunc(toNumber(reply));
        // Fractions are cut off, so 0.9 coins open no gift window and the chain goes on directly.
        if (error == 0) return coins > 0 ? Qel::showGift(coins, goOn) : goOn();
        // the service shows the error, and dispatches QUERY_GIFT_ERROR when the player has read it
        service.once(ServiceEvent::QUERY_GIFT_ERROR, [goOn](Event&) { goOn(); });
    });
    // The third way on, for when neither an answer nor a known error arrives.
    _alive.run(goOnAnyway(goOn));
}

/// Lets the game go on after a while, because the service does not report errors that it doesn't know. The next
/// window must not open while the player still looks at the gift. A late answer counts, too.
Script SceneRoot::goOnAnyway(std::function<void()> goOn) {
    // The script keeps its own copy of goOn, because await has returned long before the wait is
    // over. While a window covers the game, it looks again every second.
    co_await seconds(10);
    while (Qel::isCovered()) co_await seconds(1);
    goOn();
}

}
