#pragma once
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/DeveloperConsole.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "tests/support/FakeHttp.h"

namespace dunmire {

/// The engine on the silent platform, with a network in memory whose content lies below "http://cdn/".
class RuntimeTest : public testing::Test {
protected:
    void SetUp() override { ORVO::startup({.rootPath = "http://cdn/", .locale = "EN"}); }

    void turn(int count = 1) {
        for (int i = 0; i < count; ++i) engine.turn(1.0 / 60);
    }
    /// Runs frames until nothing is loading.
    void settle() {
        for (int i = 0; i < 1000 && resources().isBusy(); ++i) turn();
        turn();
        EXPECT_FALSE(resources().isBusy());
    }
    ResourceManager& resources() { return ORVO::resourceManager(); }
    void serve(const std::string& path, std::string content) {
        http.files["http://cdn/" + path] = std::move(content);
    }

    /// Returns the log without time stamps, such as "[Error] no data", and clears it.
    std::vector<std::string> log(std::string_view type = {}) {
        const auto& lines = runtime.console->panel().log().lines();
        std::vector<std::string> all;
        for (; _read < lines.size(); ++_read) {
            std::string line = lines[_read].text.substr(lines[_read].text.find(']') + 1);
            if (line.starts_with("[" + std::string(type))) all.push_back(std::move(line));
        }
        return all;
    }

    Platform platform = withNetwork(Platform::silent());
    FakeHttp& http = static_cast<FakeHttp&>(*platform.http);
    Engine engine{platform};
    Runtime runtime{engine};

private:
    static Platform withNetwork(Platform platform) {
        platform.http = std::make_unique<FakeHttp>();
        return platform;
    }
    size_t _read = 0;
};

}
