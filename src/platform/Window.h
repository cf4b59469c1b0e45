#pragma once
#include <string>
#include <vector>

namespace dunmire {

/// An input of the player or a change of the window.
struct Input {
    enum class Kind {
        down,
        move,
        up,
        hover, ///< the mouse moved without a button held; like down, move and up with x and y in window pixels
        leave, ///< the mouse left the window, or the system ended a touch before the finger was lifted
        wheel, ///< dy in lines
        keyDown,
        keyUp,
        text,
        back,   ///< the device's back key
        resize, ///< x and y are the new size in pixels
        activate,
        deactivate,
        graphicsLost, ///< all textures and buffers on the GPU are lost, as on a phone in the background
        quit
    };
    Kind kind;
    int pointer = 0; ///< 0 for the mouse, from 1 on for fingers
    float x = 0, y = 0, pressure = 1, dy = 0;
    /// Key code: 13 Enter, 32 blank, 37 to 40 arrows, letters in upper case; also used by the console
    int key = 0;
    bool shift = false, control = false, alt = false;
    std::string text = {}; ///< typed text, UTF-8
};

struct WindowOptions {
    std::string title = "Dunmire Slots";
    int width = 960, height = 640;
    bool fullScreen = false;
    bool waitForDisplay = true; ///< present() waits for the display's refresh
};

/// The game's only window. Its OpenGL ES 3 context is current from the start.
class Window {
public:
    virtual ~Window() = default;

    /// False on the silent platform, where no OpenGL function may be called.
    virtual bool hasGl() const = 0;
    virtual int width() const = 0; ///< window width in pixels
    virtual int height() const = 0;
    virtual std::vector<Input> poll() = 0;
    /// Adds an input to the next poll(), as if it came from the player. Tests use it to press keys, turn the
    /// device and lose the graphics.
    virtual void push(Input input) = 0;
    virtual void present() = 0;

    virtual void setCursor(bool visible, bool hand) = 0;
    virtual void setKeepAwake(bool on) = 0;
    /// Hides the system's bars, if there are any. Returns an error, or an empty text.
    virtual std::string setImmersive(bool on) = 0;
    virtual void setTextInput(bool on) = 0;
};

}
