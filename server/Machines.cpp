// Where the coins move: entering machines, spinning them, and the bonus games that follow.
#include "base/Log.h"
#include "datas/PayTableData.h"
#include "datas/WinWeight.h"
#include "definition/Base.h"
#include "definition/SlotId.h"
#include "server/Casino.h"
#include "server/FreeSpins.h"
#include "server/Quests.h"
#include "server/Standings.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

#include <cmath>
#include <set>

namespace dunmire::server::commands {

namespace {

constexpr int QUEST_MACHINE = 4, VIP_ROOM = 7;
enum Error {
    NO_SUCH_MACHINE = 102001,
    MACHINE_LOCKED = 102002,
    AT_NO_MACHINE = 201001,
    NO_SUCH_BET = 201002,
    TOO_FEW_COINS = 201003,
    NO_BONUS = 203001
};

int machineOf(Player& player) { return player.part("visit").get<int>("slot"); }

Seat& seatOf(const Call& call) {
    const int machine = machineOf(call.player);
    if (machine == 0) throw Refusal{AT_NO_MACHINE};
    return call.casino.seat(call.player.uid, machine);
}

// --- jackpots: in hundredths of a coin, fed by everybody's bets

class Jackpot {
public:
    /// The place is a machine's mode, or the jackpot's position in a room; both count from 1.
    Jackpot(Casino& casino, SlotSetting& machine, int place)
        : _casino(casino), _machine(machine), _place(place), _key(fmt::format("{}.{}", machine.id(), place)),
          _record(casino.database.get("jackpot", _key)) {
        if (_record.isNone()) start();
    }
    double amount() const { return _record.get<double>("jp"); }
    int item() const { return _record.get<int>("jp_id"); }

    void feed(double bet) {
        constexpr double SHARE = 0.01;
        put(amount() + std::floor(bet * SHARE * 100));
    }
    /// The coins that it pays; the next one begins.
    double win() {
        const double coins = std::floor(amount() / 100);
        start();
        return coins;
    }

private:
    void start() {
        constexpr double MACHINE = 2e6, ROOM = 1e9;
        const double first = _machine.mode() >= VIP_ROOM ? ROOM : MACHINE;
        _record = Value::object({{"jp_id", NumberUtil::getRandElement(_machine.jp_items(), _casino.random)}});
        put(100 * first * std::pow(5, _place - 1));
    }
    void put(double amount) {
        _record.set("jp", amount);
        _casino.database.put("jackpot", _key, _record);
    }

    Casino& _casino;
    SlotSetting& _machine;
    int _place;
    std::string _key;
    Value _record;
};

constexpr int ROOM_JACKPOTS = 3;

Value roomJackpots(Casino& casino, SlotSetting& room) {
    Value list = Value::list();
    for (int place = 1; place <= ROOM_JACKPOTS; ++place) list.push(Jackpot(casino, room, place).amount());
    return list;
}

// --- bonus games

/// What the list of a bonus game is worth. Almost every game pays the sum of it, for each coin bet on a line;
/// a few give free spins instead.
struct BonusWorth {
    double score = 0;
    Value spins = {}; ///< a block of FreeSpins without its bet
};

BonusWorth worthOf(SlotSetting& machine, const Value& list) {
    auto at = [&list](int i) { return list[i].number(); };
    auto scatterSpins = [](double count) {
        return BonusWorth{.spins = Value::object({{"count", count}, {"scatter", true}})};
    };
    // the plain bonus game knows nothing but sums
    switch (machine.bonusClass().empty() ? 0 : machine.id()) {
    case SlotId::CHRISTMAS2: return scatterSpins(ArrayUtil::sum(list) - at(0));
    case SlotId::RAGNAROK: return scatterSpins(machine.bonusPayout()["freespin"][int(at(0))].number());
    case SlotId::AMUSEMENT_PARK:
        if (at(0) == 1) return {.spins = Value::object({{"count", at(1)}})};
        return {.score = at(1)};
    case SlotId::CHINESE_ZOMBIE2: {
        BonusWorth worth = scatterSpins(at(0));
        worth.spins.set("times", at(1));
        return worth;
    }
    case SlotId::NIGHTMARE: {
        BonusWorth worth = scatterSpins(at(0));
        const Value strip = machine.bonusPayout()["reels"][int(at(1))];
        worth.spins.set("reels", Value::list(std::vector<Value>(size_t(machine.cols()), strip)));
        return worth;
    }
    default: return {.score = ArrayUtil::sum(list)};
    }
}

/// Games of skill can end with less than the list holds, so the client's score counts, up to that.
void payBonus(const Call& call, SlotSetting& machine, Value state, double score) {
    const Value bonus = state["bonus"];
    BonusWorth worth = worthOf(machine, bonus["list"]);
    if (score > worth.score)
        logWarning(fmt::format("machine {}: a bonus score of {} where {} is the most", machine.id(), score,
                               worth.score));
    const double win = std::clamp(std::floor(score), 0.0, worth.score) * bonus.get<double>("unit");
    const auto bet = bonus.get<int64_t>("bet");
    const int line = bonus.get<int>("line");
    state.remove("bonus");

    call.player.addCoins(win);
    countForStandings(call, 0, win);
    const auto result = make<SpinResult>(bet, line, Value::object({{"win", win}}));
    call.player.countMissions([&](MissionRules& missions) { missions.countBonus(win, *result, &machine); });
    if (worth.spins.isNone()) return;
    worth.spins.set("bet", bet);
    worth.spins.set("line", line);
    FreeSpins(state).grant(worth.spins);
}

// --- who may play, and for how much

bool isOpenTo(Player& player, SlotSetting& machine) {
    const int type = machine.lobbyType();
    if (type == SlotSetting::HIDE || type == SlotSetting::COMMING_SOON ||
        type == SlotSetting::COMMING_SOON_NO_ICON)
        return false;
    if (machine.mode() == VIP_ROOM) {
        constexpr double ENOUGH = 3e9;
        return player.vip().vipLevel() >= machine.vip_level() && player.coins() >= ENOUGH;
    }
    if (machine.mode() != QUEST_MACHINE) return player.level() >= machine.level();
    if (type == SlotSetting::NEW_OPEN) return true;
    if (player.level() == 0) return false;
    const Value parent = player.machine(machine.parentSlot())["quest"];
    return machine.parentSlot() == 0 || int(machine.quest().size()) < parent.get<int>("index");
}

double maximumBet(Player& player, SlotSetting& machine) {
    const double most = machine.mode() == QUEST_MACHINE
                            ? player.maximumQuestBet()
                            : player.maximumBet() * std::max(machine.betMultiplier(), 1.0);
    return std::max<double>(most, Base::MIN_BET);
}

// --- a spin of one machine

/// A window and what is in it. One with two features is drawn anew: the client plays only one of them.
Ref<SpinResult> draw(Seat& seat, double bet, int line, int scatterSpins) {
    const Value request = Value::object({{"bet", bet}, {"line", line}, {"slot", 1}});
    for (int tries = 0;; ++tries) {
        seat.spins.setFreeSpins(scatterSpins);
        auto result = seat.evaluator.createSpinResult(
            int64_t(bet), line, seat.spins.getDebugData(request)["data"], scatterSpins > 0);
        std::set<int> features;
        for (const auto& win : result->bingos())
            if (win->type != BingoData::TYPE_LINE && win->type != BingoData::TYPE_TABLE)
                features.insert(win->type);
        if (features.size() <= 1 || tries == 1000) return result;
    }
}

/// A meter that every spin fills a little; a full one starts the bonus game on a bet of its own.
Value fillMeter(Value state, double bet) {
    constexpr int COMPLETE = 100, STEP = 5, COLLECTED_SYMBOL = 9;
    constexpr double SHARE = 0.02;
    if (!state["meter"].isObject())
        state.set("meter", Value::object({{"item", COLLECTED_SYMBOL}, {"complete", COMPLETE}}));
    Value meter = state["meter"];
    meter.set("current", std::min(meter.get<int>("current") + STEP, COMPLETE));
    meter.set("bet", meter.get<double>("bet") + std::floor(bet * SHARE));
    return meter;
}

double lineWins(const SpinResult& result) {
    int64_t payout = 0;
    for (const auto& win : result.bingos())
        if (win->type == BingoData::TYPE_LINE || win->type == BingoData::TYPE_TABLE) payout += win->payout;
    return double(payout * result.bet());
}

Value spinMachine(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& machine = *seat.machine;
    Value state = player.machine(machine.id());
    FreeSpins spins(state);
    // a bonus game that nobody has ended pays before the next spin
    if (state.has("bonus")) payBonus(call, machine, state, worthOf(machine, state["bonus"]["list"]).score);

    const bool isFree = spins.running(), scatterMode = spins.scatterMode();
    const Value stake = isFree ? spins.block().clone() : call.data;
    const double bet = stake.get<double>("bet"), total = bet * stake.get<int>("line");
    const int line = stake.get<int>("line");
    Jackpot jackpot(call.casino, machine, player.part("visit").get<int>("mode"));
    if (!isFree) {
        if (bet < 1 || bet != std::floor(bet) || bet > maximumBet(player, machine) || line < 1 ||
            line > machine.lines())
            throw Refusal{NO_SUCH_BET};
        if (!player.spend(total)) throw Refusal{TOO_FEW_COINS};
        jackpot.feed(total);
    } else if (Value given = player.record["lucky"]; !given.empty()) {
        given.removeAt(0);
    }

    seat.isFreeSpin = isFree;
    seat.useReels(stake["reels"]);
    const auto result = draw(seat, bet, line, scatterMode ? spins.left() : 0);
    const Value& drawn = result->data();
    const int first = result->bingos().empty() ? 0 : result->bingos().front()->type;

    // what is paid now, and the bonus game that pays later
    double win = result->win() * stake.get<double>("times", 1);
    Value bonus = drawn["bonus"], reply = Value::object({{"result", drawn["result"]}});
    double unit = bet, later = bonus.isList() ? win : 0;
    if (machine.id() == SlotId::HORSEMAN) {
        win = lineWins(*result), later = 0, bonus = {};
        const Value meter = fillMeter(state, total);
        reply.set("quest", meter.clone());
        if (!isFree && meter["current"] == meter["complete"]) {
            unit = meter.get<double>("bet");
            const auto values = seat.spins.getBonusArgs(machine.rows());
            bonus = Value::list(std::vector<Value>(values.begin(), values.end()));
            state.remove("meter");
        }
    }
    reply.set("jp", jackpot.amount());
    reply.set("jp_id", jackpot.item());
    if (first == BingoData::TYPE_JP) {
        player.addJackpotItem(jackpot.item(), jackpot.amount() / 100);
        win = jackpot.win();
        reply.set("new_jp", jackpot.amount());
        call.casino.announceWin(player, " has won a jackpot of " + NumberUtil::toCurrency(win));
    }
    if (bonus.isList()) {
        state.set("bonus",
                  Value::object({{"list", bonus.clone()}, {"unit", unit}, {"bet", bet}, {"line", line}}));
        reply.set("bonus", bonus);
        // such a game leaves the spin's own win as it is
        if (!worthOf(machine, bonus).spins.isNone()) win = later = 0;
    }
    reply.set("win", win);
    result->setWin(win);

    // free spins: one is played, others may have been won
    const auto scatter = result->getScatterBingo();
    const bool fixedCount = isFree && machine.id() == SlotId::UNDEAD_HARBOR;
    const int won = scatter && !fixedCount ? int(scatter->payout) : 0;
    Value block = Value::object({{"count", won}, {"bet", bet}, {"line", line}, {"scatter", true}});
    if (isFree)
        spins.played(won);
    else
        spins.grant(block);
    if (scatter) reply.set("scatter", spins.left());
    if (scatterMode) reply.set("isScatter", true);
    if (drawn.has("args2")) reply.set("args2", drawn["args2"]);
    if (scatter) state.set("args2", drawn["args2"]);
    if (first == BingoData::TYPE_LUCKY) {
        block.set("count", result->bingos().front()->payout);
        block.remove("scatter");
        spins.grant(block);
    }

    player.addCoins(win - later);
    player.addExperience(total);
    player.countMissions([&](MissionRules& missions) {
        missions.countSpin(!isFree       ? MissionRules::Spin::paid
                           : scatterMode ? MissionRules::Spin::scatter
                                         : MissionRules::Spin::lucky);
        const Ref<SpinResult> round[] = {result};
        missions.countRound(round, &machine, isFree);
    });
    countForStandings(call, isFree ? 0 : total, win - later);
    if (WinWeight::getWinType(machine.mode(), result->payout(), machine.winWeight()) == WinWeight::BIG_WIN &&
        first != BingoData::TYPE_JP && later == 0)
        call.casino.announceWin(player, " has a big win of " + NumberUtil::toCurrency(win));
    if (machine.mode() == QUEST_MACHINE) {
        collectSymbols(call, machine, *result);
        const bool isMaximum = bet >= maximumBet(player, machine) && line == machine.lines();
        reply.set("quest",
                  countForQuest(call, machine, state,
                                {.result = *result, .bet = isFree ? 0 : total, .isMaximum = isMaximum}));
    }
    return reply;
}

// --- a spin of several machines on one bet

Value spinRoom(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& room = *seat.machine;
    const bool isVip = room.mode() == VIP_ROOM;
    Value state = player.machine(room.id());
    FreeSpins spins(state);

    const bool isFree = spins.running();
    const Value stake = isFree ? spins.block().clone() : call.data;
    const int count = stake.get<int>("slotCount"), level = stake.get<int>("betLevel");
    const double bet = room.bet_level()[level - 1].number();
    const double total = bet * count * (isVip ? room.round_bet() : room.lines());
    if (bet <= 0 || count < 1 || count > std::max(room.slot(), isVip ? 4 : 1)) throw Refusal{NO_SUCH_BET};
    if (!isFree && !player.spend(total)) throw Refusal{TOO_FEW_COINS};

    const Value drawn =
        seat.spins.getDebugData(Value::object({{"slotCount", count}, {"betLevel", level}}))["data"];
    Value wins = Value::list(), hitters = Value::list(std::vector<Value>(ROOM_JACKPOTS, ""));
    Value reply = Value::object({{"result", drawn["result"]}, {"win", wins}, {"jp_hitter", hitters}});
    std::vector<Ref<SpinResult>> round;
    double win = 0;
    int won = 0;
    for (int i = 0; i < count; ++i) {
        auto result = seat.evaluator.createSpinResult(
            int64_t(bet), room.lines(),
            Value::object({{"result", drawn["result"][i]}, {"totalBet", total / count}}), isFree);
        double amount = lineWins(*result);
        const auto* first = result->bingos().empty() ? nullptr : result->bingos().front().get();
        if (first && first->type == BingoData::TYPE_VIPJP) {
            const int place = std::clamp(first->count() - 2, 1, ROOM_JACKPOTS);
            Jackpot jackpot(call.casino, room, place);
            amount = jackpot.win();
            hitters.set(size_t(place - 1), Value::object({{"name", player.name()}, {"win", amount}}));
            reply.set("jp_result",
                      Value::object({{"jp", amount * 100}, {"jp_index", place}, {"new_jp", jackpot.amount()}}));
            call.casino.announceWin(player, " has won a room's jackpot of " + NumberUtil::toCurrency(amount));
        } else if (first && first->type == BingoData::TYPE_SCATTER && isVip) {
            constexpr int SPINS[] = {0, 0, 5, 6, 12, 20}; // by scatters
            if (first->count() < int(std::size(SPINS))) won += SPINS[first->count()];
        }
        result->setWin(amount);
        wins.push(amount);
        win += amount;
        round.push_back(std::move(result));
    }
    if (isFree)
        spins.played(won);
    else
        spins.grant(Value::object(
            {{"count", won}, {"scatter", true}, {"slotCount", count}, {"betLevel", level}, {"bet", bet}}));
    for (int place = 1; place <= ROOM_JACKPOTS && !isFree; ++place)
        Jackpot(call.casino, room, place).feed(total / ROOM_JACKPOTS);
    reply.set("jp", roomJackpots(call.casino, room));

    player.addCoins(win);
    player.addExperience(total);
    player.countMissions([&](MissionRules& missions) {
        missions.countSpin(isFree ? MissionRules::Spin::scatter : MissionRules::Spin::paid);
        missions.countRound(round, &room, isFree);
    });
    countForStandings(call, isFree ? 0 : total, win);
    return reply;
}

/// What the client takes up when it enters a machine: one thing, in this order.
void resume(const Call& call, SlotSetting& machine, Value reply) {
    Player& player = call.player;
    Value state = player.machine(machine.id());
    FreeSpins spins(state);
    spins.hold();
    if (machine.mode() < VIP_ROOM) {
        if (const Value bonus = state["bonus"]; bonus.isObject()) {
            reply.set("bonus", bonus["list"]);
            reply.set("bet", bonus["bet"]);
            return;
        }
        if (const Value given = player.record["lucky"]; !given.empty()) {
            for (const Value& bet : given.items())
                spins.grant(
                    Value::object({{"count", 1}, {"bet", bet}, {"line", machine.lines()}, {"reward", true}}));
            return;
        }
    }
    if (!spins.waiting()) return;
    spins.resume();
    const Value block = spins.block();
    reply.set(block.get<bool>("scatter") ? "scatter" : "lucky", spins.left());
    reply.set("bet", block["bet"]);
    if (block.has("slotCount")) reply.set("slotCount", block["slotCount"]);
    if (const Value value = state["args2"]; !value.isNone()) {
        reply.set("args2", value);
        reply.set("scatterBonus", value);
    }
}

}

// --- the commands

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
    const int id = call.data.get<int>("slot"), mode = std::clamp(call.data.get<int>("mode"), 1, 8);
    if (!call.casino.rules.slots().hasSlotById(id)) throw Refusal{NO_SUCH_MACHINE};
    if (SlotSetting machine(call.casino.rules, id); !isOpenTo(player, machine)) throw Refusal{MACHINE_LOCKED};
    leaveMachine(call);
    player.record.set("visit", Value::object({{"slot", id}, {"mode", mode}}));

    SlotSetting& machine = *call.casino.seat(player.uid, id).machine;
    Value reply = Value::object({{"bet", Base::MIN_BET}});
    if (machine.mode() >= VIP_ROOM) {
        reply.set("jp", roomJackpots(call.casino, machine));
        reply.set("jp_hitter", Value::list(std::vector<Value>(ROOM_JACKPOTS, "")));
    } else {
        const Jackpot jackpot(call.casino, machine, mode);
        reply.set("jp", jackpot.amount());
        reply.set("jp_id", jackpot.item());
    }
    Value state = player.machine(id);
    if (machine.mode() == QUEST_MACHINE) reply.set("quest", questOf(machine, state));
    if (state.has("meter")) reply.set("quest", state["meter"]);
    resume(call, machine, reply);
    return reply;
}

Value leaveMachine(const Call& call) {
    if (const int machine = machineOf(call.player)) FreeSpins(call.player.machine(machine)).hold();
    call.player.record.remove("visit");
    call.casino.leave(call.player.uid);
    return Value::object();
}

Value spin(const Call& call) {
    Seat& seat = seatOf(call);
    return seat.machine->mode() >= VIP_ROOM ? spinRoom(call, seat) : spinMachine(call, seat);
}

Value queryJackpot(const Call& call) {
    const Jackpot jackpot(call.casino, *seatOf(call).machine, call.player.part("visit").get<int>("mode"));
    return Value::object({{"jp", jackpot.amount()}, {"jp_id", jackpot.item()}});
}

Value endBonus(const Call& call) {
    SlotSetting& machine = *seatOf(call).machine;
    Value state = call.player.machine(machine.id());
    if (!state.has("bonus")) throw Refusal{NO_BONUS};
    payBonus(call, machine, state, call.data.get<double>("score"));
    Value reply = Value::object();
    if (machine.mode() == QUEST_MACHINE) reply.set("quest", questOf(machine, state));
    return reply;
}

Value enterLobby(const Call& call) {
    Value lobby = Value::object();
    for (const char* hall : {"online", "quest", "vip", "classic"}) {
        Value machines = Value::object();
        const auto settings = call.casino.rules.slots().getAllByType(hall);
        for (const auto& machine : settings) {
            Value status = Value::object();
            if (machine->mode() == QUEST_MACHINE)
                status = questOf(*machine, call.player.machine(machine->id())).clone();
            // a quest has a type as well, but the hall wants the machine's
            status.set("type", machine->lobbyType());
            if (machine->mode() < QUEST_MACHINE) {
                const Jackpot jackpot(call.casino, *machine, machine->mode());
                status.set("jp", jackpot.amount());
                status.set("jp_id", jackpot.item());
            }
            machines.set(std::to_string(machine->id()), status);
        }
        if (machines.empty()) continue; // a hall without machines has no door
        if (std::string_view(hall) == "online") {
            const int ofTheDay = settings[size_t(call.player.day()) % settings.size()]->id();
            machines.set("featured",
                         Value::list({ofTheDay, SlotSetting::FEATURED, call.player.secondsOfDay()}));
        }
        lobby.set(hall, machines);
    }
    return lobby;
}

}
