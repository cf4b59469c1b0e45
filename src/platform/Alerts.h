#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace dunmire {

/// A message of the system itself, above everything, which works before any layout is loaded.
struct Alert {
    std::string title, text;
    std::vector<std::string> buttons;
    std::function<void(int button)> onButton = {}; ///< called once, from poll()
    uint32_t number = 0;                           ///< given by show()
};

/// Alerts wait in a row until somebody presses a button of the first. The display engine draws that one in
/// the window: the window systems' own message boxes depend on fonts and programs that many desktops lack.
class Alerts {
public:
    void show(Alert alert);
    /// The one on screen, or null.
    const Alert* current() const { return _waiting.empty() ? nullptr : &_waiting.front(); }
    void press(int button);
    void poll();

private:
    std::deque<Alert> _waiting;
    std::vector<std::pair<std::function<void(int)>, int>> _pressed;
    uint32_t _lastNumber = 0;
};

}
