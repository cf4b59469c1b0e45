#include "platform/Platform.h"

#include <GLES3/gl3.h>

using namespace dunmire;

TEST(Window, DrawsOffScreen) {
    auto platform = Platform::desktop({.width = 320, .height = 200});
    ASSERT_TRUE(platform) << platform.error();
    Window& window = *platform->window;
    EXPECT_TRUE(window.hasGl());
    EXPECT_EQ(window.width(), 320);
    EXPECT_EQ(window.height(), 200);
    glClearColor(1, 0.5f, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    std::array<uint8_t, 4> pixel{};
    glReadPixels(100, 100, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    EXPECT_EQ(pixel[0], 255);
    EXPECT_NEAR(pixel[1], 128, 1);
    EXPECT_EQ(pixel[2], 0);
    window.present();
}
