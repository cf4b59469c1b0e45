#pragma once
#include "scene/Sprite.h"

#include <string>

namespace dunmire {

/// A hint beside a button. Touches go through it.
class ToolTip : public Sprite {
public:
    /// `message` is a text, or ToolTipId::LEVEL for a panel about the player's level.
    ToolTip(const std::string& message, Point anchor);

    void setMsg(const std::string& message);
    Point position() const { return _anchor; }
    /// Sets the upper left corner, as far as the screen has room.
    void setPosition(Point anchor);

private:
    static Ref<DisplayObject> createText(const std::string& message);
    static Ref<DisplayObject> createLevelPanel();
    Point _anchor;
};

}
