/*
 * Brings up the parts of the game that need no picture, then the root view. The constructor
 * prepares stage, console and UtilityProcess and reports the start to analytics. With a display
 * error it reports the failure and stops there; otherwise the scheduler calls engine_onCreate(),
 * which reports success and starts SceneRoot.
 */
#include "AndroidMain.h"

#include "Application.h"
#include "UtilityProcess.h"
#include "app/AnalyticsEvent.h"
#include "orvo/engine/debug/Console.h"
#include "views/scene/SceneRoot.h"

namespace dunmire {

namespace {
constexpr Color NIGHT = 0x150726; ///< background colour between two screens
}

AndroidMain::AndroidMain(Application& application, const std::string& displayError)
    : _application(application) {
    application.engine.stage().setColor(NIGHT);
    Console::initialize(application.engine.nativeStage(), false);
    Console::setShowButtonVisible(false, 0);
    Console::setFontSize(24);
    Console::println("Version Number: " + application.settings.version(), LogType::INFO);
    Console::println("build date = 2020/4/28");

    _utility = make<UtilityProcess>(application);
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "renderer");
    if (!displayError.empty()) {
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, "renderer", displayError);
        return;
    }
    // The weak reference lets the callback do nothing if this object is destroyed before it runs.
    application.engine.scheduler().after(0, [self = WeakRef<AndroidMain>(this)] {
        if (self) self->engine_onCreate();
    });
}

// Defined here because the header only declares UtilityProcess, which _utility refers to.
AndroidMain::~AndroidMain() = default;

void AndroidMain::engine_onCreate() {
    const std::string& driver = _application.engine.platform().device->facts().graphics;
    // Sends the first word only; without a space, find() returns npos and substr() keeps the whole
    // name.
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "renderer", driver.substr(0, driver.find(' ')));
    _application.sceneRoot = make<SceneRoot>();
    _application.engine.stage().add(_application.sceneRoot);
    _application.sceneRoot->start();
}

}
