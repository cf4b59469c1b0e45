/*
 * Checks that settings survive in a JSON file while the login token goes to a separate key store.
 * The fixture gives each test a folder of its own and an in-memory key store, over which the test
 * builds PreferencesSetting objects. A second object over the same files and keys plays the next
 * start of the game. The log is captured as well, so a test can check that no token has been
 * written to it.
 */
#include "base/Json.h"
#include "base/Log.h"
#include "platform/Platform.h"
#include "resource/PreferencesSetting.h"

#include <filesystem>
#include <unistd.h>

namespace dunmire {

class MemoryKeyStore : public KeyStore {
public:
    void put(const std::string& name, const std::string& secret) override { secrets[name] = secret; }
    std::optional<std::string> get(const std::string& name) override {
        auto found = secrets.find(name);
        return found == secrets.end() ? std::nullopt : std::optional(found->second);
    }
    void remove(const std::string& name) override { secrets.erase(name); }
    std::map<std::string, std::string> secrets;
};

struct Preferences : testing::Test {
    Preferences() {
        // The sink refers to this fixture, so the destructor has to put the previous sink back
        // before log is gone.
        before = setLogSink([this](std::string_view, std::string_view text) { log.append(text).append("\n"); });
    }
    ~Preferences() override {
        setLogSink(before);
        std::filesystem::remove_all(folder);
    }
    // The ending comes after the whole name: ".bad" reads preferences.json.bad. A missing file
    // gives "(none)", which keeps it apart from an empty one.
    std::string file(const char* end = "") {
        auto text = files->read(fmt::format("{}/preferences.json{}", files->storage(), end));
        return text ? *text : "(none)";
    }
    void write(std::string_view text) {
        ASSERT_TRUE(files->write(files->storage() + "/preferences.json", text));
    }

    // Must stay above files, whose initializer reads it. The process id separates test processes
    // that run at the same time.
    const std::string folder = fmt::format("{}preferences-{}", testing::TempDir(), ::getpid());
    std::unique_ptr<Files> files = std::move(Platform::silent({.storage = folder}).files);
    MemoryKeyStore keys;
    LogSink before;
    std::string log;
};

TEST_F(Preferences, TheFirstStartHasDefaults) {
    PreferencesSetting preferences(*files, keys);
    EXPECT_EQ(file(), "(none)");
    // Changes only the value in memory. It reaches the file with a later call that saves, as the
    // false in the text below shows.
    preferences.setIsRate(false);
    EXPECT_EQ(file(), "(none)");
    preferences.setData("loginMode", 0);
    preferences.setData("loginMode", ""); // equal to 0 in the data files' sense
    preferences.setBackgroundMute(true);
    preferences.setData("token", "secret-1");
    EXPECT_EQ(file(), R"({"backgroundVolume":true,"effectVolume":true,"isRate":false,"announcement":true,)"
                      R"("loginMode":0,"backgroundMute":true})");
    EXPECT_EQ(PreferencesSetting(*files, keys).token(), "secret-1");
    preferences.setData("token", nullptr);
    EXPECT_EQ(preferences.token(), "");
    EXPECT_EQ(log.find("secret-1"), log.npos) << log;
}

TEST_F(Preferences, FilesOfEarlierVersionsAreConverted) {
    struct Case {
        const char *before, *after;
        int loginMode;
        const char* token;
    };
    // A login mode in words becomes its number, and the guest's userID is also copied to devicId.
    // A token moves from the file to the key store, and a missing announcement becomes true, even
    // if the file is empty.
    for (const auto& [before, after, loginMode, token] : {
             Case{R"({"loginMode":"guest","userID":"d1"})",
                  R"({"loginMode":8,"userID":"d1","devicId":"d1","announcement":true})", 8, ""},
             Case{R"({"loginMode":"facebook","announcement":false})", R"({"loginMode":2,"announcement":false})",
                  2, ""},
             Case{R"({"token":"old \"one\"","loginMode":0,"announcement":true})",
                  R"({"loginMode":0,"announcement":true})", 0, "old \"one\""},
             Case{"", R"({"announcement":true})", 0, ""},
         }) {
        // The cases share one fixture: the token of the third would otherwise still be there in
        // the fourth, which expects none.
        keys.secrets.clear();
        write(before);
        PreferencesSetting preferences(*files, keys);
        EXPECT_EQ(file(), after);
        EXPECT_EQ(preferences.loginMode(), loginMode);
        EXPECT_EQ(preferences.token(), token);
    }
    EXPECT_EQ(log.find("old"), log.npos) << log;
}

TEST_F(Preferences, ADamagedFileIsRenamed) {
    write(R"({"loginMode":8,"userID)");
    PreferencesSetting preferences(*files, keys);
    EXPECT_TRUE(preferences.announcement());
    EXPECT_EQ(file(".bad"), R"({"loginMode":8,"userID)");
    // Saving must work again after the rename, and a new object must be able to read the result.
    preferences.setData("loginMode", 8);
    EXPECT_EQ(PreferencesSetting(*files, keys).loginMode(), 8);
}

}
