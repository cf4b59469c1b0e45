#include "platform/Trust.h"
#include "platform/parts.h"

#include <SDL2/SDL.h>

namespace dunmire {

namespace {

void addNetwork(Platform& platform) {
    auto trust = std::make_shared<Trust>();
    platform.http = makeHttp(*platform.files, trust);
    platform.sockets = makeWebSockets(std::move(trust));
}

}

Result<Platform> Platform::desktop(const WindowOptions& options, const Folders& folders) {
    Device::Facts facts;
    auto window = makeSdlWindow(options, facts);
    if (!window) return Error{window.error()};
    Platform platform;
    platform.window = *std::move(window);
    platform.device = makeDevice(std::move(facts), false);
    const bool seen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    platform.alerts = seen ? makeSdlAlerts() : makeSilentAlerts();
    platform.files = makeFiles(folders);
    platform.keys = makeKeyRing();
    platform.sound = makeOpenAlSound();
    addNetwork(platform);
    return platform;
}

Platform Platform::silent(const Folders& folders) {
    Platform platform;
    platform.window = makeSilentWindow();
    platform.device = makeDevice({}, true);
    platform.alerts = makeSilentAlerts();
    platform.files = makeFiles(folders);
    platform.keys = makeMemoryKeyStore();
    platform.sound = makeSilentSound();
    addNetwork(platform);
    return platform;
}

}
