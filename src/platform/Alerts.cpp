#include "base/Log.h"
#include "platform/parts.h"

#include <SDL2/SDL.h>
#include <deque>

namespace dunmire {

namespace {

/// Alerts that wait in a row until somebody presses a button of the first.
class SilentAlerts : public Alerts {
public:
    void show(Alert alert) override { _waiting.push_back(std::move(alert)); }
    const Alert* current() const override { return _waiting.empty() ? nullptr : &_waiting.front(); }
    void press(int button) override {
        if (_waiting.empty()) return;
        _pressed.emplace_back(std::move(_waiting.front().onButton), button);
        _waiting.pop_front();
    }
    void poll() override {
        for (auto& [onButton, button] : std::exchange(_pressed, {})) {
            if (onButton) onButton(button);
        }
    }

private:
    std::deque<Alert> _waiting;
    std::vector<std::pair<std::function<void(int)>, int>> _pressed;
};

/// The system's own message boxes. While one is open the game stands still behind it.
class SdlAlerts : public SilentAlerts {
public:
    void poll() override {
        if (const Alert* alert = current(); alert && !_refused) ask(*alert);
        SilentAlerts::poll();
    }

private:
    void ask(const Alert& alert) {
        std::vector<SDL_MessageBoxButtonData> buttons;
        for (size_t i = 0; i < alert.buttons.size(); ++i)
            buttons.push_back({.flags = 0, .buttonid = int(i), .text = alert.buttons[i].c_str()});
        if (buttons.empty()) buttons.push_back({.flags = 0, .buttonid = 0, .text = "OK"});
        buttons.front().flags |= SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
        buttons.back().flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
        const SDL_MessageBoxData box{.flags = SDL_MESSAGEBOX_INFORMATION | SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT,
                                     .window = SDL_GL_GetCurrentWindow(),
                                     .title = alert.title.c_str(),
                                     .message = alert.text.c_str(),
                                     .numbuttons = int(buttons.size()),
                                     .buttons = buttons.data(),
                                     .colorScheme = nullptr};
        int button = 0;
        if (SDL_ShowMessageBox(&box, &button) != 0) {
            // it stays current(), so that the game can draw it itself
            _refused = true;
            return logWarning(fmt::format("No message box for \"{}\": {}", alert.title, SDL_GetError()));
        }
        // closed without a choice: as if by the last button, which is the one that refuses
        press(button < 0 ? int(buttons.size()) - 1 : button);
    }

    bool _refused = false;
};

}

std::unique_ptr<Alerts> makeSdlAlerts() { return std::make_unique<SdlAlerts>(); }
std::unique_ptr<Alerts> makeSilentAlerts() { return std::make_unique<SilentAlerts>(); }

}
