// Measures how long layouts take to create 300 display objects, in both formats.
#include "base/Json.h"
#include "base/Log.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/scene/ui/UIManager.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

using namespace dunmire;

namespace {

/// 30 groups of 10 objects: pictures, texts, a button, a clip. A machine's screen has about as many.
std::string ownFormat() {
    // Every group holds nine children, five images here and four more below, so with the group
    // itself 30 groups make the 300 objects.
    std::string groups;
    for (int i = 0; i < 30; ++i) {
        // The comma goes before each group except the first, so the joined list has no trailing
        // one. Doubled braces come out of the format call as single braces.
        groups += fmt::format(R"({}{{"name": "group{}", "x": 10, "coordinate": "global", "_child": [)",
                              i ? "," : "", i);
        for (int k = 0; k < 5; ++k)
            groups += fmt::format(
                R"({{"_class": "scene.display.Image", "_texture": "art::r{}", "name": "p{}", "x": {}, "y": 20, "alpha": 0.9}},)",
                k, k, k * 30);
        // This text is appended without formatting, so its braces are single. It names the star
        // once as a plain string and once as an object that extends it and changes x.
        groups += R"("ui::star", {"_extends": "ui::star", "x": 3},
            {"_class": "scene.text.TextField", "width": 100, "height": 30, "text": "1,000", "fontSize": 20, "color": "0xffffff", "hAlign": "center"},
            {"_class": "kit.controls.Button", "upSkin": "art::r0", "downSkin": "art::r1", "label": "OK"}]})";
    }
    // The groups refer to the star as "ui::star", which ties this text to the table name "ui" that
    // build() registers it under.
    return fmt::format(
        R"({{"star": {{"_class": "scene.display.Image", "_texture": "art::r3", "touchable": false}}, "screen": {{"_child": [{}]}}}})",
        groups);
}

// Makes the same load in the other format: 30 sprites with seven images, a text field and a button
// each, plus the root around them.
std::string builderFormat() {
    auto texture = [](int k) {
        return fmt::format(R"({{"cls": "scene.textures.Texture", "textureName": "art::r{}"}})", k);
    };
    std::string groups;
    for (int i = 0; i < 30; ++i) {
        groups += fmt::format(
            R"({}{{"cls": "scene.display.Sprite", "customParams": {{}}, "params": {{"name": "g{}"}}, "children": [)",
            i ? "," : "", i);
        for (int k = 0; k < 7; ++k)
            groups += fmt::format(
                R"({{"cls": "scene.display.Image", "customParams": {{}}, "constructorParams": [{}], "params": {{"name": "p", "x": 4, "y": 5, "scaleX": 1}}}},)",
                texture(k % 4));
        groups += fmt::format(
            R"({{"cls": "scene.text.TextField", "customParams": {{}}, "constructorParams": [{{"value": 200}}, {{"value": 100}}, {{"value": ""}}],
            "params": {{"text": "1,000", "width": 80, "height": 30, "format": {{"cls": "scene.text.TextFormat", "params": {{"font": "Arial", "size": 20}}}}}}}},
            {{"cls": "kit.controls.Button", "customParams": {{}}, "params": {{"label": "OK", "upSkin": {}}}}}]}})",
            texture(0));
    }
    return fmt::format(
        R"({{"version": "2.0", "layout": {{"cls": "scene.display.Sprite", "params": {{"name": "root"}}, "children": [{}]}}}})",
        groups);
}

// Registers both layouts whichever one is measured, so the two runs differ only in the table and
// key they ask for.
void build(benchmark::State& state, const char* table, const char* key) {
    Platform platform = Platform::silent({});
    Engine engine(platform);
    Runtime runtime(engine);
    ORVO::startup({});
    // Log messages are dropped during the run, so writing them doesn't count as time for creating
    // objects; the old sink returns at the end.
    LogSink old = setLogSink([](std::string_view, std::string_view) {});
    auto& resources = ORVO::resourceManager();
    std::string regions;
    // The four regions start at x 0, 8, 16 and 24 and exactly fill the bitmap of 32 by 8.
    for (int k = 0; k < 4; ++k)
        regions += fmt::format(R"(<SubTexture name="r{}" x="{}" y="0" width="8" height="8"/>)", k, k * 8);
    resources.setData(
        "art",
        Value::object({{"bitmapData", make<Picture>(Bitmap{32, 8, std::vector<uint8_t>(32 * 8 * 4, 255)})},
                       {"xml", *Xml::parse("<TextureAtlas>" + regions + "</TextureAtlas>")}}));
    resources.setData("ui", *parseJson(ownFormat()));
    resources.setData("builder", *parseJson(builderFormat()));
    for (auto _ : state) {
        Ref<DisplayObject> built = ORVO::uiManager().createInstance(table, key);
        // Disposal isn't timed, but it happens in every round, so that objects of earlier rounds
        // don't pile up.
        state.PauseTiming();
        ORVO::uiManager().disposeInstance(std::move(built));
        state.ResumeTiming();
    }
    setLogSink(old);
}

BENCHMARK_CAPTURE(build, own, "ui", "screen")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(build, builder, "builder", "")->Unit(benchmark::kMillisecond);

}

BENCHMARK_MAIN();
