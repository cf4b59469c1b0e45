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

/// Reads every file in the storage folder; an error names the first that can't be read.
Status checkStorage(Files& files) {
    std::error_code error;
    for (fs::directory_iterator entry(files.storage(), error), end; !error && entry != end;
         entry.increment(error)) {
        // skip files with a leading dot, which an interrupted write has left behind
        std::error_code gone;
        if (entry->path().filename().string().starts_with('.') || !entry->is_regular_file(gone)) continue;
        if (const auto content = files.read(entry->path().string()); !content) return Error{content.error()};
    }
    // a folder that was missing may exist by now: another window makes it at its first start
    const bool wasMissing = error == std::errc::no_such_file_or_directory;
    if (!error || wasMissing || !files.exists(files.storage())) return {};
    return Error{fmt::format("Cannot read {}: {}", files.storage(), error.message())};
}

/// The random id of this device, created at the first start. It is a guest's only proof of identity, so the
/// file is readable by its owner alone, and an existing file is never replaced: the guest would lose the
/// account.
Result<std::string> uniqueId(Files& files, Alerts& alerts) {
    constexpr size_t LENGTH = 32;
    const std::string path = files.storage() + "/device-id";
    if (files.exists(path)) {
        auto known = files.read(path);
        if (known && known->size() != LENGTH)
            return Error{
                fmt::format("{} is damaged: it has {} bytes instead of {}", path, known->size(), LENGTH)};
        return known;
    }
    std::random_device random;
    std::string id;
    for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", random());
    Status kept = files.lasts();
    if (kept) kept = files.create(path, id);
    if (kept) return files.read(path); // the id of another window, if both are opened at the same moment
    logError(kept.error());
    alerts.show({.title = "Your game can't be saved",
                 .text = kept.error() + "\n\nYou can play, but the next start begins with a new account. To "
                                        "keep your coins, exit now, free up some disk space and start again."});
    return id;
}

/// Makes the allocator return large blocks to the system. Decoding a picture takes megabytes for a moment, and
/// by default the allocator would keep that memory, for each thread separately.
void returnLargeMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    // higher than what every frame allocates and frees, or that memory would be returned and requested each
    // time
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
#endif
}

/// Creates the parts that the desktop and the silent platform have in common.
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
