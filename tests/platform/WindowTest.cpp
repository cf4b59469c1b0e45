/*
 * Checks the desktop window through real SDL events and OpenGL calls. Helpers build SDL events,
 * the tests push them into SDL's queue, and describe turns the inputs that poll returns into one
 * line of text to compare. Other tests draw a pixel and read it back, and make sure that opening a
 * window leaves no shader cache of the driver behind.
 */
#include "tests/support/TestServer.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

using namespace dunmire;

namespace {

std::string describe(const std::vector<Input>& inputs) {
    // The names are looked up by the number of the kind, so they must keep the order of the enum.
    // The assertion below notices a different count but not a different order.
    static constexpr const char* NAMES[] = {"down",   "move",     "up",         "hover",        "leave",
                                            "wheel",  "keyDown",  "keyUp",      "text",         "back",
                                            "resize", "activate", "deactivate", "graphicsLost", "quit"};
    static_assert(std::size(NAMES) == int(Input::Kind::quit) + 1);
    std::string text;
    for (const Input& input : inputs) {
        text += NAMES[int(input.kind)];
        // The kinds up to the wheel belong to a pointer and show its number. A touch with pointer
        // 1 at 200, 100 reads "down1(200,100) ", while coordinates that are both 0 are left out.
        if (input.kind <= Input::Kind::wheel) text += fmt::format("{}", input.pointer);
        if (input.x || input.y) text += fmt::format("({},{})", input.x, input.y);
        if (input.dy) text += fmt::format("*{}", input.dy);
        if (input.key) text += fmt::format("[{}{}]", input.shift ? "shift " : "", input.key);
        text += input.text + " ";
    }
    return text;
}

SDL_Event mouse(Uint32 type, int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
    SDL_Event event{.type = type};
    // SDL_Event is a union, so only the member that belongs to the type may be filled in.
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = x;
        event.motion.y = y;
    } else {
        event.button.button = button;
        event.button.x = x;
        event.button.y = y;
    }
    return event;
}

// SDL gives touches as fractions of the window: 0.5, 0.5 in the window of 400 by 200 below is the
// point 200, 100.
SDL_Event finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event event{.type = type};
    event.tfinger.fingerId = id;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
}

SDL_Event key(Uint32 type, SDL_Keycode code, Uint16 modifiers = 0) {
    SDL_Event event{.type = type};
    event.key.keysym.sym = code;
    event.key.keysym.mod = modifiers;
    return event;
}

SDL_Event window(Uint8 what) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = what;
    return event;
}

}

TEST(Window, DrawsOffScreen) {
    Bench bench;
    auto platform = Platform::desktop({.width = 320, .height = 200}, {.storage = bench.folder});
    ASSERT_TRUE(platform) << platform.error();
    Window& window = *platform->window;
    EXPECT_TRUE(window.hasGl());
    EXPECT_EQ(window.width(), 320);
    EXPECT_EQ(window.height(), 200);
    glClearColor(1, 0.5f, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    std::array<uint8_t, 4> pixel{};
    // The pixel is read before present, because the content of the back buffer is undefined after
    // a swap.
    glReadPixels(100, 100, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    EXPECT_EQ(pixel[0], 255);
    // Half of 255 is 127.5, which may be rounded either way.
    EXPECT_NEAR(pixel[1], 128, 1);
    EXPECT_EQ(pixel[2], 0);
    window.present();
}

/// The driver would map that file into memory, and a full disk would end the game.
TEST(Window, OpensWithoutTheDriversShaderFile) {
    Bench bench;
    ::setenv("XDG_CACHE_HOME", bench.folder.c_str(), 1);
    // The variable points the driver's cache at this test's own folder while the window opens, so
    // a cache folder created then would be found below.
    auto platform = Platform::desktop({.width = 320, .height = 200}, {.storage = bench.folder + "/storage"});
    ::unsetenv("XDG_CACHE_HOME");
    ASSERT_TRUE(platform) << platform.error();
    EXPECT_FALSE(platform->files->exists(bench.folder + "/mesa_shader_cache"));
}

TEST(Window, ReportsThePlayersInput) {
    Bench bench;
    auto platform = Platform::desktop({.width = 400, .height = 200}, {.storage = bench.folder});
    ASSERT_TRUE(platform) << platform.error();
    // Takes away the events that opening the window itself caused, so that the first case starts
    // with an empty queue.
    platform->window->poll();
    struct Case {
        std::vector<SDL_Event> events;
        std::string inputs;
    };
    SDL_Event typed{.type = SDL_TEXTINPUT};
    std::strcpy(typed.text.text, "\xc3\xa9");
    // The cases share one window and run in order. The mouse is pointer 0 and fingers count from
    // 1: when finger 0 lifts, its number 1 goes to finger 901, while 900 keeps 2. Both are still
    // down when the next case minimizes the window, which gives "leave1 leave2". Hiding it
    // afterwards must not deactivate the game a second time.
    for (Case& c : std::vector<Case>{
             {{mouse(SDL_MOUSEMOTION, 5, 6), mouse(SDL_MOUSEBUTTONDOWN, 5, 6), mouse(SDL_MOUSEMOTION, 7, 8),
               mouse(SDL_MOUSEBUTTONUP, 9, 9), mouse(SDL_MOUSEMOTION, 1, 2)},
              "hover0(5,6) down0(5,6) move0(7,8) up0(9,9) hover0(1,2) "},
             {{mouse(SDL_MOUSEBUTTONDOWN, 5, 6, SDL_BUTTON_RIGHT),
               mouse(SDL_MOUSEBUTTONUP, 5, 6, SDL_BUTTON_RIGHT)},
              ""},
             // pointer numbers are small and used again, whatever ids the system assigns
             {{finger(SDL_FINGERDOWN, 0, 0.5f, 0.5f), finger(SDL_FINGERDOWN, 900, 0.25f, 1),
               finger(SDL_FINGERUP, 0, 0.5f, 0.5f), finger(SDL_FINGERDOWN, 901, 1, 1),
               finger(SDL_FINGERMOTION, 900, 0.5f, 1)},
              "down1(200,100) down2(100,200) up1(200,100) down1(400,200) move2(200,200) "},
             // the game goes to the background during two touches
             {{window(SDL_WINDOWEVENT_MINIMIZED), window(SDL_WINDOWEVENT_HIDDEN),
               window(SDL_WINDOWEVENT_RESTORED)},
              "leave1 leave2 deactivate activate "},
             {{key(SDL_KEYDOWN, SDLK_a, KMOD_LSHIFT), key(SDL_KEYUP, SDLK_SPACE), key(SDL_KEYDOWN, SDLK_RIGHT),
               key(SDL_KEYDOWN, SDLK_KP_ENTER), key(SDL_KEYDOWN, SDLK_7), typed},
              "keyDown[shift 65] keyUp[32] keyDown[39] keyDown[13] keyDown[55] text\xc3\xa9 "},
             {{key(SDL_KEYDOWN, SDLK_ESCAPE), key(SDL_KEYUP, SDLK_ESCAPE), key(SDL_KEYDOWN, SDLK_AC_BACK),
               SDL_Event{.type = SDL_QUIT}},
              "back back quit "},
         }) {
        // The events of a case are queued first, so a single poll must translate them in order.
        for (SDL_Event& event : c.events) SDL_PushEvent(&event);
        EXPECT_EQ(describe(platform->window->poll()), c.inputs);
    }
    // An input pushed directly comes out of the next poll, and a resize also changes the size that
    // the window reports. Other inputs may come before it, so only the end of the text is
    // compared.
    platform->window->push({.kind = Input::Kind::resize, .x = 300, .y = 500});
    EXPECT_TRUE(describe(platform->window->poll()).ends_with("resize(300,500) "));
    EXPECT_EQ(platform->window->height(), 500);
}
