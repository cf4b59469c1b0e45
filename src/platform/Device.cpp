/*
 * Describes the machine and offers a clock, a way to open addresses and an exit flag. makeDevice()
 * completes the caller's facts with what the system and SDL report and hands them to a
 * LocalDevice. With silent set, the clock starts at the real time but advances only by the
 * milliseconds given to poll(), and addresses are recorded without being opened.
 */
#include "base/Log.h"
#include "platform/parts.h"

#include <SDL2/SDL.h>
#include <chrono>
#include <ctime>
#include <sys/utsname.h>

namespace dunmire {

namespace {

std::tm localTime(double wallClock) {
    const std::time_t seconds = std::time_t(wallClock / 1000);
    std::tm local{};
    localtime_r(&seconds, &local);
    return local;
}

double systemClock() {
    using namespace std::chrono;
    return double(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

/// Allows only web, mail and store addresses. URLs come from servers, and other schemes can start programs or
/// open the player's files.
bool mayOpen(std::string_view url) {
    for (std::string_view scheme : {"https://", "http://", "mailto:", "market://"}) {
        if (url.size() > scheme.size() && SDL_strncasecmp(url.data(), scheme.data(), scheme.size()) == 0)
            return true;
    }
    return false;
}

class LocalDevice : public Device {
public:
    LocalDevice(Facts facts, bool silent) : _silent(silent), _start(systemClock()) {
        _facts = std::move(facts);
    }

    // The sum is rounded, not each step, so fractions aren't lost: two polls of 16.6 advance the
    // clock by 33 milliseconds.
    double wallClock() const override { return _silent ? _start + std::floor(_turned) : systemClock(); }
    void openUrl(const std::string& url) override {
        if (!mayOpen(url)) return logWarning("Only web, mail and store addresses are opened, not " + url);
        // Recorded before opening, so lastOpened() also names addresses that failed to open.
        _lastOpened = url;
        if (!_silent && SDL_OpenURL(url.c_str()) != 0)
            logWarning(fmt::format("{} could not be opened: {}", url, SDL_GetError()));
    }
    void exit() override { _exiting = true; }
    bool exiting() const override { return _exiting; }
    void poll(double milliseconds) override { _turned += milliseconds; }

private:
    bool _silent, _exiting = false;
    double _start, _turned = 0;
};

}

std::string Device::timeOfDay() const {
    const std::tm time = localTime(wallClock());
    return fmt::format("{:02}:{:02}:{:02}", time.tm_hour, time.tm_min, time.tm_sec);
}

std::string Device::dateText() const {
    const std::tm time = localTime(wallClock());
    return fmt::format("{}-{:02}-{:02} {}", time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, timeOfDay());
}

std::unique_ptr<Device> makeDevice(Device::Facts facts, bool silent) {
    // the server recognises phones by these names in facts.os
    const std::string system = SDL_GetPlatform();
    // Zeroed, so that the release is an empty text if uname() fails.
    utsname version{};
    uname(&version);
    facts.os = fmt::format("{} {}", system == "iOS" ? "iPhone OS" : system, version.release);
    facts.manufacturer = system;
    facts.runtime = "SDL";
    SDL_version library;
    SDL_GetVersion(&library);
    facts.runtimeVersion = fmt::format("{}.{}.{}", library.major, library.minor, library.patch);
#ifdef DUNMIRE_DEBUG
    facts.debug = true;
#endif
    // Zero means that the caller doesn't know the density.
    if (facts.dpi == 0) facts.dpi = 96;
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        // The array ends with an entry whose language is null, and one SDL_free releases all of
        // it. "zh" with the country "TW" becomes "zh-TW".
        for (SDL_Locale* locale = locales; locale->language; ++locale) {
            std::string language = locale->language;
            if (locale->country) language += fmt::format("-{}", locale->country);
            facts.languages.push_back(std::move(language));
        }
        SDL_free(locales);
    }
    if (facts.languages.empty()) facts.languages.emplace_back("en");
    return std::make_unique<LocalDevice>(std::move(facts), silent);
}

}
