#pragma once
#include <string>
#include <vector>

namespace dunmire {

/// Facts and services of the device: clock, browser, exit.
class Device {
public:
    virtual ~Device() = default;

    struct Facts {
        std::string os, manufacturer, runtime, runtimeVersion, graphics;
        std::vector<std::string> languages; ///< preferred first, like "zh-TW"
        std::string uniqueId;               ///< stays the same at every start on this device
        bool debug = false;
        int screenWidth = 0, screenHeight = 0, dpi = 0;
    };
    const Facts& facts() const { return _facts; }

    /// Whole milliseconds since 1970. On the silent platform this clock advances only with poll().
    virtual double wallClock() const = 0;
    std::string timeOfDay() const; ///< local time, "HH:mm:ss"
    std::string dateText() const;  ///< local date and time

    /// Opens a URL in the browser or store. Only web, mail and store addresses are allowed.
    virtual void openUrl(const std::string& url) = 0;
    const std::string& lastOpened() const { return _lastOpened; }
    /// Ends the main loop after the current frame.
    virtual void exit() = 0;
    virtual bool exiting() const = 0;
    virtual void poll(double milliseconds) = 0;

protected:
    Facts _facts;
    std::string _lastOpened;
};

}
