#pragma once
#include "base/Random.h"
#include "definition/CommandId.h"
#include "tests/rules/TestMachine.h"
#include "tests/support/Casino.h"

#include <deque>

namespace dunmire {

/// The server's side of one player at a machine: it keeps the account, draws and pays, and knows what is still
/// to be played when the player comes back.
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

    /// What it answers to a spin: the window, and fields beside or in place of what it finds itself.
    struct Reply {
        std::string window, more = "{}";
    };
    std::deque<Reply> script; ///< once it is empty, windows are drawn
    Ref<BingoHandler> handler;
    Random random{11};

    double coins = 0;
    int lucky = 0, scatter = 0; ///< free spins left
    double bet = 0;             ///< at which they, or the bonus, were won
    Value bonus;                ///< still to be played
    int sessions = 0, bonuses = 0;

    /// What the player finds at the machine.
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

    /// Any window, with features often enough; a session wins only more of its own kind.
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
