#pragma once
#include "base/Scope.h"
#include "bridges/NativeServices.h"

#include <string>
#include <vector>

namespace dunmire {

class Analytics;
class Application;
class KeyEvent;
class Stage;
class TouchEvent;

/// Handles events of the whole process: background and return, notifications, and the hidden ways to open the
/// developer console.
class UtilityProcess : public Object {
public:
    explicit UtilityProcess(Application& application);
    ~UtilityProcess() override;

private:
    void application_onDeactivate();
    void application_onActivate();

    void startCloud();
    void setupPush();
    void push_onReport(const PushService::Report& report);
    void takePayload(const std::string& text, bool whole);
    void bus_onUserData();

    // Eight taps in the right order on the screen's corners open the console, and so does a key combination.
    void stage_onTouch(TouchEvent& event);
    void stage_onKeyUp(KeyEvent& event);
    void resetTaps();
    static void toggleConsole();
    void console_onToggle(bool visible);

    Application& _application;
    std::string _fcmToken; ///< registration token for notifications; empty until the device is registered
    std::vector<int> _hotKey;
    size_t _keyIndex = 0; ///< correct taps so far
    bool _pressed = false;
    bool _isMasking = false; ///< the console has shown the loading mask
    Scope::Id _delayResetHotKey = 0;
    Ref<Analytics> _analytics;
    Scope _alive;
};

}
