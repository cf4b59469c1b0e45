#pragma once
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

#include <vector>

namespace dunmire {

class Clip;
class SlotGame;

/// A bonus game that turns the machine's own reels. It sends the events of a spin, with windows that it has
/// made itself, so the machine must stay open meanwhile ("bonus_effect" 0).
class MachineReelsGame : public BonusGame {
public:
    using BonusGame::BonusGame;
    void onOpened() override;
    void onClosed() override;
    /// Nothing: it plays by itself.
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual Script play() = 0; ///< when it has come to its end, onComplete() follows
    /// A symbol that enters a reel, with the data of the reel's "change".
    virtual void dress(DisplayObject& symbol, int id, const Value& step);
    /// Only these ids stay bright.
    virtual bool isBright(int id) const = 0;

    SlotGame* machine() const; ///< null while it is being left
    /// Turns all reels, and stops them on that window, row by row. Ends when they have come to rest.
    Script spin(std::vector<int> window);
    /// The place of a cell, in the space of an object.
    Rect placeOf(int cell, const DisplayObject& space) const;
    DisplayObject* part(std::string_view name) const { return root()->child(name); }
    void write(std::string_view name, const std::string& text) const;

private:
    Script playToTheEnd();
};

}
