#include "platform/parts.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

namespace dunmire {

namespace {

/// Converts SDL's key codes to those of Input::key.
int keyCode(SDL_Keycode key) {
    if (key >= SDLK_a && key <= SDLK_z) return key - SDLK_a + 'A';
    if (key >= SDLK_0 && key <= SDLK_9) return key;
    if (key >= SDLK_F1 && key <= SDLK_F12) return key - SDLK_F1 + 112;
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return key - SDLK_KP_1 + 97;
    switch (key) {
    case SDLK_BACKSPACE: return 8;
    case SDLK_TAB: return 9;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return 13;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT: return 16;
    case SDLK_LCTRL:
    case SDLK_RCTRL: return 17;
    case SDLK_LALT:
    case SDLK_RALT: return 18;
    case SDLK_CAPSLOCK: return 20;
    case SDLK_SPACE: return 32;
    case SDLK_PAGEUP: return 33;
    case SDLK_PAGEDOWN: return 34;
    case SDLK_END: return 35;
    case SDLK_HOME: return 36;
    case SDLK_LEFT: return 37;
    case SDLK_UP: return 38;
    case SDLK_RIGHT: return 39;
    case SDLK_DOWN: return 40;
    case SDLK_INSERT: return 45;
    case SDLK_DELETE: return 46;
    case SDLK_KP_0: return 96;
    case SDLK_KP_MULTIPLY: return 106;
    case SDLK_KP_PLUS: return 107;
    case SDLK_KP_MINUS: return 109;
    case SDLK_KP_PERIOD: return 110;
    case SDLK_KP_DIVIDE: return 111;
    case SDLK_SEMICOLON: return 186;
    case SDLK_EQUALS: return 187;
    case SDLK_COMMA: return 188;
    case SDLK_MINUS: return 189;
    case SDLK_PERIOD: return 190;
    case SDLK_SLASH: return 191;
    case SDLK_BACKQUOTE: return 192;
    case SDLK_LEFTBRACKET: return 219;
    case SDLK_BACKSLASH: return 220;
    case SDLK_RIGHTBRACKET: return 221;
    case SDLK_QUOTE: return 222;
    default: return 0;
    }
}

/// Mesa's drivers keep compiled shaders in a file that they map into memory, and a full disk would end the game
/// with a bus error. The game has few shaders, so it goes without that file. The drivers read the variable when
/// they are loaded; programs that the game opens later must not inherit it.
class NoShaderFile {
public:
    NoShaderFile() { ::setenv(NAME, "true", 0); }
    ~NoShaderFile() {
        if (!_isOwn) ::unsetenv(NAME);
    }

private:
    static constexpr const char* NAME = "MESA_SHADER_CACHE_DISABLE";
    const bool _isOwn = std::getenv(NAME); ///< set by the player
};

class SdlWindow : public Window {
public:
    ~SdlWindow() override {
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        for (SDL_Cursor* cursor : {_arrow, _hand}) {
            if (cursor) SDL_FreeCursor(cursor);
        }
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    /// Opens the window. Returns an empty text, or the reason of the failure.
    std::string create(const WindowOptions& options) {
        const NoShaderFile guard;
        // SDL must not create mouse events from touches, nor touches from mouse events
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return SDL_GetError();
        // SDL falls back to this driver without a display, and the game would run invisibly
        if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !SDL_GetHint(SDL_HINT_VIDEODRIVER))
            return "there is no display";

        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        for (SDL_GLattr colour : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
            SDL_GL_SetAttribute(colour, 8);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
        const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                             (options.fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        // X11 offers OpenGL through GLX or EGL. GLX is tried first, because it shows a picture that was drawn
        // by the processor through shared memory, while EGL sends it piece by piece. But only EGL has OpenGL ES
        // everywhere.
        std::string reason = open(options, flags);
        if (!reason.empty() && std::string_view(SDL_GetCurrentVideoDriver()) == "x11") {
            SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
            reason = open(options, flags);
        }
        if (!reason.empty()) return reason;
        SDL_GL_SetSwapInterval(options.waitForDisplay ? 1 : 0);
        SDL_StopTextInput();
        measure();
        return {};
    }

    void describe(Device::Facts& facts) const {
        auto text = [](GLenum name) {
            auto* found = reinterpret_cast<const char*>(glGetString(name));
            return std::string(found ? found : "");
        };
        facts.graphics = fmt::format("{} / {}", text(GL_RENDERER), text(GL_VERSION));
        const int display = std::max(0, SDL_GetWindowDisplayIndex(_window));
        SDL_DisplayMode mode;
        if (SDL_GetDesktopDisplayMode(display, &mode) == 0) {
            facts.screenWidth = mode.w;
            facts.screenHeight = mode.h;
        }
        float dpi = 0;
        if (SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr) == 0 && dpi > 0) facts.dpi = int(dpi + 0.5f);
    }

    bool hasGl() const override { return true; }
    int width() const override { return _width; }
    int height() const override { return _height; }

    std::vector<Input> poll() override {
        std::vector<Input> inputs;
        SDL_Event event;
        while (SDL_PollEvent(&event)) translate(event, inputs);
        // add the inputs of push(); a pushed resize doesn't turn the window, but listeners get the new size
        std::move(_pushed.begin(), _pushed.end(), std::back_inserter(inputs));
        _pushed.clear();
        return inputs;
    }
    void push(Input input) override {
        if (input.kind == Input::Kind::resize) {
            SDL_SetWindowSize(_window, int(input.x / _density), int(input.y / _density));
            measure();
            input.x = float(_width);
            input.y = float(_height);
        }
        if (input.kind == Input::Kind::graphicsLost) {
            const int interval = SDL_GL_GetSwapInterval();
            SDL_GL_DeleteContext(_context);
            _context = SDL_GL_CreateContext(_window);
            SDL_GL_SetSwapInterval(interval);
        }
        _pushed.push_back(std::move(input));
    }

    void present() override { SDL_GL_SwapWindow(_window); }

    void setCursor(bool visible, bool hand) override {
        if (visible != _cursorVisible) SDL_ShowCursor(visible ? SDL_ENABLE : SDL_DISABLE);
        _cursorVisible = visible;
        if (hand == _cursorHand) return;
        _cursorHand = hand;
        SDL_Cursor*& cursor = hand ? _hand : _arrow;
        if (!cursor) cursor = SDL_CreateSystemCursor(hand ? SDL_SYSTEM_CURSOR_HAND : SDL_SYSTEM_CURSOR_ARROW);
        if (cursor) SDL_SetCursor(cursor);
    }
    void setKeepAwake(bool on) override { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    std::string setImmersive(bool on) override {
        // only phones have system bars above the game; on a desktop the player chooses the window's size
        const std::string_view system = SDL_GetPlatform();
        if (system != "Android" && system != "iOS") return {};
        if (SDL_SetWindowFullscreen(_window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
            return SDL_GetError();
        return {};
    }
    void setTextInput(bool on) override { on ? SDL_StartTextInput() : SDL_StopTextInput(); }

private:
    /// Creates the window and its OpenGL context. Returns an empty text, or the reason of the failure.
    std::string open(const WindowOptions& options, Uint32 flags) {
        if (_window) SDL_DestroyWindow(_window);
        _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                   options.width, options.height, flags);
        if (!_window) return SDL_GetError();
        _context = SDL_GL_CreateContext(_window);
        return _context ? "" : fmt::format("no OpenGL ES 3: {}", SDL_GetError());
    }

    void measure() {
        int logicalWidth = 0;
        SDL_GetWindowSize(_window, &logicalWidth, nullptr);
        SDL_GL_GetDrawableSize(_window, &_width, &_height);
        // on dense screens the window system's unit is larger than a pixel
        _density = logicalWidth > 0 ? float(_width) / float(logicalWidth) : 1;
    }

    /// The pointer number of a finger, from 1 on; numbers of lifted fingers are used again. The mouse is 0.
    int pointerOf(SDL_FingerID finger) {
        size_t free = _fingers.size();
        for (size_t i = 0; i < _fingers.size(); ++i) {
            if (_fingers[i] == finger) return int(i) + 1;
            if (!_fingers[i]) free = std::min(free, i);
        }
        if (free == _fingers.size()) _fingers.emplace_back();
        _fingers[free] = finger;
        return int(free) + 1;
    }

    /// Ends all touches when the game goes to the background, without a tap on what they held.
    void dropPointers(std::vector<Input>& inputs) {
        for (size_t i = 0; i < _fingers.size(); ++i) {
            if (_fingers[i]) inputs.push_back({.kind = Input::Kind::leave, .pointer = int(i) + 1});
        }
        _fingers.clear();
        if (std::exchange(_mouseDown, false)) inputs.push_back({.kind = Input::Kind::leave});
    }

    void setActive(bool active, std::vector<Input>& inputs) {
        if (std::exchange(_active, active) == active) return;
        if (!active) dropPointers(inputs);
        inputs.push_back({.kind = active ? Input::Kind::activate : Input::Kind::deactivate});
    }

    void translate(const SDL_Event& event, std::vector<Input>& inputs) {
        using Kind = Input::Kind;
        auto mouse = [&](Kind kind, int x, int y) {
            inputs.push_back({.kind = kind, .x = float(x) * _density, .y = float(y) * _density});
        };
        switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button != SDL_BUTTON_LEFT) break;
            _mouseDown = true;
            mouse(Kind::down, event.button.x, event.button.y);
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT || !std::exchange(_mouseDown, false)) break;
            mouse(Kind::up, event.button.x, event.button.y);
            break;
        case SDL_MOUSEMOTION:
            mouse(_mouseDown ? Kind::move : Kind::hover, event.motion.x, event.motion.y);
            break;
        case SDL_MOUSEWHEEL: {
            int x, y;
            SDL_GetMouseState(&x, &y);
            mouse(Kind::wheel, x, y);
            inputs.back().dy =
                event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -event.wheel.preciseY : event.wheel.preciseY;
            break;
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const SDL_TouchFingerEvent& finger = event.tfinger;
            // a touch pad's fingers only move the mouse
            const SDL_TouchDeviceType type = SDL_GetTouchDeviceType(finger.touchId);
            if (type == SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE || type == SDL_TOUCH_DEVICE_INDIRECT_RELATIVE) break;
            // + 1, because 0 marks a free place in _fingers and the system may use it as an id
            const int pointer = pointerOf(finger.fingerId + 1);
            inputs.push_back({.kind = event.type == SDL_FINGERDOWN ? Kind::down
                                      : event.type == SDL_FINGERUP ? Kind::up
                                                                   : Kind::move,
                              .pointer = pointer,
                              .x = finger.x * float(_width),
                              .y = finger.y * float(_height),
                              .pressure = finger.pressure});
            if (event.type == SDL_FINGERUP) _fingers[size_t(pointer) - 1] = 0;
            break;
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            const bool down = event.type == SDL_KEYDOWN;
            const SDL_Keysym& key = event.key.keysym;
            if (key.sym == SDLK_AC_BACK || key.sym == SDLK_ESCAPE) {
                if (down && !event.key.repeat) inputs.push_back({.kind = Kind::back});
                break;
            }
            const int code = keyCode(key.sym);
            if (!code) break;
            inputs.push_back({.kind = down ? Kind::keyDown : Kind::keyUp,
                              .key = code,
                              .shift = (key.mod & KMOD_SHIFT) != 0,
                              .control = (key.mod & KMOD_CTRL) != 0,
                              .alt = (key.mod & KMOD_ALT) != 0});
            break;
        }
        case SDL_TEXTINPUT: inputs.push_back({.kind = Kind::text, .text = event.text.text}); break;
        case SDL_WINDOWEVENT:
            switch (event.window.event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                measure();
                inputs.push_back({.kind = Kind::resize, .x = float(_width), .y = float(_height)});
                break;
            case SDL_WINDOWEVENT_LEAVE:
                if (!_mouseDown) inputs.push_back({.kind = Kind::leave});
                break;
            case SDL_WINDOWEVENT_MINIMIZED:
            case SDL_WINDOWEVENT_HIDDEN: setActive(false, inputs); break;
            case SDL_WINDOWEVENT_RESTORED:
            case SDL_WINDOWEVENT_MAXIMIZED:
            case SDL_WINDOWEVENT_SHOWN: setActive(true, inputs); break;
            }
            break;
        case SDL_APP_DIDENTERBACKGROUND: setActive(false, inputs); break;
        case SDL_APP_WILLENTERFOREGROUND: setActive(true, inputs); break;
        case SDL_RENDER_DEVICE_RESET:
            // SDL has already created a new context
            _context = SDL_GL_GetCurrentContext();
            inputs.push_back({.kind = Kind::graphicsLost});
            break;
        case SDL_APP_TERMINATING:
        case SDL_QUIT: inputs.push_back({.kind = Kind::quit}); break;
        }
    }

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    SDL_Cursor *_arrow = nullptr, *_hand = nullptr;
    int _width = 0, _height = 0;
    float _density = 1;
    std::vector<SDL_FingerID> _fingers;
    std::vector<Input> _pushed;
    bool _mouseDown = false, _active = true, _cursorVisible = true, _cursorHand = false;
};

}

Result<std::unique_ptr<Window>> makeSdlWindow(const WindowOptions& options, Device::Facts& facts) {
    auto window = std::make_unique<SdlWindow>();
    if (std::string error = window->create(options); !error.empty())
        return Error{fmt::format("The window could not be opened: {}", error)};
    window->describe(facts);
    return std::unique_ptr<Window>(std::move(window));
}

}
