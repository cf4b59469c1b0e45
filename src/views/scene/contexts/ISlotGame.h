#pragma once
#include <cstdint>
#include <string>

namespace dunmire {

class BingoHandler;
class Context;
class EffectContext;
class IconFramesContext;
class LinesContext;
class ReelsContext;

/// A machine as its parts and the rest of the game see it: a single machine, a room of several machines, or one
/// machine of a room.
class ISlotGame {
public:
    virtual Context& context() = 0; ///< the screen itself: events of the machine are dispatched on it

    virtual BingoHandler* bingoHandler() = 0;
    // --- parts that a room as a whole does not have
    virtual LinesContext* lineContext() { return nullptr; }
    virtual IconFramesContext* frameContext() { return nullptr; }
    virtual ReelsContext* reelsContext() { return nullptr; }
    virtual EffectContext* effectContext() { return nullptr; }

    /// The machine to go to when this one is left; id 0 is the lobby.
    struct NewSlot {
        int id = 0, mode = -1;
    };
    virtual NewSlot openNewSlot() const = 0;
    virtual void setOpenNewSlot(NewSlot slot) = 0;

    virtual void exitSlot() = 0;
    virtual void spin() = 0;
    virtual void stopForce() = 0;
    virtual void betMax() = 0;
    virtual void showPaytable() = 0;

    virtual double win() const = 0;
    virtual void setWin(double value) = 0;
    virtual double bet() const = 0; ///< per line
    virtual void setBet(double value) = 0;
    virtual int line() const = 0;
    virtual void setLine(int value) = 0;
    virtual int maxLines() const = 0;
    virtual int64_t maxBet() const = 0;
    virtual void setMaxBet(int64_t value) = 0;
    virtual int slotCount() const = 0;
    virtual void setSlotCount(int value) = 0;

    /// Music of the moment; empty for the machine's usual music.
    virtual std::string music() const { return {}; }
    virtual bool isBusy() const = 0;
    virtual bool isFreeSpin() const = 0;
    virtual bool isScatter() const = 0;
    virtual bool isAutoSpin() const = 0;
    virtual void setAutoSpin(bool value) = 0;
    virtual bool isPause() const = 0; ///< true if the round's follow-up is held, as by a level-up
    virtual void setPause(bool value) = 0;

protected:
    ~ISlotGame() = default;
};

}
