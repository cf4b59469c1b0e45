#pragma once
#include "base/Random.h"
#include "definition/CommandId.h"
#include "tests/rules/TestMachine.h"
#include "tests/support/Casino.h"

#include <deque>

namespace dunmire {

/// The server for one player at a machine: it keeps the account, draws windows, pays wins, and stores pending
/// games for the next visit.
class SlotServer {
public:
    explicit SlotServer(Casino& casino) {
        casino.commands[CommandId::SPIN] = [this](const Value& data) { return Casino::Reply{0, spin(data)}; };
        casino.commands[CommandId::EXIT_BONUS_GAME] = [this](const Value& data) {
            coins += data.get<double>("score") * bet;
            bonus = {};
            return Casino::Reply();
        };
    }

    /// A prepared answer to a spin: the window, and fields that are added or replace computed ones.
    struct Reply {
        std::string window, more = "{}";
    };
    std::deque<Reply> script; ///< prepared answers; when it is empty, windows are random
    Ref<BingoHandler> handler;
    Random random{11};

    double coins = 0;
    int lucky = 0, scatter = 0; ///< free spins left
    double bet = 0;             ///< the bet at which free spins or bonus game were won
    Value bonus;                ///< list of a bonus game that has not ended, or none
    int sessions = 0, bonuses = 0;

    /// The answer to entering the machine.
    Value enter() const {
        return Value::object({{"bet", bet}, {"bonus", bonus}, {"lucky", lucky}, {"scatter", scatter}});
    }

private:
    Value spin(const Value& data) {
        bool isFree = lucky + scatter > 0, isScatter = scatter > 0;
        if (!isFree) {
            bet = data.get<double>("bet");
            coins -= bet * data.get<int>("line");
        }
        (isScatter ? scatter : lucky) -= isFree;

        Reply next{script.empty() ? draw(isFree, isScatter) : ""};
        if (!script.empty()) {
            next = script.front();
            script.pop_front();
        }
        auto cells = TestMachine::window(next.window);
        double win = 0;
        for (const auto& found : handler->checkBingo(data.get<int>("line"), cells,
                                                     {.isScatterMode = isScatter, .isFullCheck = true})) {
            if (found->type == BingoData::TYPE_BONUS1) {
                bonus = Value::list();
                for (int i = 0; i < 3; ++i) bonus.push(random.range(1, 9));
                ++bonuses;
            }
            if (found->type == BingoData::TYPE_LINE) win += double(found->payout) * data.get<double>("bet");
            if (found->type == BingoData::TYPE_LUCKY) lucky += int(found->payout);
            if (found->type == BingoData::TYPE_SCATTER) scatter += int(found->payout);
        }
        sessions += !isFree && lucky + scatter > 0;
        Value reply = Value::object({{"result", Value::list(std::vector<Value>(cells.begin(), cells.end()))},
                                     {"win", win},
                                     {"scatter", scatter}});
        if (!bonus.isNone()) reply.set("bonus", bonus);
        TestMachine::put(reply, next.more);
        coins += reply.get<double>("win");
        return reply;
    }

    /// A random window that often has features. During free spins it can only win more spins of the same kind.
    std::string draw(bool isFree, bool isScatter) {
        std::string window;
        for (int i = 0; i < 15; ++i) window += "AABBCCW.."[random.index(9)];
        double chance = random.next();
        char feature = chance < 0.08 ? 'N' : chance < 0.12 ? 'S' : chance < 0.16 ? 'L' : 0;
        if (isFree && feature != 'N' && feature != (isScatter ? 'S' : 'L')) feature = 0;
        if (feature) window[0] = window[6] = window[12] = feature;
        return window;
    }
};

}
