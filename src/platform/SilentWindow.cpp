/*
 * Stands in for a window without showing anything: inputs come only from push(), wait in a list,
 * and are handed over once, in order, by the next poll().
 */
#include "platform/parts.h"

namespace dunmire {

namespace {

class SilentWindow : public Window {
public:
    bool hasGl() const override { return false; }
    int width() const override { return _width; }
    int height() const override { return _height; }
    std::vector<Input> poll() override { return std::exchange(_waiting, {}); }
    void push(Input input) override {
        // The new size holds at once, so width() and height() already return it before poll()
        // delivers the resize input.
        if (input.kind == Input::Kind::resize) {
            _width = int(input.x);
            _height = int(input.y);
        }
        _waiting.push_back(std::move(input));
    }
    void present() override {}
    void setCursor(bool, bool) override {}
    void setKeepAwake(bool) override {}
    std::string setImmersive(bool) override { return {}; }
    void setTextInput(bool) override {}

private:
    int _width = 960, _height = 640;
    std::vector<Input> _waiting;
};

}

std::unique_ptr<Window> makeSilentWindow() { return std::make_unique<SilentWindow>(); }

}
