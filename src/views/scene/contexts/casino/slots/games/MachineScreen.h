#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"

#include <functional>

namespace dunmire {

class DisplayObject;
class SlotSetting;

/// What the screens of all machines do alike, whether one plays or several side by side: how the player comes
/// in and how he leaves, in the middle of a round too.
class MachineScreen : public Context, public ISlotGame {
public:
    ~MachineScreen() override;
    SlotSetting& setting() const { return *_setting; }

    void open(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;
    void onDisposed() override;

    Context& context() override { return *this; }
    BingoHandler* bingoHandler() override { return _bingoHandler.get(); }
    NewSlot openNewSlot() const override { return _openNewSlot; }
    void setOpenNewSlot(NewSlot slot) override { _openNewSlot = slot; }
    /// Disposes of the screen and of all that belongs to the machine, and then goes where openNewSlot() leads.
    void exitSlot() override;
    void showPaytable() override;
    bool isPause() const override { return _isPause; }
    void setPause(bool value) override { _isPause = value; }

    /// As long as a finger rests on the object, every result is shown at once.
    static void serveForceStop(DisplayObject* area, Scope& open, std::function<void()> stopForce);

    /// For spins that the server has not answered yet: hears so many answers.
    static void awaitSpin(std::function<void(const Value& reply)> onAnswer, int count = 1);
    /// What the server has paid, where no round is left to show it.
    static void credit(double coins, double exp);

protected:
    MachineScreen(std::string table, std::string key = {});

    /// It is torn away, perhaps in the middle of a round: what the server has paid, or will, is the player's.
    virtual void settle() = 0;

    /// While the machine is open, its own sounds stand for the shared ones, as far as it has them.
    void preferSounds(bool on) const;
    /// The sounds of the place itself, until it closes.
    void playBackgroundSounds();

    Ref<SlotSetting> _setting;
    Ref<BingoHandler> _bingoHandler;
    Value _args; ///< of the opening; none when it opens again
    bool _isPause = false;
    bool _isLeft = false; ///< the player is on the way out

private:
    NewSlot _openNewSlot;
};

}
