#include "base/Log.h"
#include "platform/Trust.h"
#include "platform/parts.h"

#include <random>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace dunmire {

namespace {

/// A random name for this device, made at the first start. It proves who a guest is, so nobody else reads it.
std::string uniqueId(Files& files) {
    const std::string path = files.storage() + "/device-id";
    if (auto known = files.read(path); known && known->size() == 32) return *known;
    std::random_device random;
    std::string id;
    for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", random());
    if (Status status = files.write(path, id); !status) logWarning(status.error());
    return id;
}

/// Every picture takes megabytes for the moment in which it is decoded. The allocator would keep that room, for
/// each thread anew, unless it is told to take such pieces from the system and to give them back.
void returnLargeMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
#endif
}

/// The parts that the real and the silent platform have in common.
void addCommon(Platform& platform, const Folders& folders, Device::Facts facts, bool silent) {
    platform.files = makeFiles(folders, silent ? Storage::passing : Storage::usual);
    facts.uniqueId = uniqueId(*platform.files);
    platform.device = makeDevice(std::move(facts), silent);
    platform.alerts = std::make_unique<Alerts>();
    auto trust = std::make_shared<Trust>();
    platform.http = makeHttp(*platform.files, trust);
    platform.sockets = makeWebSockets(std::move(trust));
}

}

Result<Platform> Platform::desktop(const WindowOptions& options, const Folders& folders) {
    returnLargeMemory();
    Device::Facts facts;
    auto window = makeSdlWindow(options, facts);
    if (!window) return Error{window.error()};
    Platform platform;
    platform.window = *std::move(window);
    addCommon(platform, folders, std::move(facts), false);
    platform.keys = makeKeyRing();
    platform.sound = makeOpenAlSound();
    return platform;
}

Platform Platform::silent(const Folders& folders) {
    Platform platform;
    platform.window = makeSilentWindow();
    const Window& window = *platform.window;
    addCommon(platform, folders, {.screenWidth = window.width(), .screenHeight = window.height()}, true);
    platform.keys = makeMemoryKeyStore();
    platform.sound = makeSilentSound();
    return platform;
}

}
