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

/// What concerns the whole process: coming and going of the game, notifications, and the hidden way to the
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

    // Eight taps on corners of the screen, each soon after the one before, open the console; so does a chord.
    void stage_onTouch(TouchEvent& event);
    void stage_onKeyUp(KeyEvent& event);
    void resetTaps();
    void toggleConsole();

    Application& _application;
    std::string _fcmToken; ///< of the device's notifications; empty until it is registered
    std::vector<int> _hotKey;
    size_t _keyIndex = 0; ///< taps so far
    bool _pressed = false;
    Scope::Id _delayResetHotKey = 0;
    Ref<Analytics> _analytics;
    Scope _alive;
};

}
