#pragma once
#include <string>
#include <vector>

namespace dunmire {

/// Facts about the device, and the little that can be asked of it.
class Device {
public:
    virtual ~Device() = default;

    struct Facts {
        std::string os, manufacturer, runtime, runtimeVersion, graphics;
        std::vector<std::string> languages; ///< preferred first, like "zh-TW"
        std::string uniqueId;               ///< the same at every start on this device
        bool debug = false;
        int screenWidth = 0, screenHeight = 0, dpi = 0;
    };
    const Facts& facts() const { return _facts; }

    /// Whole milliseconds since 1970. On the silent platform it goes on with poll() alone.
    virtual double wallClock() const = 0;
    std::string timeOfDay() const; ///< local, "HH:mm:ss"
    std::string dateText() const;  ///< local date and time

    /// Shows a page in the browser or the store; only web, mail and store addresses are opened.
    virtual void openUrl(const std::string& url) = 0;
    const std::string& lastOpened() const { return _lastOpened; }
    /// The main loop ends after the current turn.
    virtual void exit() = 0;
    virtual bool exiting() const = 0;
    virtual void poll(double milliseconds) = 0;

protected:
    Facts _facts;
    std::string _lastOpened;
};

}
