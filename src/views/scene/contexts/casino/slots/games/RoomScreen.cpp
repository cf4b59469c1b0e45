/*
 * Sends one spin for the machines that play and turns the server's single reply into a result for
 * each of them. ask() adds the listener and sends; spin_onResult() removes it, books the win and
 * calls results_onCome(). What has been paid waits in _owed until collect() takes it, and settle()
 * credits the rest, even for a spin whose answer is still to come. enter() has to run before the
 * first spin, because it makes the _bingoHandler that builds the results.
 */
#include "views/scene/contexts/casino/slots/games/RoomScreen.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "utils/BingoHandler.h"
#include "utils/RoomRules.h"

namespace dunmire {

namespace {

/// Machines of a room play sounds by names of their own. Shared sounds replace those that a machine doesn't
/// have.
void lendSounds(const SlotSetting& machine, bool on) {
    SoundManager& sounds = Qel::soundManager();
    const bool hasStop = sounds.hasSound(machine.sound_stop());
    // A machine that has its own stop sound but no chance stop sound uses its own stop sound
    // there, and the shared one only if it has neither.
    const std::string chanceStop = hasStop ? machine.sound_stop() : SoundName::CHANCE_STOP;
    for (const auto& [own, other] : {std::pair(machine.sound_spin(), std::string(SoundName::SPIN)),
                                     {machine.sound_stop(), SoundName::STOP},
                                     {machine.sound_chance(), SoundName::CHANCE},
                                     {machine.sound_chance_stop(), chanceStop},
                                     {machine.sound_jackpot(), SoundName::JACKPOT}}) {
        if (!on)
            sounds.clearPrefer(own);
        else if (!sounds.hasSound(own))
            sounds.prefer(own, other);
    }
}

}

// --- coming and going

void RoomScreen::enter() {
    // The handler is kept if enter() runs again.
    if (!_bingoHandler) _bingoHandler = make<BingoHandler>(*_setting);
    Qel::conn().spinService().setDebugData(_bingoHandler.get(), 0);
    setMaxBet(LevelSetting(Qel::services(), Qel::userData().level).maxbet());
    preferSounds(true);
    lendSounds(*_setting, true);
    Qel::soundManager().play(_setting->music_bg());
    playBackgroundSounds();
}

void RoomScreen::close(const Value& args) {
    Qel::soundManager().stop(_setting->music_bg());
    MachineScreen::close(args);
    Qel::contextManager().close(ContextName::PAYTABLE);
}

void RoomScreen::dispose(const Value& args) {
    lendSounds(*_setting, false);
    // if the room is disposed without exitSlot(), its celebrations must go, too
    Qel::contextManager().dispose(ContextName::EFFECT);
    MachineScreen::dispose(args);
}

void RoomScreen::settle() {
    // collect() sets the sum back to 0, so a second settle() can't credit it twice.
    if (const double owed = collect(); owed > 0) Qel::userData().addToCoin(owed);
    if (!std::exchange(_isAsked, false)) return;
    // The answer must not reach results_onCome() any more. The function below captures nothing of
    // the screen, so it can credit the win without it.
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &RoomScreen::spin_onResult);
    awaitSpin([](const Value& reply) { Qel::userData().addToCoin(RoomRules::totalWin(reply["win"])); });
}

// --- a round

void RoomScreen::ask() {
    _isBusy = _isAsked = true;
    SpinService& service = Qel::conn().spinService();
    service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &RoomScreen::spin_onResult);
    if (_setting->isRoom())
        service.sendVipSpin(_slotCount, RoomRules::levelOf(_setting->bet_level(), bet()) + 1);
    else
        service.send(bet(), line());
}

void RoomScreen::spin_onResult(ServiceEvent& event) {
    event.current()->off(ServiceEvent::SPIN_SLOT_RESULT, this, &RoomScreen::spin_onResult);
    // This comes before the error check: a failed spin has been answered, too, and settle() must
    // not wait for it.
    _isAsked = false;
    if (event.error() != 0) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {event.error()}));
    Value reply = event.data();
    // if one machine plays, the server sends its window and its win without a list around them
    const bool isOne = !reply["win"].isList();
    // A single win of 500 becomes the list [500], and its window a list with one window, so that
    // the loop below can read both by machine index.
    const Value windows = isOne ? Value::list({reply["result"]}) : reply["result"];
    const Value wins = isOne ? Value::list({reply["win"]}) : reply["win"];
    _roundWin = RoomRules::totalWin(wins);
    // The sum is added, not set, because the win of an earlier round may not have been collected
    // yet.
    _owed += _roundWin;
    Value results = Value::list();
    for (size_t i = 0; i < size_t(_slotCount); ++i) {
        // if a machine's window is missing, its reels stop on blanks
        Value window = windows[i];
        // A window that is too short is replaced as a whole, not filled up: with 15 reels, one of
        // 14 symbols becomes 15 zeros.
        if (int(window.size()) < _setting->reelCount())
            window = Value::list(std::vector<Value>(size_t(_setting->reelCount()), 0));
        const Value data =
            Value::object({{"totalBet", machineBet()}, {"result", window}, {"win", wins[i].number()}});
        results.push(_bingoHandler->createSpinResult(int64_t(bet()), line(), data, isFreeSpin()));
    }
    reply.set("resultData", results);
    results_onCome(reply);
}

}
