#pragma once
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class Clip;
class SlotGame;

/// A bonus game that turns the machine's own reels. It dispatches the events of a spin with windows that it has
/// made itself, so the machine must stay open meanwhile ("bonus_effect" 0).
class MachineReelsGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;

protected:
    /// Called for each symbol that enters a reel, with the data of the reel's "change" event.
    virtual void dress(DisplayObject& symbol, int id, const Value& step);
    /// Symbols with other ids are darkened.
    virtual bool isBright(int id) const = 0;

    /// Turns all reels, stops them on this window (cells row by row), and ends when they rest.
    Script spin(std::vector<int> window);
    /// The bounds of a cell's symbol, in the space of an object.
    Rect placeOf(int cell, const DisplayObject& space) const;
    /// Builds a row of "ui_slot" over a cell, in front of the reels. It stays for `seconds`, or until the game
    /// closes if that is 0.
    Ref<DisplayObject> cover(int cell, const std::string& row, double seconds = 0);
};

}
