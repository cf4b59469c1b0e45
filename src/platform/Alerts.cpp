/*
 * Queues alerts; press() removes the front one and stores its callback, which runs in the next
 * poll().
 */
#include "platform/Alerts.h"

#include "base/Guard.h"

namespace dunmire {

void Alerts::show(Alert alert) {
    alert.number = ++_lastNumber;
    if (alert.buttons.empty()) alert.buttons.emplace_back("OK");
    _waiting.push_back(std::move(alert));
}

void Alerts::press(int button) {
    if (_waiting.empty()) return;
    _pressed.emplace_back(std::move(_waiting.front().onButton), button);
    _waiting.pop_front();
}

void Alerts::poll() {
    // The list is emptied first, so a callback may call press() or poll() itself.
    for (auto& [onButton, button] : std::exchange(_pressed, {})) {
        if (onButton) guarded([&] { onButton(button); });
    }
}

}
