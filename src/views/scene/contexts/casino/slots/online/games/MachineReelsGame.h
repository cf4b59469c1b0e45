#pragma once
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class Clip;
class SlotGame;

/// A bonus game that turns the machine's own reels. It sends the events of a spin, with windows that it has
/// made itself, so the machine must stay open meanwhile ("bonus_effect" 0).
class MachineReelsGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;

protected:
    /// A symbol that enters a reel, with the data of the reel's "change".
    virtual void dress(DisplayObject& symbol, int id, const Value& step);
    /// Only these ids stay bright.
    virtual bool isBright(int id) const = 0;

    /// Turns all reels, and stops them on that window, row by row. Ends when they have come to rest.
    Script spin(std::vector<int> window);
    /// The place of a cell, in the space of an object.
    Rect placeOf(int cell, const DisplayObject& space) const;
    /// Builds a row of "ui_slot" over that cell, in front of the reels, until the game closes or its time is
    /// up.
    Ref<DisplayObject> cover(int cell, const std::string& row, double seconds = 0);
};

}
