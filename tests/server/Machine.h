/*
 * Lets a test play a slot machine through the client's connection and does the coin arithmetic
 * itself, so that the outcome can be compared with the server's. Building a Machine enters it and
 * takes up what the server still holds for the player; spin() then sends a bet, evaluates the
 * returned window and credits the result, and leave() tells the server that the player goes. Coins
 * and experience live in the Client's user data but free spins in the Machine, so a new Machine
 * has to get its free spins from that user data and the entry reply.
 */
#pragma once
#include "simulation/FreeSpinSession.h"
#include "tests/server/Client.h"
#include "utils/ArrayUtil.h"
#include "utils/BingoHandler.h"

#include <map>

namespace dunmire {

/// Plays the part of a machine's screen without display: subtracts bets, credits wins at the right time, and
/// counts free spins.
class Machine {
public:
    Machine(Client& client, int id, double bet = 100)
        : _client(client), _setting(make<SlotSetting>(client.services, id)),
          _evaluator(make<BingoHandler>(*_setting)), _bet(bet) {
        client.connection->enterSlotService().send(id, _setting->mode());
        entry = client.answer(client.connection->enterSlotService(), ServiceEvent::ENTER_SLOT_RESULT);
        if (entry.error != 0) return;
        const double bets = entry["bet"].number();
        // Stored lucky bets come first, one free spin for each: 100 and 200 give two grants with
        // different bets. What the entry offers is used if there are none.
        if (!client.user.lucky.empty())
            for (double given : client.user.lucky) grant(1, given);
        else if (const int lucky = entry["lucky"].integer())
            grant(lucky, bets);
        else
            grant(entry["scatter"].integer(), bets, true);
        if (entry["bonus"].isList()) client.user.addToCoin(playBonus(entry["bonus"], bets));
    }
    void leave() {
        _client.connection->exitSlotService().send();
        _client.turn();
    }

    Client::Answer spin() {
        UserData& user = _client.user;
        // Read before anything is sent, because credit() and grant() change the session before the
        // round is over.
        const bool isFree = this->isFree(), isScatter = isFree && _freeSpins.isScatter();
        const double bet = isFree ? _freeSpins.block()["bet"].number() : _bet;
        const int line = _setting->lines();
        if (!isFree) user.addToCoin(-bet * line);
        if (isFree && !user.lucky.empty()) user.lucky.erase(user.lucky.begin());
        auto& service = _client.connection->spinService();
        service.send(bet, line);
        auto reply = _client.answer(service, ServiceEvent::SPIN_SLOT_RESULT);
        if (reply.error != 0) return reply;

        auto result = _evaluator->createSpinResult(int64_t(bet), line, reply.data, isScatter);
        const int first = result->bingos().empty() ? 0 : result->bingos().front()->type;
        ++seen[first];
        if (first == BingoData::TYPE_BONUS1 && !result->getScatterBingo() && plays) {
            // the bonus game pays in addition to the spin's own win
            result->setWin(result->win() + playBonus(reply["bonus"], bet));
        }
        if (result->getScatterBingo()) {
            // One more than the new count, because credit() reports the current spin as played
            // right after: for a count of 5 this sets 6.
            if (isFree) _freeSpins.setLeft(result->scatter() + 1);
            credit(*result, isFree);
            if (!isFree) grant(result->scatter(), bet, true);
        } else {
            credit(*result, isFree);
            if (first == BingoData::TYPE_LUCKY) grant(int(result->bingos().front()->payout), bet);
        }
        return reply;
    }

    bool isFree() const { return _freeSpins.running(); }
    int freeSpins() const { return _freeSpins.left(); }

    Client::Answer entry;
    std::map<int, int> seen; ///< number of rounds by the type of their first win
    bool plays = true;       ///< false: the player leaves as soon as a bonus game opens

private:
    void grant(int count, double bet, bool isScatter = false) {
        _freeSpins.grant(Value::object({{"count", count}, {"bet", bet}, {"scatter", isScatter}}));
    }
    void credit(const SpinResult& result, bool isFree) {
        _client.user.addToCoin(result.win());
        _client.user.setExp(_client.user.exp() + double(result.exp));
        if (isFree) _freeSpins.played();
    }
    double playBonus(const Value& list, double bet) {
        const bool plain = _setting->bonusClass().empty();
        // Without a bonus class the score is the sum of the list: 2 and 3 at a bet of 100 send 5
        // and return 500. Otherwise 0 is sent, and the list's second number becomes free spins.
        const double score = plain ? ArrayUtil::sum(list) : 0;
        auto& service = _client.connection->exitBonusGameService();
        service.send(score);
        EXPECT_EQ(_client.answer(service, "exit_bonus_game").error, 0);
        // the carnival's wheel can give lucky spins
        if (!plain) grant(list[1].integer(), bet);
        return score * bet;
    }

    Client& _client;
    Ref<SlotSetting> _setting;
    Ref<BingoHandler> _evaluator;
    double _bet;
    FreeSpinSession _freeSpins;
};

}
