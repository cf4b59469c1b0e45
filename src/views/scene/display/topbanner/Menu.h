#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

namespace dunmire {

/// A drawer at the right end of the bar. It shows for a moment what is in it whenever the bar appears, and goes
/// in when the player spins.
class Menu : public Sprite {
public:
    Menu();
    bool isOpen() const { return _isOpen; }
    bool isOut() const { return _isOut; } ///< or on its way there
    /// Its own badge "remind", on the handle, shows while the drawer hides a button with one.
    void updateBadge();

    // what layouts set, there with a "_" in front: how much of it can be seen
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
