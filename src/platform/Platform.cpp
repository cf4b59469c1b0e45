#include "base/Log.h"
#include "platform/Trust.h"
#include "platform/parts.h"

#include <filesystem>
#include <random>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace fs = std::filesystem;

namespace dunmire {

namespace {

/// Every file that the game has stored can be read; otherwise an error that names the first that can't.
Status checkStorage(Files& files) {
    std::error_code error;
    for (fs::directory_iterator entry(files.storage(), error), end; !error && entry != end;
         entry.increment(error)) {
        // names with a dot in front are what an interrupted write has left
        std::error_code gone;
        if (entry->path().filename().string().starts_with('.') || !entry->is_regular_file(gone)) continue;
        if (const auto content = files.read(entry->path().string()); !content) return Error{content.error()};
    }
    if (!error || !files.exists(files.storage())) return {};
    return Error{fmt::format("Cannot read {}: {}", files.storage(), error.message())};
}

/// A random name for this device, made at the first start. It proves who a guest is, so nobody else reads it,
/// and a file that is there is never replaced: the guest's account would be gone with it.
Result<std::string> uniqueId(Files& files, Alerts& alerts) {
    constexpr size_t LENGTH = 32;
    const std::string path = files.storage() + "/device-id";
    if (files.exists(path)) {
        auto known = files.read(path);
        if (known && known->size() != LENGTH)
            return Error{fmt::format("{} is damaged: {} letters in place of {}", path, known->size(), LENGTH)};
        return known;
    }
    std::random_device random;
    std::string id;
    for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", random());
    Status kept = files.lasts();
    if (kept) kept = files.write(path, id);
    if (!kept) {
        logError(kept.error());
        alerts.show({.title = "Your game can't be saved",
                     .text = kept.error() +
                             "\n\nYou can play, but the next start begins with a new account. To "
                             "keep your coins, exit now, make room and start again."});
    }
    return id;
}

/// Every picture takes megabytes for the moment in which it is decoded. The allocator would keep that room, for
/// each thread anew, unless it is told to take such pieces from the system and to give them back.
void returnLargeMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    // what a frame needs again and again is less than that, and would go back and forth each time
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
#endif
}

/// The parts that the real and the silent platform have in common.
void addCommon(Platform& platform, const Folders& folders, Device::Facts facts, bool silent) {
    platform.files = makeFiles(folders, silent ? Storage::passing : Storage::usual);
    platform.alerts = std::make_unique<Alerts>();
    platform.storage = checkStorage(*platform.files);
    if (platform.storage) {
        auto id = uniqueId(*platform.files, *platform.alerts);
        if (id)
            facts.uniqueId = *std::move(id);
        else
            platform.storage = Error{id.error()};
    }
    platform.device = makeDevice(std::move(facts), silent);
    auto trust = std::make_shared<Trust>();
    platform.http = makeHttp(*platform.files, trust, silent ? FileReading::polled : FileReading::beside);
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
