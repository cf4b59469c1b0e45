#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

namespace dunmire {

/// A drawer at the right end of the bar. It opens for a moment whenever the bar appears, and closes when the
/// player spins.
class Menu : public Sprite {
public:
    Menu();
    bool isOpen() const { return _isOpen; }
    bool isOut() const { return _isOut; } ///< true if the drawer is open or opening
    /// Shows the badge "remind" on the handle while the closed drawer hides a button with a badge.
    void updateBadge();

    // visible width when closed and when open; layouts set them with a "_" in front of the name
    int baseWidth = 0, openWidth = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void appear();
    void vanish();
    void slide(bool open);

    float edge() const;

    bool _isOpen = false, _isOut = false;
    Scope::Id _delayClose = 0;
    Scope _shown;
};

}
