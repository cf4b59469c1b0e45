// Entering and leaving machines.
#include "definition/Base.h"
#include "server/Bonus.h"
#include "server/FreeSpins.h"
#include "server/Jackpot.h"
#include "server/Quests.h"

namespace dunmire::server::commands {

namespace {

enum MachineError { NO_SUCH_MACHINE = 102001, MACHINE_LOCKED = 102002, NO_BONUS = 203001 };

/// `loading`: seconds that may have passed since the player chose the machine.
bool isOpenTo(Player& player, SlotSetting& machine, double loading = 0) {
    if (player.isUnfinished(machine.id())) return true;
    const int type = machine.lobbyType();
    if (type == SlotSetting::HIDE || type == SlotSetting::COMMING_SOON ||
        type == SlotSetting::COMMING_SOON_NO_ICON)
        return false;
    if (player.isOnTrial() || player.isOnTrial(loading)) return true;
    if (machine.services().slots().isType(machine.id(), "vip")) {
        constexpr double ENOUGH = 3e9;
        return player.vip().vipLevel() >= machine.vip_level() && player.coins() >= ENOUGH;
    }
    if (!machine.isQuest()) return player.level() >= machine.level();
    if (type == SlotSetting::NEW_OPEN) return true;
    if (player.level() == 0) return false;
    const Value parent = player.machine(machine.parentSlot())["quest"];
    return machine.parentSlot() == 0 || int(machine.quest().size()) < parent.get<int>("index");
}

/// The machine on the lobby's news page, [id, status, seconds], or none. The page opens the machine directly,
/// so it must be open to the player. It stays the same all day, even if a new level opens more machines. Every
/// third day it is the newest machine.
Value featuredMachine(Player& player, const std::vector<Ref<SlotSetting>>& machines) {
    std::vector<int> open;
    for (const auto& machine : machines)
        if (isOpenTo(player, *machine)) open.push_back(machine->id());
    if (open.empty()) return {};
    const int newest = std::ranges::max(machines, {}, &SlotSetting::id)->id();
    Value today = player.today("featured");
    if (!today.has("id")) {
        const bool isIntroduced = player.day() % 3 == 0 && std::ranges::count(open, newest) > 0;
        today.set("id", isIntroduced ? newest : open[size_t(player.day()) % open.size()]);
        today.set("status", isIntroduced ? SlotSetting::NEW_OPEN : SlotSetting::FEATURED);
    }
    return Value::list({today["id"], today["status"], player.secondsOfDay()});
}

/// Adds what the client continues when the player enters the machine: a bonus game first, then the lucky spins
/// that were given away or, if there are none, the spins that are left of an earlier visit.
void resume(const Call& call, SlotSetting& machine, Value reply) {
    Player& player = call.player;
    Value state = player.machine(machine.id());
    FreeSpins spins(state);
    spins.hold();
    if (!machine.isRoom()) {
        if (const Value bonus = state["bonus"]; bonus.isObject()) {
            reply.set("bonus", bonus["list"]);
            reply.set("bet", bonus["bet"]);
            reply.set("bonusSymbols", bonus.get<int>("symbols"));
            if (bonus.has("quest")) reply.set("quest", bonus["quest"]);
        }
        if (const Value given = player.record["lucky"]; !given.empty()) {
            // each can have a bet of its own, but all are one series, whose wins may grow from spin to spin
            for (int i = 0; i < int(given.size()); ++i)
                spins.grant(Value::object({{"count", 1},
                                           {"played", i},
                                           {"bet", given[i]},
                                           {"line", machine.lines()},
                                           {"reward", true}}));
            return;
        }
    }
    // the answer has one "bet", so spins at another bet than the bonus game's follow later
    if (!spins.waiting() || (reply.has("bonus") && spins.nextBet() != reply["bet"])) return;
    const Value block = spins.resume();
    reply.set(block.get<bool>("scatter") ? "scatter" : "lucky", block["count"]);
    reply.set("bet", block["bet"]);
    if (block.has("slotCount")) reply.set("slotCount", block["slotCount"]);
    const Value value = MachineRules::of(machine.id()).countsFreeSpins ? block["before"] : state["args2"];
    if (!value.isNone()) {
        reply.set("args2", value);
        reply.set("scatterBonus", value);
    }
}
}

// --- commands

Value queryMachines(const Call& call) {
    constexpr int MODES = 3;
    auto& slots = call.casino.rules.slots();
    auto record = [&](SlotSetting& machine, int mode) {
        return Value::object({{"jp", Jackpot(call.casino, machine, mode).amount()}});
    };
    Value list = Value::list();
    if (call.data.isList()) {
        for (const Value& id : call.data.items()) {
            if (!slots.hasSlotById(id.integer())) throw Refusal{NO_SUCH_MACHINE};
            SlotSetting machine(call.casino.rules, id.integer());
            list.push(record(machine, 1));
        }
        return list;
    }
    if (!slots.hasSlotById(call.data.integer())) throw Refusal{NO_SUCH_MACHINE};
    SlotSetting machine(call.casino.rules, call.data.integer());
    for (int mode = 1; mode <= MODES; ++mode) list.push(record(machine, mode));
    return list;
}

Value enterMachine(const Call& call) {
    Player& player = call.player;
    const int id = call.data.get<int>("slot");
    int mode = std::clamp(call.data.get<int>("mode"), 1, 8);
    if (!call.casino.rules.slots().hasSlotById(id)) throw Refusal{NO_SUCH_MACHINE};
    constexpr double LOADING = 10 * 60; // the trial may end while the game downloads the machine
    if (SlotSetting machine(call.casino.rules, id); !isOpenTo(player, machine, LOADING))
        throw Refusal{MACHINE_LOCKED};
    leaveMachine(call);
    // A pending bonus game and pending free spins continue in the mode in which they were won, because the
    // jackpot depends on the mode.
    Value state = player.machine(id);
    if (player.isUnfinished(id)) mode = state.get<int>("mode", mode);
    state.set("mode", mode);
    player.record.set("visit", Value::object({{"slot", id}, {"mode", mode}}));

    SlotSetting& machine = *call.casino.seat(player.uid, id).machine;
    Value reply = Value::object({{"bet", Base::MIN_BET}});
    if (machine.isRoom()) {
        reply.set("jp", Jackpot::all(call.casino, machine));
        reply.set("jp_hitter", Value::list(std::vector<Value>(size_t(Jackpot::countOf(machine)), "")));
    } else {
        const Jackpot jackpot(call.casino, machine, mode);
        reply.set("jp", jackpot.amount());
        reply.set("jp_id", jackpot.item());
    }
    if (machine.isQuest()) reply.set("quest", questOf(call.player, machine, state));
    if (MachineRules::of(id).hasMeter) reply.set("quest", meterOf(state));
    resume(call, machine, reply);
    return reply;
}

Value leaveMachine(const Call& call) {
    if (const int machine = call.player.part("visit").get<int>("slot"))
        FreeSpins(call.player.machine(machine)).hold();
    call.player.record.remove("visit");
    call.casino.leave(call.player.uid);
    return Value::object();
}

Value queryJackpot(const Call& call) {
    const Jackpot jackpot(call.casino, *call.seat().machine, call.player.part("visit").get<int>("mode"));
    return Value::object({{"jp", jackpot.amount()}, {"jp_id", jackpot.item()}});
}

Value endBonus(const Call& call) {
    SlotSetting& machine = *call.seat().machine;
    Value state = call.player.machine(machine.id());
    if (!state.has("bonus")) throw Refusal{NO_BONUS};
    endBonus(call, machine, state, call.data.get<double>("score"));
    Value reply = Value::object();
    if (machine.isQuest()) reply.set("quest", questOf(call.player, machine, state));
    return reply;
}

Value enterLobby(const Call& call) {
    Value lobby = Value::object();
    const Value featured = featuredMachine(call.player, call.casino.rules.slots().getAllByType("online"));
    for (const char* hall : {"online", "quest", "vip", "classic"}) {
        Value machines = Value::object();
        const auto settings = call.casino.rules.slots().getAllByType(hall);
        for (const auto& machine : settings) {
            Value status = Value::object();
            if (machine->isQuest())
                status = questOf(call.player, *machine, call.player.machine(machine->id())).clone();
            // "type" must be the machine's, not the quest's; the client knows by itself which machines are
            // coming soon
            const bool isSoon = machine->lobbyType() >= SlotSetting::COMMING_SOON;
            status.set("type", machine->isQuest() && isSoon ? SlotSetting::OPEN : machine->lobbyType());
            if (machine->mode() < SlotSetting::QUEST) {
                const Jackpot jackpot(call.casino, *machine, machine->mode());
                status.set("jp", jackpot.amount());
                status.set("jp_id", jackpot.item());
                status.set("jp_rise", jackpot.rise());
            }
            if (call.player.isUnfinished(machine->id())) status.set("unfinished", true);
            machines.set(std::to_string(machine->id()), status);
        }
        if (machines.empty()) continue; // the client shows no entrance to a hall without machines
        // both halls with a news page show the same machine
        const bool hasNews = std::string_view(hall) == "online" || std::string_view(hall) == "classic";
        if (hasNews && !featured.isNone()) machines.set("featured", featured);
        lobby.set(hall, machines);
    }
    return lobby;
}

}
