#pragma once
#include "Application.h"
#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "base/Json.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

/// A whole game without window, server and content. A test adds the tables that it needs, and advances
/// the clocks.
class Game : public testing::Test {
protected:
    Platform platform = Platform::silent();
    Engine engine{platform};
    Application app{engine};

    void SetUp() override {
        app.initialize();
        app.startup();
        engine.turn(0);
    }

    /// Adds a table, as JSON: {row: {column: value}}.
    void put(const std::string& table, std::string_view json) {
        auto value = parseJson(json);
        ASSERT_TRUE(value) << value.error() << "\n" << json;
        ORVO::resourceManager().setData(table, *value);
    }
};

}
