#pragma once
#include "scene/Sprite.h"

namespace dunmire {

struct Alert;
class Alerts;
class KeyEvent;
class Stage;
class TextField;
class TouchEvent;

/// Shows the current alert above everything else and blocks all touches below.
class AlertBox : public Sprite {
public:
    /// There must be a current alert; the box shows only that one.
    AlertBox(Alerts& alerts, Stage& stage);
    void dispose() override;
    uint32_t number() const { return _number; }

private:
    Sprite& addButton(const std::string& label, float width, bool main);
    void place();
    void button_onTouch(TouchEvent& event);
    void stage_onKeyDown(KeyEvent& event);

    Alerts& _alerts;
    Stage& _stage;
    uint32_t _number;
    Ref<DisplayObject> _shade, _panel;
};

}
