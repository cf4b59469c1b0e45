// Spins: the bet, the window, and the wins.
#include "datas/WinWeight.h"
#include "definition/Base.h"
#include "server/Bonus.h"
#include "server/FreeSpins.h"
#include "server/Jackpot.h"
#include "server/Quests.h"
#include "server/Standings.h"
#include "simulation/FreeSpinWilds.h"
#include "utils/NumberUtil.h"
#include "utils/RoomRules.h"

#include <cmath>
#include <set>

namespace dunmire::server::commands {

namespace {

enum SpinError { NO_SUCH_BET = 201002, TOO_FEW_COINS = 201003 };

/// The price of a spin: coins, or one of the free spins.
struct Stake {
    double bet = 0; ///< coins per line
    int line = 0;
    double total = 0;
    bool isFree = false, scatterMode = false;
    bool isMaximum = false;
    Value block = {}; ///< the free spin's block, see FreeSpins
};

double maximumBet(Player& player, SlotSetting& machine) {
    GameServices& rules = machine.services();
    if (!LevelSetting::exists(rules, player.level())) return Base::MIN_BET;
    return double(LevelSetting(rules, player.level()).highestBet(machine));
}

Stake takeStake(const Call& call, SlotSetting& machine, const FreeSpins& spins) {
    Player& player = call.player;
    const Value source = spins.running() ? spins.block().clone() : call.data;
    Stake stake{.bet = source.get<double>("bet"), .line = source.get<int>("line")};
    stake.total = stake.bet * stake.line;
    const double most = maximumBet(player, machine);
    stake.isMaximum = stake.bet >= most && stake.line == machine.lines();
    if (spins.running()) {
        stake.isFree = true;
        stake.scatterMode = spins.isScatter();
        stake.block = source;
        // free spins of a bonus game are played before the lucky spins of the day, and use none of them
        if (Value given = player.record["lucky"]; !given.empty() && !stake.scatterMode) given.removeAt(0);
        return stake;
    }
    if (stake.bet < 1 || stake.bet != std::floor(stake.bet) || stake.bet > most || stake.line < 1 ||
        stake.line > machine.lines())
        throw Refusal{NO_SUCH_BET};
    if (!player.spend(stake.total)) throw Refusal{TOO_FEW_COINS};
    return stake;
}

RuledSpin ruled(Seat& seat, const Stake& stake, Value reply = {}) {
    return {.machine = *seat.machine,
            .random = seat.rules.random(),
            .bet = stake.bet,
            .isScatter = stake.scatterMode,
            .freeSpins = stake.block,
            .reply = std::move(reply)};
}

/// Puts `count` jackpot symbols into the middle row, and removes all others.
void layJackpot(SlotSetting& machine, Value window, int symbol, int count) {
    const int cols = machine.cols(), icon = machine.payTable().iconOfSymbol(symbol);
    const int first = machine.rows() / 2 * cols;
    for (int cell = 0; cell < int(window.size()); ++cell) {
        const bool isJackpot = cell >= first && cell < first + std::min(count, cols);
        if (isJackpot)
            window.set(size_t(cell), icon);
        else if (window[size_t(cell)].integer() == icon)
            window.set(size_t(cell), machine.payTable().iconOfSymbol(1));
    }
}

/// True if the window shows a jackpot. A bet on fewer lines than all doesn't win with its symbols.
bool showsJackpot(SlotSetting& machine, const SpinResult& result) {
    const int symbol = machine.payTable().jackpotId(), icon = machine.payTable().iconOfSymbol(symbol);
    return !result.findBingosByType(BingoData::TYPE_JP).empty() ||
           (symbol && result.line() < machine.lines() &&
            std::ranges::count(result.reels(), icon) >= machine.cols());
}

/// Draws a window and finds its wins. A window with two features is drawn again, because the client plays only
/// one of them; so is a window that shows a jackpot which was not won.
Ref<SpinResult> draw(Seat& seat, const Stake& stake, bool isJackpot) {
    const Value request = Value::object({{"bet", stake.bet}, {"line", stake.line}, {"slot", 1}});
    seat.isFreeSpin = stake.isFree;
    seat.useReels(stake.block["reels"]);
    const MachineRules& rules = MachineRules::of(seat.machine->id());
    const RuledSpin spin = ruled(seat, stake);
    if (rules.prepare) rules.prepare(spin);
    for (int tries = 0;; ++tries) {
        seat.spins.setFreeSpins(stake.scatterMode ? stake.block.get<int>("count") : 0);
        const Value data = seat.spins.getDebugData(request)["data"];
        if (isJackpot)
            layJackpot(*seat.machine, data["result"], seat.machine->payTable().jackpotId(),
                       seat.machine->cols());
        if (rules.change) rules.change(spin, data);
        const bool hasWilds = FreeSpinWilds::lay(*seat.machine, stake.block["wilds"], data["result"]);
        auto result = seat.evaluator.createSpinResult(int64_t(stake.bet), stake.line, data, stake.scatterMode);
        // the wilds or the jackpot's symbols may have covered the bonus symbols
        const bool isCovered = hasWilds || isJackpot;
        if (isCovered && result->findBingosByType(BingoData::TYPE_BONUS1).empty()) result->setBonus({});
        result->setWin(lineWins(result->bingos(), stake.bet));
        std::set<int> features;
        for (const auto& win : result->bingos())
            if (win->type != BingoData::TYPE_LINE && win->type != BingoData::TYPE_TABLE)
                features.insert(win->type);
        const size_t most = stake.isFree && rules.hasFixedFreeSpins ? 0 : 1;
        // Lucky spins win no free spins, because the client plays free spins in a session of their own.
        const bool isLucky = stake.isFree && !stake.scatterMode;
        if ((features.size() > most || showsJackpot(*seat.machine, *result) != isJackpot ||
             (isLucky && features.contains(BingoData::TYPE_SCATTER))) &&
            tries < 1000)
            continue;
        if (rules.number) rules.number(spin, data["result"]);
        if (Value bonus = result->bonus(); stake.block.has("promised") && bonus.isList()) {
            const size_t place = size_t(rules.promised);
            bonus.set(place, std::max(bonus[place].number(), stake.block["promised"].number()));
        }
        return result;
    }
}

/// The coins of a spin's line and table wins.
double roundWin(Seat& seat, const Stake& stake, const SpinResult& result, Value reply) {
    const auto win = MachineRules::of(seat.machine->id()).win;
    return (win ? win(ruled(seat, stake, reply), result) : result.win()) * stake.block.get<double>("times", 1);
}

int firstType(const SpinResult& result) { return result.bingos().empty() ? 0 : result.bingos().front()->type; }

/// Each spin adds a little to the meter. A full meter starts the bonus game at the meter's own bet.
Value fillMeter(Value state, double bet) {
    constexpr int STEP = 5;
    constexpr double SHARE = 0.02;
    Value meter = meterOf(state);
    meter.set("current", std::min(meter.get<int>("current") + STEP, meter.get<int>("complete")));
    meter.set("bet", meter.get<double>("bet") + std::floor(bet * SHARE));
    return meter;
}

/// Starts the bonus game, if the spin has won one. Returns the spin's own win for the answer, without the bonus
/// game, which is paid at its end.
double playFeature(Seat& seat, Value state, const Stake& stake, const SpinResult& result, Value reply) {
    SlotSetting& machine = *seat.machine;
    if (MachineRules::of(machine.id()).hasMeter) {
        const Value meter = fillMeter(state, stake.total);
        reply.set("quest", meter.clone());
    } else if (const Value bonus = result.bonus(); bonus.isList()) {
        const auto won = result.findBingosByType(BingoData::TYPE_BONUS1);
        const int symbols = won.empty() ? 0 : won.front()->count();
        openBonus(state, bonus, {.bet = stake.bet, .line = stake.line, .unit = stake.bet, .symbols = symbols});
        reply.set("bonus", bonus);
    }
    const double win = roundWin(seat, stake, result, reply);
    reply.set("win", win);
    return win;
}

/// Starts the bonus game of a full meter, unless free spins are left.
void openFullMeter(Seat& seat, Value state, const Stake& stake, const FreeSpins& spins, Value reply) {
    const Value meter = state["meter"];
    if (meter.isNone() || meter["current"] != meter["complete"] || spins.left() > 0) return;
    const auto values = seat.spins.getBonusArgs(seat.machine->rows());
    reply.set("bonus", Value::list(std::vector<Value>(values.begin(), values.end())));
    openBonus(state, reply["bonus"], {.bet = stake.bet, .line = stake.line, .unit = meter.get<double>("bet")});
    // a player who comes back to the bonus game gets the meter's bet from here
    Value(state["bonus"]).set("quest", meter);
    state.remove("meter");
}

/// Counts the played free spin, and those that it has won.
void countFreeSpins(FreeSpins& spins, SlotSetting& machine, const Stake& stake, const SpinResult& result,
                    Value reply) {
    const auto scatter = result.getScatterBingo();
    const MachineRules& rules = MachineRules::of(machine.id());
    const int won = scatter && !(stake.isFree && rules.hasFixedFreeSpins) ? int(scatter->payout) : 0;
    const auto grant = [&](int64_t count, bool isScatter) {
        Value block =
            Value::object({{"count", count}, {"bet", stake.bet}, {"line", stake.line}, {"scatter", isScatter}});
        if (isScatter && !result.args2().isNone()) block.set("args2", result.args2());
        if (isScatter) block.set("wilds", FreeSpinWilds::begin(machine, result));
        if (isScatter && count > 0 && rules.promise) rules.promise(machine, result, block);
        spins.grant(block);
    };
    if (stake.isFree) {
        const Value wilds = spins.block()["wilds"];
        FreeSpinWilds::next(machine, wilds, result);
        if (won > 0 && rules.renewsFeature) {
            FreeSpinWilds::join(wilds, FreeSpinWilds::begin(machine, result)["cells"]);
            Value(spins.block()).set("args2", result.args2());
        }
        spins.played(won);
    } else {
        grant(won, true);
    }
    if (scatter) reply.set("scatter", spins.left());
    if (stake.scatterMode) reply.set("isScatter", true);
    if (firstType(result) == BingoData::TYPE_LUCKY) grant(result.bingos().front()->payout, false);
}

MissionRules::Spin kindOf(const Stake& stake) {
    return !stake.isFree       ? MissionRules::Spin::paid
           : stake.scatterMode ? MissionRules::Spin::scatter
                               : MissionRules::Spin::lucky;
}

Value spinMachine(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& machine = *seat.machine;
    Value state = player.machine(machine.id());
    FreeSpins spins(state);
    // if the client has not ended the last bonus game, pay it before this spin
    if (state.has("bonus")) endBonus(call, machine, state, worthOf(machine, state["bonus"]["list"]).score);

    const Stake stake = takeStake(call, machine, spins);
    Jackpot jackpot(call.casino, machine, player.part("visit").get<int>("mode"));
    if (!stake.isFree) jackpot.feed(stake.total);
    const bool isJackpot = !stake.isFree && machine.payTable().jackpotId() && stake.line == machine.lines() &&
                           jackpot.isWonBy(stake.total);
    const auto result = draw(seat, stake, isJackpot);
    Value reply = Value::object(
        {{"result", result->data()["result"]}, {"jp", jackpot.amount()}, {"jp_id", jackpot.item()}});
    double paid = playFeature(seat, state, stake, *result, reply);
    if (firstType(*result) == BingoData::TYPE_JP) {
        player.addJackpotItem(jackpot.item(), jackpot.amount() / 100);
        paid += jackpot.win();
        reply.set("win", paid);
        reply.set("new_jp", jackpot.amount());
    }
    result->setWin(reply["win"].number());
    countFreeSpins(spins, machine, stake, *result, reply);
    openFullMeter(seat, state, stake, spins, reply);
    // free spins keep the feature's value that was drawn when they were won
    const bool isNew = result->getScatterBingo() && MachineRules::of(machine.id()).renewsFeature;
    if (stake.isFree && stake.block.has("args2") && !isNew)
        reply.set("args2", stake.block["args2"]);
    else if (const Value feature = result->args2(); !feature.isNone()) {
        reply.set("args2", feature);
        state.set("args2", feature); // for a player who leaves and comes back during these free spins
    }

    player.addCoins(paid);
    player.addExperience(stake.total);
    player.countMissions([&](MissionRules& missions) {
        missions.countSpin(kindOf(stake));
        const Ref<SpinResult> round[] = {result};
        missions.countRound(round, &machine, stake.isFree);
    });
    const double bet = stake.isFree ? 0 : stake.total;
    countForStandings(call, bet, paid);
    if (machine.isQuest()) {
        collectSymbols(call, machine, *result);
        reply.set("quest", countForQuest(call, machine, state,
                                         {.result = *result, .bet = bet, .isMaximum = stake.isMaximum}));
    }
    if (firstType(*result) == BingoData::TYPE_JP)
        call.casino.announceWin(player, " just hit a jackpot of " + NumberUtil::toCurrency(paid));
    else if (WinWeight::getWinType(machine.mode(), int64_t(paid / stake.total), machine.winWeight()) ==
             WinWeight::BIG_WIN)
        call.casino.announceWin(player, " just hit a big win of " + NumberUtil::toCurrency(paid));
    return reply;
}

// --- rooms: several machines at one bet

/// Adds one machine's wins to the answer, and returns the free spins that it has won for the room. `playedFor`
/// is the number of the jackpot that can be won, or 0 if the symbols decide.
int countMachine(const Call& call, SlotSetting& room, int playedFor, SpinResult& result, Value reply) {
    double win = lineWins(result.bingos(), double(result.bet()));
    int spins = 0;
    const int count = result.bingos().empty() ? 0 : result.bingos().front()->count();
    if (firstType(result) == BingoData::TYPE_VIPJP) {
        const int place = playedFor ? playedFor : std::clamp(count - 2, 1, Jackpot::countOf(room));
        Jackpot jackpot(call.casino, room, place);
        const double amount = jackpot.win();
        win += amount;
        // if two machines win the same jackpot in one round, the answer has one entry for both
        Value hitters = reply["jp_hitter"];
        const double told = amount + hitters[size_t(place - 1)].get<double>("win");
        hitters.set(size_t(place - 1), Value::object({{"name", call.player.name()}, {"win", told}}));
        reply.set("jp_result",
                  Value::object({{"jp", told * 100}, {"jp_index", place}, {"new_jp", jackpot.amount()}}));
        call.casino.announceWin(call.player, " just hit a room jackpot of " + NumberUtil::toCurrency(amount));
    } else if (firstType(result) == BingoData::TYPE_SCATTER && room.isVipRoom()) {
        spins = RoomRules::freeSpins(count);
    }
    result.setWin(win);
    Value(reply["win"]).push(win);
    return spins;
}

/// Draws the number of the jackpot that a machine of the room wins, or 0. In VIP rooms low bets can win the
/// small jackpots only, and count for these only; in other rooms each bet counts for one jackpot.
int drawJackpot(const Call& call, SlotSetting& room, const Stake& stake, int level, int playedFor) {
    if (stake.isFree) return 0;
    if (playedFor) return Jackpot(call.casino, room, playedFor).isWonBy(stake.total) ? playedFor : 0;
    int reached = Jackpot::countOf(room);
    while (!RoomRules::reachesJackpot(reached + 2, level - 1)) --reached;
    for (int place = reached; place >= 1; --place)
        if (Jackpot(call.casino, room, place).isWonBy(stake.total / reached)) return place;
    return 0;
}

/// Draws the window of a room's machine. It is drawn again if it shows another jackpot than the one that is
/// won. In VIP rooms it is also drawn again if it has both free spins and a jackpot, because the client
/// celebrates only one of them, or more scatters than the table of free spins covers.
Ref<SpinResult> drawMachine(Seat& seat, const Stake& stake, int level, int jackpot) {
    SlotSetting& room = *seat.machine;
    const int symbols = !jackpot ? 0 : room.isVipRoom() ? jackpot + 2 : room.cols();
    for (int tries = 0;; ++tries) {
        const Value data =
            Value::object({{"result", seat.spins.getDebugData(Value::object(
                                          {{"slotCount", 1}, {"betLevel", level}}))["data"]["result"][0]},
                           {"totalBet", stake.total}});
        if (jackpot) layJackpot(room, data["result"], room.payTable().vipJackpotId(), symbols);
        auto result = seat.evaluator.createSpinResult(int64_t(stake.bet), room.lines(), data, stake.isFree);
        if (tries == 1000) return result;
        const auto jackpots = result->findBingosByType(BingoData::TYPE_VIPJP);
        if (symbols != (jackpots.empty() ? 0 : jackpots.front()->count())) continue;
        const auto scatter = result->getScatterBingo();
        if (!room.isVipRoom() || !scatter || (!jackpot && RoomRules::freeSpins(scatter->count()) > 0))
            return result;
    }
}

Value spinRoom(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& room = *seat.machine;
    const bool isVip = room.isVipRoom();
    FreeSpins spins(player.machine(room.id()));

    const bool isFree = spins.running();
    const Value source = isFree ? spins.block().clone() : call.data;
    const int count = source.get<int>("slotCount"), level = source.get<int>("betLevel");
    const double bet = room.bet_level()[size_t(level) - 1].number();
    const double total = bet * count * (isVip ? room.round_bet() : room.lines());
    if (bet <= 0 || count < 1 || count > std::max(room.slot(), isVip ? 4 : 1)) throw Refusal{NO_SUCH_BET};
    if (!isFree && !player.spend(total)) throw Refusal{TOO_FEW_COINS};

    Value reply =
        Value::object({{"result", Value::list()},
                       {"win", Value::list()},
                       {"jp_hitter", Value::list(std::vector<Value>(size_t(Jackpot::countOf(room)), ""))}});
    const int playedFor = isVip ? 0 : RoomRules::jackpotPlace(int(room.bet_level().size()), count, level - 1);
    std::vector<Ref<SpinResult>> round;
    double win = 0;
    int won = 0;
    for (int i = 0; i < count; ++i) {
        const Stake stake{.bet = bet, .line = room.lines(), .total = total / count, .isFree = isFree};
        round.push_back(drawMachine(seat, stake, level, drawJackpot(call, room, stake, level, playedFor)));
        Value(reply["result"]).push(round.back()->data()["result"]);
        won += countMachine(call, room, playedFor, *round.back(), reply);
        win += round.back()->win();
    }
    if (isFree)
        spins.played(won);
    else
        spins.grant(Value::object(
            {{"count", won}, {"scatter", true}, {"slotCount", count}, {"betLevel", level}, {"bet", bet}}));
    for (int place = 1; place <= Jackpot::countOf(room); ++place)
        if (!isFree && (isVip || place == playedFor)) Jackpot(call.casino, room, place).feed(total);
    reply.set("jp", Jackpot::all(call.casino, room));

    // credited after each free spin; the client shows their wins only after the last one
    player.addCoins(win);
    player.addExperience(total);
    player.countMissions([&](MissionRules& missions) {
        missions.countSpin(isFree ? MissionRules::Spin::scatter : MissionRules::Spin::paid);
        missions.countRound(round, &room, isFree);
    });
    countForStandings(call, isFree ? 0 : total, win);
    return reply;
}

}

Value spin(const Call& call) {
    Seat& seat = call.seat();
    return seat.machine->isRoom() ? spinRoom(call, seat) : spinMachine(call, seat);
}

}
