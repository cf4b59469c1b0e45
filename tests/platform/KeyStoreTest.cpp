/*
 * Puts secrets through one routine of storing, overwriting, reading and removing, on the bench's
 * platform, on a desktop platform whose message bus cannot be reached, and on one with a real key
 * ring. The key ring case spans two processes: a test starts this same program again under a
 * private bus and has it run the disabled test there. That test opens three platforms in a row
 * over the same storage, so a secret must outlive the platform that stored it.
 */
#include "tests/support/TestServer.h"

#include <unistd.h>

using namespace dunmire;

namespace {

// Expects a store without "token" and leaves the second value in it; the disabled test reads that
// value back from later platforms.
void storeAndRemove(Platform& platform) {
    KeyStore& keys = *platform.keys;
    EXPECT_FALSE(keys.get("token"));
    keys.put("token", "old");
    keys.put("token", "s3cret \xe5\xa4\xa7");
    keys.put("other", "");
    EXPECT_EQ(keys.get("token"), "s3cret \xe5\xa4\xa7");
    keys.remove("other");
    EXPECT_FALSE(keys.get("other"));
}

}

TEST(KeyStore, KeepsSecretsInMemoryWithoutAKeyRing) {
    Bench bench;
    storeAndRemove(bench.platform);
    // without a message bus secrets are kept in memory, too, and a warning is logged
    setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);
    std::string warning;
    const LogSink sink = setLogSink([&](std::string_view, std::string_view text) { warning = text; });
    auto desktop = Platform::desktop({}, {.storage = bench.folder});
    ASSERT_TRUE(desktop) << desktop.error();
    storeAndRemove(*desktop);
    setLogSink(sink);
    // The sink overwrites the text with each message, so this looks at the last one logged.
    EXPECT_NE(warning.find("cannot store secrets"), std::string::npos) << warning;
}

/// The part of the next test that runs in another process, with its own message bus.
TEST(KeyStore, DISABLED_OnItsOwnBus) {
    Bench bench;
    // Round 0 stores the token, round 1 still finds it and then removes it, and round 2 finds
    // nothing.
    for (int start = 0; start < 3; ++start) {
        auto desktop = Platform::desktop({}, {.storage = bench.folder});
        ASSERT_TRUE(desktop) << desktop.error();
        if (start == 0) storeAndRemove(*desktop);
        EXPECT_EQ(desktop->keys->get("token"),
                  start < 2 ? std::optional<std::string>("s3cret \xe5\xa4\xa7") : std::nullopt);
        EXPECT_FALSE(desktop->keys->get("other"));
        if (start == 1) desktop->keys->remove("token");
    }
}

TEST(KeyStore, KeepsSecretsInTheKeyRingBetweenStarts) {
    for (const char* tool : {"dbus-run-session", "gnome-keyring-daemon"}) {
        if (std::system(fmt::format("command -v {} >/dev/null", tool).c_str()) != 0)
            GTEST_SKIP() << tool << " is missing";
    }
    Bench bench;
    std::string self(4096, '\0');
    // readlink adds no terminating zero; its result is the length of the path, which cuts the
    // buffer to size.
    self.resize(size_t(readlink("/proc/self/exe", self.data(), self.size())));
    // the key ring and its bus end with this command
    const std::string command = fmt::format(
        "cd {0} && env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX -u DISPLAY HOME={0} XDG_DATA_HOME={0} "
        "XDG_RUNTIME_DIR={0} "
        "timeout 60 dbus-run-session -- sh -c '"
        "printf test | gnome-keyring-daemon --unlock --components=secrets >log 2>&1 && "
        "{1} --gtest_also_run_disabled_tests --gtest_filter=KeyStore.DISABLED_OnItsOwnBus' >>log 2>&1",
        bench.folder, self);
    const int result = std::system(command.c_str());
    EXPECT_EQ(result, 0) << *bench.platform.files->read(bench.folder + "/log");
}
