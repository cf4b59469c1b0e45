/*
 * Tests what the silent platform tells about the device, how it starts on good and damaged storage
 * folders, and how alerts are answered. The device id belongs to the storage folder, so tests
 * compare ids by starting further platforms on the same or another folder. Where a start can fail,
 * `platform.storage` tells the outcome and holds the error. Time and the callbacks of alerts only
 * move on with poll().
 */
#include "tests/support/TestServer.h"

#include <fstream>
#include <future>

using namespace dunmire;

TEST(Device, FactsClockAndAllowedUrls) {
    Bench bench;
    Device& device = *bench.platform.device;
    EXPECT_FALSE(device.facts().os.empty());
    EXPECT_FALSE(device.facts().languages.empty());
    const std::string id = device.facts().uniqueId;
    EXPECT_EQ(id.size(), 32u);
    // A second platform on the bench's storage folder finds the same id, while a new folder gets
    // one of its own.
    EXPECT_EQ(Platform::silent({.storage = bench.folder + "/storage"}).device->facts().uniqueId, id);
    EXPECT_NE(Platform::silent({.storage = bench.folder + "/other"}).device->facts().uniqueId, id);

    // the silent platform's clock only advances with poll()
    const double before = device.wallClock();
    // A clock that counted from zero, or in seconds, would stay below this bound.
    EXPECT_GT(before, 1.7e12);
    bench.platform.poll(3600e3);
    EXPECT_EQ(device.wallClock(), before + 3600e3);
    EXPECT_TRUE(device.dateText().ends_with(" " + device.timeOfDay()));

    const LogSink sink = setLogSink([](std::string_view, std::string_view) {});
    // Local files, paths, options, scripts and an address without a host are refused without an
    // exception, and none of them shows up in lastOpened().
    for (std::string bad : {"file:///etc/passwd", "/bin/sh", "--help", "javascript:alert(1)", "https://", ""})
        device.openUrl(bad);
    setLogSink(sink);
    EXPECT_EQ(device.lastOpened(), "");
    device.openUrl("https://example.org/?a=1");
    EXPECT_EQ(device.lastOpened(), "https://example.org/?a=1");
}

/// Two windows that are opened at the same moment, at the very first start.
TEST(Device, SimultaneousFirstStartsGetOneId) {
    Bench bench;
    // Only the first start in a folder can race for the id, so each round takes a fresh folder.
    for (int i = 0; i < 10; ++i) {
        const auto start = [storage = fmt::format("{}/{}", bench.folder, i)] {
            return Platform::silent({.storage = storage}).device->facts().uniqueId;
        };
        auto other = std::async(std::launch::async, start);
        const std::string id = start();
        EXPECT_EQ(id, other.get());
        // A later start reads the stored id, which must be the one that both racing starts
        // returned.
        EXPECT_EQ(id, start());
    }
}

TEST(Device, AnUnreadableStoredFileIsReportedAndKept) {
    constexpr uintmax_t TOO_LARGE =
        (1 << 30) + 1; // too large for Files::read(); the file is sparse and takes no space on the disk
    struct Case {
        const char* file;
        uintmax_t size;
        bool starts;
    };
    // A device-id must have 32 bytes: the 32 zeros that resize_file() leaves are accepted, 7 are
    // not. A file too large to read stops the start if it is the device-id or the preferences, but
    // not if it is ".1-1.part".
    for (const auto& [file, size, starts] : {
             Case{"device-id", 32, true},
             Case{"device-id", 7, false},
             Case{"device-id", TOO_LARGE, false},
             Case{"preferences.json", TOO_LARGE, false},
             Case{".1-1.part", TOO_LARGE, true},
         }) {
        Bench bench;
        const std::string storage = bench.folder + "/kept", path = storage + "/" + file;
        std::filesystem::create_directories(storage);
        std::ofstream(path).close();
        std::filesystem::resize_file(path, size);
        const Platform platform = Platform::silent({.storage = storage});
        EXPECT_EQ(bool(platform.storage), starts) << file << ", " << size;
        // The error names the file exactly when the start is refused. The size checked below shows
        // that the file wasn't replaced by a new one.
        EXPECT_EQ(platform.storage.error().find(path) != std::string::npos, !starts)
            << platform.storage.error();
        EXPECT_EQ(std::filesystem::file_size(path), size);
    }
}

TEST(Device, AnAlertSaysThatTheGameCannotBeSaved) {
    Bench bench;
    // No folder can be created below a regular file, whatever rights the user has.
    std::ofstream(bench.folder + "/file") << "x";
    const LogSink sink = setLogSink([](std::string_view, std::string_view) {});
    const Platform platform = Platform::silent({.storage = bench.folder + "/file/below"});
    setLogSink(sink);
    // Unlike an unreadable stored file, a folder that can't be made doesn't stop the start: there
    // is still an id, and an alert tells the player.
    EXPECT_TRUE(platform.storage) << platform.storage.error();
    EXPECT_EQ(platform.device->facts().uniqueId.size(), 32u);
    ASSERT_TRUE(platform.alerts->current());
    EXPECT_EQ(platform.alerts->current()->title, "Your game can't be saved");
}

TEST(Device, StartsWithoutATemporaryFolder) {
    const std::string usual = std::filesystem::temp_directory_path();
    // The first folder doesn't exist; the second does, but no folder can be created in it.
    for (const char* folder : {"/nonexistent", "/proc"}) {
        setenv("TMPDIR", folder, 1);
        const Platform platform = Platform::silent();
        EXPECT_NE(platform.files->storage(), "") << "it would stand for the root folder";
    }
    // The environment belongs to the whole process, so later tests would inherit the unusable
    // folder.
    setenv("TMPDIR", usual.c_str(), 1);
}

TEST(Alerts, AreShownInOrderAndCallBackFromPoll) {
    Bench bench;
    Alerts& alerts = *bench.platform.alerts;
    std::vector<int> pressed;
    const auto press = [&](int button) { pressed.push_back(button); };
    // No alert is shown yet, so this press must be ignored and not kept for "one".
    alerts.press(0);
    alerts.show({.title = "one", .buttons = {"OK"}, .onButton = [&](int button) {
                     press(button);
                     alerts.show({.title = "three", .onButton = press});
                     throw std::runtime_error("a fault that the next one must not suffer from");
                 }});
    alerts.show({.title = "two", .buttons = {"No", "Yes"}, .onButton = press});
    ASSERT_TRUE(alerts.current());
    EXPECT_EQ(alerts.current()->title, "one");
    alerts.press(0);
    EXPECT_EQ(alerts.current()->title, "two");
    EXPECT_TRUE(pressed.empty()) << "onButton was called within press()";
    // Both alerts are now answered, but no callback has run. The single poll() below delivers 0
    // and then 1, although the first callback throws, and "three", added by that callback, becomes
    // current.
    alerts.press(1);
    const LogSink sink = setLogSink([](std::string_view, std::string_view) {});
    bench.platform.poll(1);
    setLogSink(sink);
    EXPECT_EQ(pressed, (std::vector<int>{0, 1}));
    EXPECT_EQ(alerts.current()->title, "three");
}
