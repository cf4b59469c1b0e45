#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"

#include <functional>

namespace dunmire {

class DisplayObject;
class SlotSetting;

/// The base of all machines' screens, for a single machine and for a room of several: how the player enters and
/// leaves, also in the middle of a round.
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
    /// Disposes of the screen and of all that belongs to the machine, then loads openNewSlot() or the lobby.
    void exitSlot() override;
    void showPaytable() override;
    bool isPause() const override { return _isPause; }
    void setPause(bool value) override { _isPause = value; }
    /// True if the player can see and reach this machine. Every bet needs this: a tap, a held button, a key,
    /// the next automatic spin. Free spins and a running round do not.
    bool isInReach() const;

    /// While a finger rests on `area`, calls `stopForce` for every result, so that it is shown at once.
    static void serveForceStop(DisplayObject* area, Scope& open, std::function<void()> stopForce);

    /// Calls `onAnswer` for the next `count` answers to spins, even after the screen is disposed.
    static void awaitSpin(std::function<void(const Value& reply)> onAnswer, int count = 1);
    /// Credits what the server has paid, if no round is left that would show it.
    static void credit(double coins, double exp);

protected:
    MachineScreen(std::string table, std::string key = {});

    /// Called when the screen is disposed, perhaps in the middle of a round. Must credit what the server has
    /// paid or will still pay for it.
    virtual void settle() = 0;

    /// Replaces the shared sounds by the machine's own, as far as it has them; false restores the shared ones.
    void preferSounds(bool on) const;
    /// Plays the machine's background sounds until the screen closes.
    void playBackgroundSounds();

    Ref<SlotSetting> _setting;
    Ref<BingoHandler> _bingoHandler;
    Value _args; ///< arguments of open(); none if the screen opens again
    bool _isPause = false;
    bool _isLeft = false; ///< exitSlot() was called

private:
    NewSlot _openNewSlot;
};

}
