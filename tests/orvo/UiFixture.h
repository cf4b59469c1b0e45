/*
 * Sets up an engine on the silent platform for UI tests and gives them helpers to store resources,
 * turn frames and read results. A test stores its tables with put() or putAtlas(), sends requests
 * through ui() and turns `engine` itself. Log lines are collected in `lines`, where logged()
 * searches them. A derived SetUp() must call this one before it uses ui() or resources(), since
 * ORVO is started here.
 */
#pragma once
#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"

namespace dunmire {

inline Value json(std::string_view text) {
    // A text that can't be parsed fails the test without ending it; the caller goes on with an
    // empty value.
    auto value = parseJson(text);
    EXPECT_TRUE(value) << value.error() << "\n" << text;
    return value ? *value : Value();
}

/// Stores an atlas whose regions have the given width and height and lie side by side.
inline void putAtlas(const std::string& name, const std::vector<std::string>& regions, int width = 8,
                     int height = 8) {
    // The regions share one row: four of them, 8 wide, give a bitmap of 32 x 8 with x at 0, 8, 16
    // and 24.
    Bitmap bitmap{width * int(regions.size()), height};
    bitmap.pixels.assign(size_t(bitmap.width * bitmap.height) * 4, 255);
    std::string xml = "<TextureAtlas>";
    for (size_t i = 0; i < regions.size(); ++i) {
        xml += fmt::format(R"(<SubTexture name="{}" x="{}" y="0" width="{}" height="{}"/>)", regions[i],
                           int(i) * width, width, height);
    }
    ORVO::resourceManager().setData(name, Value::object({{"bitmapData", make<Picture>(std::move(bitmap))},
                                                         {"xml", *Xml::parse(xml + "</TextureAtlas>")}}));
}

/// The value at the end of a path of children and properties, such as "panel.title.text".
inline Value look(const Value& from, std::string_view path) {
    Value at = from;
    while (!path.empty() && at.isHandle()) {
        std::string part(path.substr(0, path.find('.')));
        // For "panel.title" this removes 6 characters, "panel" and the dot. The last part has no
        // dot behind it, and removing more than is left would be undefined, hence the minimum.
        path.remove_prefix(std::min(part.size() + 1, path.size()));
        // A child comes before a property of the same name. A value that is no handle ends the
        // walk, even if some of the path is left.
        auto* sprite = at.handle<Sprite>();
        if (DisplayObject* child = sprite ? sprite->child(part) : nullptr)
            at = child;
        else
            at = getProperty(*at.handle<Object>(), part);
    }
    return at;
}

/// An engine without a window; the test runs the frames.
class Ui : public testing::Test {
protected:
    // The order of these members matters: the engine is built on the platform and the runtime on
    // the engine, and they are destroyed in reverse.
    Platform platform =
        Platform::silent({.storage = testing::TempDir() + "ui", .package = testing::TempDir() + "ui/"});
    Engine engine{platform};
    Runtime runtime{engine};
    std::vector<std::string> lines; ///< lines of the log
    LogSink sink;

    void SetUp() override {
        ORVO::startup({});
        engine.turn(0);
        // Set after the start, so `lines` holds nothing that was logged during it.
        sink = setLogSink([this](std::string_view, std::string_view text) { lines.emplace_back(text); });
    }
    // The sink captures `this` and must not outlive the test object.
    void TearDown() override { setLogSink(sink); }

    UIManager& ui() { return ORVO::uiManager(); }
    ResourceManager& resources() { return ORVO::resourceManager(); }
    void put(const std::string& table, std::string_view text) { resources().setData(table, json(text)); }
    bool logged(std::string_view text) const {
        return std::any_of(lines.begin(), lines.end(),
                           [&](const auto& line) { return line.find(text) != line.npos; });
    }
    /// The text of the exception that an operation throws, or an empty text.
    template <typename Call>
    static std::string thrown(Call call) {
        try {
            call();
        } catch (const std::exception& error) {
            return error.what();
        }
        return {};
    }
};

}
