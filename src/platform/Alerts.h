#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace dunmire {

/// A message box of the platform, drawn above the whole display. It works before any layout is loaded.
struct Alert {
    std::string title, text;
    std::vector<std::string> buttons;
    std::function<void(int button)> onButton = {}; ///< called once, from Alerts::poll()
    int back = -1;                                 ///< button that the back key presses, or none
    uint32_t number = 0;                           ///< id, assigned by show()
};

/// A queue of alerts; the next one appears when the player has pressed a button of the current one. The engine
/// draws it in the window, because the window systems' own message boxes need fonts and programs that many
/// desktops lack.
class Alerts {
public:
    void show(Alert alert);
    /// The alert on screen, or null.
    const Alert* current() const { return _waiting.empty() ? nullptr : &_waiting.front(); }
    void press(int button);
    void poll();

private:
    std::deque<Alert> _waiting;
    std::vector<std::pair<std::function<void(int)>, int>> _pressed;
    uint32_t _lastNumber = 0;
};

}
