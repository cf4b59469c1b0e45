/*
 * Follows the spins and bonus games of one machine and adds up in _due what they must have changed
 * the player's coins by, bets being subtracted. A spin's answer goes from countSpin() to
 * countWindow(), which evaluates the symbols itself, and leaves the prize of a bonus game in
 * _promised until countBonus() compares it with the prize paid. Differences gather as text in
 * _faults. missing() compares _due with the real change of the coins and starts a new period.
 */
#include "playthrough/Reckoning.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/SlotId.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "simulation/MachineRules.h"
#include "views/scene/contexts/casino/slots/games/RoomScreen.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"
#include "views/scene/contexts/casino/slots/online/games/CoinGame.h"

#include <cmath>

namespace dunmire {

Reckoning::Reckoning()
    : _machine(Qel::gameManager().slotSetting()), _evaluator(make<BingoHandler>(*_machine)),
      _coins(Qel::userData().coin), _listening(Qel::scheduler()) {
    _listening.on(Qel::conn().spinService(), ServiceEvent::SPIN_SLOT_RESULT, [this](Event& event) {
        const auto& answer = static_cast<ServiceEvent&>(event);
        if (answer.error() == 0) countSpin(answer.data());
    });
    _listening.on(Qel::eventBus(), SlotEvent::DISPOSE, [this](Event&) { _isOver = true; });
    _listening.on(Qel::eventBus(), SlotEvent::BONUS_COMPLETE, [this](Event& event) {
        const auto* result = event.data()["spinResult"].handle<SpinResult>();
        countBonus(event.data()["win"].number(), result && result->isTest());
    });
}

void Reckoning::countSpin(const Value& reply) {
    const ISlotGame* screen = Qel::slotGame();
    if (!screen || _isOver) return; // the machine was left in the middle of a round
    const auto* room = dynamic_cast<const RoomScreen*>(screen);
    const double bet = screen->bet();
    // Free spins cost nothing. A room gives the whole bet itself; elsewhere the bet is for one
    // line, so 100 coins on 20 lines subtract 2000.
    if (!screen->isFreeSpin()) _due -= room ? room->totalBet() : bet * screen->line();
    const double jackpot = reply.has("new_jp") ? std::floor(reply["jp"].number() / 100) : 0;
    const bool isOne = !reply["win"].isList();
    _cellWorth = _machine->id() == SlotId::ALIEN && reply.get<bool>("isScatter") ? reply["args2"].number() : 0;
    if (isOne) countWindow(reply["result"], reply["win"].number(), jackpot);
    for (size_t i = 0; i < reply["win"].size(); ++i) countWindow(reply["result"][i], reply["win"][i].number());

    if (const Value list = reply["bonus"]; list.isList()) {
        const bool hasMeter = MachineRules::of(_machine->id()).hasMeter;
        _promised =
            std::floor(worthOf(*_machine, list).score) * (hasMeter ? reply["quest"]["bet"].number() : bet);
    }
}

/// Adds the line wins of a window. Free spins, features of some machines and jackpots of rooms can pay more
/// than that.
void Reckoning::countWindow(const Value& icons, double told, double jackpot) {
    const ISlotGame& screen = *Qel::slotGame();
    std::vector<int> window;
    for (const Value& icon : icons.items()) window.push_back(icon.integer());
    double win = jackpot;
    // With _cellWorth 3 and a bet of 100, a table win of 2 cells counts 2 * 3 * 100 = 600,
    // whatever its payout says.
    for (const auto& found : _evaluator->checkBingo(screen.line(), window, {.isFullCheck = true}))
        if (found->type == BingoData::TYPE_TABLE && _cellWorth > 0)
            win += found->count() * _cellWorth * screen.bet();
        else if (found->type == BingoData::TYPE_LINE || found->type == BingoData::TYPE_TABLE)
            win += double(found->payout) * screen.bet();
    // Only a shortfall is a fault here. If 500 were told for symbols worth 800, the larger 800
    // goes into _due, so that missing() also notices the coins.
    if (told < win) _faults += fmt::format(" a window worth {} paid {}", win, told);
    _due += std::max(told, win);
}

void Reckoning::countBonus(double win, bool isOffline) {
    const ContextManager& contexts = Qel::contextManager();
    // Cleared at once, so that the next bonus game isn't measured by this one's prize.
    const double promised = std::exchange(_promised, 0);
    // without a server, these games show more coins than the answer has
    const bool isRehearsed = isOffline && contexts.getContext<CoinGame>(ContextName::BONUS_GAME);
    // the prize of these games depends on the player's skill
    const bool isPlayed =
        contexts.getContext<ArcadeGame>(ContextName::BONUS_GAME) || _machine->id() == SlotId::TOY_STORAGE;
    if (promised > 0 && !isRehearsed && (isPlayed ? win > promised : win != promised))
        _faults += fmt::format(" a bonus game worth {} paid {}", promised, win);
    _due += win;
}

std::string Reckoning::missing(double coins) {
    // _due can be negative: a bet of 2000 and a win of 500 make -1500. If the coins fell by 2000,
    // -2000 is less than -1500, and 500 coins are reported.
    if (coins - _coins < _due) _faults += fmt::format(" {} coins of {}", _due - (coins - _coins), _due);
    _coins = coins;
    _due = 0;
    return std::exchange(_faults, {});
}

}
