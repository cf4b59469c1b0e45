#pragma once
#include <string>
#include <vector>

namespace dunmire {

/// One thing that the player or the system did to the window.
struct Input {
    enum class Kind {
        down,
        move,
        up,
        hover, ///< a finger or the mouse; x and y are window pixels
        leave, ///< the mouse left the window, or the system took a finger away before it was lifted
        wheel, ///< dy in lines
        keyDown,
        keyUp,
        text,
        back,   ///< the device's back key
        resize, ///< to x by y pixels
        activate,
        deactivate,
        graphicsLost, ///< the GPU has nothing any more of what it was given: a phone takes it in the background
        quit
    };
    Kind kind;
    int pointer = 0; ///< which finger; the mouse is 0
    float x = 0, y = 0, pressure = 1, dy = 0;
    int key = 0; ///< code as the developer console and the games know it: 13 Enter, 32 blank, 37 to 40 arrows,
                 ///< letters in upper case
    bool shift = false, control = false, alt = false;
    std::string text = {}; ///< what was typed, UTF-8
};

struct WindowOptions {
    std::string title = "Dunmire Slots";
    int width = 960, height = 640;
    bool fullScreen = false;
    bool waitForDisplay = true; ///< present() waits for the screen's own pace
};

/// The one window, with an OpenGL ES 3 context that is current from the start.
class Window {
public:
    virtual ~Window() = default;

    /// False on the silent platform: nothing may be drawn.
    virtual bool hasGl() const = 0;
    virtual int width() const = 0; ///< in pixels
    virtual int height() const = 0;
    virtual std::vector<Input> poll() = 0;
    /// Comes with the next poll, as if the player had done it: how tests press keys, turn the device and take
    /// the graphics away.
    virtual void push(Input input) = 0;
    virtual void present() = 0;

    virtual void setCursor(bool visible, bool hand) = 0;
    virtual void setKeepAwake(bool on) = 0;
    /// Hides the system's bars where there are any; an error tells why not.
    virtual std::string setImmersive(bool on) = 0;
    virtual void setTextInput(bool on) = 0;
};

}
