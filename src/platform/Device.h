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
    virtual const Facts& facts() const = 0;

    /// Milliseconds since 1970, and the local time of day as "HH:mm:ss".
    virtual double wallClock() const = 0;
    virtual std::string timeOfDay() const = 0;
    virtual std::string dateText() const = 0;

    virtual void openUrl(const std::string& url) = 0;
    /// The main loop ends after the current turn.
    virtual void exit() = 0;
    virtual bool exiting() const = 0;
};

}
