#pragma once
#include "base/Value.h"
#include "scene/Sprite.h"

namespace dunmire {

/// Switches that fan out from behind a button: its children "button_1" and on.
class SystemList : public Sprite {
public:
    bool isOpen() const { return _isOpen; }
    void setIsOpen(bool value);

    // what layouts set, there with a "_" in front
    int buttonHeight = 0;  ///< "_button_height"
    Value openButtonPoint; ///< where each goes: [[x, y], ...]

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    bool _isOpen = false;
};

}
