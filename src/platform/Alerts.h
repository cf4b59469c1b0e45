#pragma once
#include <functional>
#include <string>
#include <vector>

namespace dunmire {

/// A message of the system itself, above everything, which works before any layout is loaded.
struct Alert {
    std::string title, text;
    std::vector<std::string> buttons;
    std::function<void(int button)> onButton = {}; ///< called once, from poll()
};

class Alerts {
public:
    virtual ~Alerts() = default;
    virtual void show(Alert alert) = 0;
    /// The one on screen, or null; only the silent platform keeps it for a test to answer.
    virtual const Alert* current() const = 0;
    virtual void press(int button) = 0;
    virtual void poll() = 0;
};

}
