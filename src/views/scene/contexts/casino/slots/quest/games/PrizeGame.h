#pragma once
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A bonus game of the quest machines: whatever the player picks holds the one number that the server has sent,
/// and what he has left lying shows what else there might have been.
class PrizeGame : public PickGame {
protected:
    using PickGame::PickGame;
    void settle(bool isWhole) override;
    int prize() const; ///< more of them than one mean nothing
    /// Numbers for so many other things, from the machine's own chances.
    std::vector<double> otherPrizes(int count) const;

    /// On top of the game's root, with all clips in it running. Clips outside a layout's root stand still.
    Ref<DisplayObject> putMoving(const std::string& row);
    /// Breathes between the two blurs until the filter is exchanged.
    void pulse(Ref<DisplayObject> thing, Color color, double from, double to, double seconds);
    /// Gives a picture the shades of that colour.
    static void tint(DisplayObject& picture, Color color);
};

}
