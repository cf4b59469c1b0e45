/*
 * Connects events of the whole program to the services that answer them. The constructor registers
 * the listeners and console commands, initialises the application, starts the cloud service and
 * sets up notifications; afterwards the work runs from callbacks. The device's token and a
 * signed-in player can come in either order, so push_onReport() and bus_onUserData() can both send
 * the token. Corner taps and a key combination lead to toggleConsole(), and console_onToggle()
 * then masks the game.
 */
#include "UtilityProcess.h"

#include "Application.h"
#include "InvokeParameterProcess.h"
#include "SoundManager.h"
#include "base/Json.h"
#include "base/Loose.h"
#include "base/Redact.h"
#include "bridges/Analytics.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/DeveloperConsole.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

UtilityProcess::UtilityProcess(Application& application)
    : _application(application), _alive(application.scheduler()) {
    Engine& engine = application.engine;
    engine.platform().window->setKeepAwake(true);
    engine.on(SceneEvent::ACTIVATE, this, &UtilityProcess::application_onActivate);
    engine.on(SceneEvent::DEACTIVATE, this, &UtilityProcess::application_onDeactivate);
    Console::registerCommand("showStat",
                             [&engine] { engine.setStatisticsVisible(!engine.statisticsVisible()); });
    Console::registerCommand("hideLog", toggleConsole);
    application.runtime.console->onToggle = [this](bool visible) { console_onToggle(visible); };

    application.initialize();
    startCloud();
    _analytics = make<Analytics>(*application.native.analytics);

    for (const Value& corner : application.settings["consoleTaps"].items()) _hotKey.push_back(corner.integer());
    for (Stage* stage : {&engine.stage(), &engine.nativeStage()})
        stage->on(SceneEvent::TOUCH, this, &UtilityProcess::stage_onTouch);
    engine.nativeStage().on(SceneEvent::KEY_UP, this, &UtilityProcess::stage_onKeyUp);

    setupPush();
    application.eventBus().on(ServiceEvent::QUERY_USER_DATA, this, &UtilityProcess::bus_onUserData);
}

// The console belongs to the application's runtime, and its callback holds the bare address of
// this object.
UtilityProcess::~UtilityProcess() { _application.runtime.console->onToggle = nullptr; }

// --- into the background and back

void UtilityProcess::application_onDeactivate() {
    Console::println("device onDeactivate");
    if (_application.soundManager) _application.soundManager->pauseAll();
    _application.engine.stop(true);
    if (ORVO::started()) ORVO::uiManager().setPause(true);
}

void UtilityProcess::application_onActivate() {
    Console::println("device onActive");
    if (_application.soundManager) _application.soundManager->resumeAll();
    _application.engine.start();
    // The UI manager is used only once ORVO has started; until then the return ends here, without
    // FIT_SCREEN.
    if (!ORVO::started()) return;
    ORVO::uiManager().setPause(false);
    Console::callCommand(CommandName::FIT_SCREEN);
}

// --- the cloud service and its notifications

void UtilityProcess::startCloud() {
    CloudApplication& cloud = *_application.native.cloud;
    if (!cloud.supported()) return;
    // The argument of this log line is what initialises the service, so the call must stay even if
    // the message goes.
    Console::println(fmt::format("Firebase init success = {}", cloud.initialise()));
    if (!cloud.hasOptions()) Console::println("No Firebase options");
}

void UtilityProcess::setupPush() {
    PushService& push = *_application.native.push;
    if (!push.supported()) return Console::println("Config file is not found!");
    Console::println("setup FCM");
    // The report callback is set before the device registers, because the token comes back through
    // it.
    push.setUp(push.supports("apns") ? "apns" : "fcm", [this](const auto& report) { push_onReport(report); });
    switch (push.authorisation()) {
    case PushService::Authorisation::authorised: return push.registerDevice();
    case PushService::Authorisation::notDetermined: return push.requestAuthorisation();
    case PushService::Authorisation::denied:
        return Console::println("user reject notifications", LogType::INFO);
    }
}

void UtilityProcess::push_onReport(const PushService::Report& report) {
    using Kind = PushService::Report::Kind;
    const std::string state = fmt::format("state={} startup={}", report.state, report.startup);
    switch (report.kind) {
    case Kind::received:
    case Kind::selected:
        Console::println(fmt::format("FCM Notification: [{}] {}",
                                     report.kind == Kind::received ? "received" : "selected", state));
        return takePayload(report.text, true);
    case Kind::action:
        Console::println(fmt::format("FCM Action: [action] identifier={} {}", report.id, state));
        return takePayload(report.text, false);
    case Kind::groupSelected:
        Console::println(fmt::format("FCM Group Selected: [group] groupKey={} {}", report.id, state));
        // The notifications of a group are handled one by one in the given order; one without
        // "data" adds no start parameters.
        for (const std::string& payload : report.group) takePayload(payload, false);
        return;
    case Kind::registrationStarted: return Console::println("FCM Registration started");
    case Kind::registrationChanged: return Console::println("FCM Registration id has changed");
    case Kind::registrationFailed: return Console::println("FCM Registration failed");
    case Kind::registrationError: return Console::println("FCM Registration error: " + report.text);
    case Kind::registered:
        Console::println("FCM Registration succeeded");
        Console::println("FCM subscribeToTopic");
        for (const char* topic : {"news", "ios"}) _application.native.push->subscribe(topic);
        // The token is kept even if it is sent now, since bus_onUserData() sends it again for a
        // player who signs in later.
        _fcmToken = report.text;
        if (!_application.userData->token().empty()) _application.conn->fcmTokenService().send(_fcmToken);
        return;
    }
}

/// Takes start parameters from a notification: its "data", or the whole notification if `whole` is set and it
/// has no "data".
void UtilityProcess::takePayload(const std::string& text, bool whole) {
    auto payload = parseJson(text);
    if (!payload || !payload->isObject()) return logWarning("FCM payload is no JSON object");
    Console::println("FCM PAYLOAD: " + toJson(redact(*payload)));
    const bool hasData = truthy((*payload)["data"]);
    if (hasData || whole) InvokeParameterProcess().setParameterPayload(hasData ? (*payload)["data"] : *payload);
}

/// Registers the device's notifications for the player who has just signed in.
void UtilityProcess::bus_onUserData() {
    if (!_fcmToken.empty()) _application.conn->fcmTokenService().send(_fcmToken);
}

// --- opening the console

void UtilityProcess::stage_onTouch(TouchEvent& event) {
    if (event.phase() != TouchEvent::Phase::began && event.phase() != TouchEvent::Phase::ended) return;
    if (_hotKey.empty()) return;
    // the corner only listens, because the objects below it must still be touched
    constexpr float size = 250, inset = 200;
    Stage& window = _application.engine.nativeStage();
    const auto& stage = static_cast<Stage&>(*event.current());
    const Point at = stage.view().apply(event.global());
    // Odd numbers lie at the far end of x, 2 and 3 at the far end of y. On a stage of 1000 by 600,
    // corner 3 gives x = 800 and y = 400; of its 250 units, 200 lie on the stage. Corner 0 has all
    // 250 there.
    const int corner = _hotKey[_keyIndex];
    const Rect area{corner % 2 ? window.stageWidth() - inset : 0, corner / 2 ? window.stageHeight() - inset : 0,
                    size, size};
    // A tap counts only if it begins and ends inside the corner. The old value of _pressed tells
    // about the beginning, and the end of a touch clears it. A tap elsewhere leaves the count as
    // it is.
    const bool began = std::exchange(_pressed, event.phase() == TouchEvent::Phase::began && area.contains(at));
    if (event.phase() != TouchEvent::Phase::ended || !began || !area.contains(at)) return;

    _alive.cancel(std::exchange(_delayResetHotKey, 0));
    // Each correct tap starts the 3 seconds anew, so the limit holds between taps and not for the
    // whole sequence. With the list 0, 3 the first tap makes the index 1 and waits; the second
    // makes it 2, the size of the list, and toggles the console.
    if (++_keyIndex < _hotKey.size()) {
        _delayResetHotKey = _alive.after(3, [this] { resetTaps(); });
        return;
    }
    resetTaps();
    toggleConsole();
}

// Runs when the time is over and after the last tap. The index must be back at 0 before the next
// touch, because stage_onTouch() reads _hotKey at it.
void UtilityProcess::resetTaps() {
    _delayResetHotKey = 0;
    _keyIndex = 0;
}

void UtilityProcess::stage_onKeyUp(KeyEvent& event) {
    const std::string& letter = _application.settings["consoleKey"].text();
    // Only the first character of the setting is compared; an empty setting turns the combination
    // off.
    if (event.shift && event.control && event.alt && !letter.empty() && event.key == letter[0]) toggleConsole();
}

void UtilityProcess::toggleConsole() {
    if (Console::visible())
        Console::hide();
    else
        Console::show();
}

/// The loading mask covers the game below the console.
void UtilityProcess::console_onToggle(bool visible) {
    if (!_application.contextManager) return;
    // Showing and hiding the mask stay in pairs: a repeated report changes nothing, and closing a
    // console that opened before the context manager existed hides no mask.
    if (std::exchange(_isMasking, visible) == visible) return;
    if (visible)
        _application.contextManager->showMask();
    else
        _application.contextManager->hideMask();
}

}
