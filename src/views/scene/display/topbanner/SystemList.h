#pragma once
#include "base/Value.h"
#include "scene/Sprite.h"

namespace dunmire {

/// Switches that fan out from behind a button: its children "button_1" and on.
class SystemList : public Sprite {
public:
    bool isOpen() const { return _isOpen; }
    void setIsOpen(bool value);

    // fields that layouts set, with a "_" in front of the name
    int buttonHeight = 0;  ///< "_button_height"
    Value openButtonPoint; ///< place of each button when the list is open: [[x, y], ...]

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    bool _isOpen = false;
};

}
