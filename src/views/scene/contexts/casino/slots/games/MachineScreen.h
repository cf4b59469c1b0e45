#pragma once
#include <functional>
#include <initializer_list>

namespace dunmire {

class DisplayObject;
class ISlotGame;
class Scope;
class SlotSetting;
class Value;

/// What the screens of all machines do alike, whether one plays or several side by side.
namespace MachineScreen {

/// While the machine is open, its own sounds stand for the shared ones, as far as it has them.
void preferSounds(const SlotSetting& machine, bool on);
/// The machines of a room ask for sounds of their own; the shared ones stand for those that they don't have.
void lendSounds(const SlotSetting& machine, bool on);
/// The sounds of the place itself, until the scope ends.
void playBackgroundSounds(const SlotSetting& machine, Scope& open);
/// As long as a finger rests on the object, every result is shown at once.
void serveForceStop(DisplayObject* area, Scope& open, std::function<void()> stopForce);
void showPaytable(SlotSetting& machine);
/// Disposes of what belongs to the machine and of its screen, and then goes where openNewSlot() leads.
void leave(ISlotGame& machine, std::initializer_list<const char*> others);
/// For a machine that is torn away while the server draws its spin: what comes of it is the player's all the
/// same.
void awaitSpin(std::function<void(const Value& reply)> onAnswer);
/// Frees the pictures that only this machine needs.
void unload(const SlotSetting& machine);

}

}
