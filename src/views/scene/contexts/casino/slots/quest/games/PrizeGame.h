#pragma once
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A bonus game of the quest machines. Whatever object the player picks, it holds the one number that the
/// server has sent; the other objects show what else they might have held.
class PrizeGame : public PickGame {
protected:
    using PickGame::PickGame;
    void settle(bool isWhole) override;
    int prize() const; ///< the server's first number; further ones are ignored
    /// Numbers for `count` other objects, drawn with the machine's own chances.
    std::vector<double> otherPrizes(int count) const;

    /// Puts an object on top of the game's root and starts all clips in it, because clips outside a layout's
    /// root stand still.
    Ref<DisplayObject> putMoving(const std::string& row);
    /// Gives the object a glow whose blur swings between `from` and `to`, until the object gets another filter.
    void pulse(Ref<DisplayObject> thing, Color color, double from, double to, double seconds);
    /// Gives a picture the shades of a colour.
    static void tint(DisplayObject& picture, Color color);
};

}
