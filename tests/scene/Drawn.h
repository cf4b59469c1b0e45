#pragma once
#include "scene/Engine.h"
#include "scene/Painter.h"

namespace dunmire {

/// Draws to an invisible window, so that tests can read the pixels.
class Drawn : public testing::Test {
protected:
    static constexpr int WIDTH = 480, HEIGHT = 320;
    explicit Drawn(int width = WIDTH, int height = HEIGHT)
        : width(width), height(height),
          platform(Platform::desktop({.width = width, .height = height, .waitForDisplay = false},
                                     {.storage = testing::TempDir() + "drawn"})) {}
    const int width, height;
    Result<Platform> platform;
    std::unique_ptr<Engine> engine;
    Bitmap picture;

    void SetUp() override {
        ASSERT_TRUE(platform) << platform.error();
        engine = std::make_unique<Engine>(*platform, width, height);
    }
    Stage& stage() { return engine->stage(); }
    void draw() { picture = engine->screenshot(); }

    /// Colour of a drawn pixel as 0xRRGGBB.
    Color at(int x, int y) const {
        const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
        return Color(pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
    }
    /// If DUNMIRE_PICTURES is set to a folder, the drawn picture is also saved there.
    void TearDown() override {
        const char* folder = std::getenv("DUNMIRE_PICTURES");
        auto* test = testing::UnitTest::GetInstance()->current_test_info();
        if (!folder || picture.pixels.empty()) return;
        auto file = encodePng(picture);
        ASSERT_TRUE(file) << file.error();
        ASSERT_TRUE(platform->files->write(std::string(folder) + "/" + test->name() + ".png", *file));
    }
};

}
