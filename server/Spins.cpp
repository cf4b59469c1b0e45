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
    RuledSpin spin;
    double total; ///< total bet; a free spin counts like the bet at which it was won
    bool isMaximum = false;
};

double maximumBet(Player& player, SlotSetting& machine) {
    GameServices& rules = machine.services();
    if (!LevelSetting::exists(rules, player.level())) return Base::MIN_BET;
    return double(LevelSetting(rules, player.level()).highestBet(machine));
}

Stake takeStake(const Call& call, Seat& seat, const FreeSpins& spins) {
    Player& player = call.player;
    const int lines = seat.machine->lines();
    const Value block = spins.block().clone();
    const Value& source = spins.running() ? block : call.data;
    const RuledSpin spin{.machine = *seat.machine,
                         .random = seat.rules.random(),
                         .bet = source.get<double>("bet"),
                         .line = source.get<int>("line"),
                         .freeSpins = block};
    const double most = maximumBet(player, *seat.machine);
    const Stake stake{spin, spin.bet * spin.line, spin.bet >= most && spin.line == lines};
    if (spin.isFree()) {
        // free spins of a bonus game are played before the lucky spins of the day, and use none of them
        if (Value given = player.record["lucky"]; !given.empty() && !spin.isScatter()) given.removeAt(0);
        return stake;
    }
    if (spin.bet < 1 || spin.bet != std::floor(spin.bet) || spin.bet > most || spin.line < 1 ||
        spin.line > lines)
        throw Refusal{NO_SUCH_BET};
    if (!player.spend(stake.total)) throw Refusal{TOO_FEW_COINS};
    return stake;
}

/// Feeds the jackpot, and draws whether the spin wins it. Only a bet on all lines can.
bool playForJackpot(const Stake& stake, Jackpot& jackpot) {
    SlotSetting& machine = stake.spin.machine;
    if (stake.spin.isFree()) return false;
    jackpot.feed(stake.total);
    return machine.payTable().jackpotId() && stake.spin.line == machine.lines() && jackpot.isWonBy(stake.total);
}

/// True if the window shows a jackpot. A bet on fewer lines than all doesn't win with its symbols.
bool showsJackpot(SlotSetting& machine, const SpinResult& result) {
    const int symbol = machine.payTable().jackpotId(), icon = machine.payTable().iconOfSymbol(symbol);
    return !result.findBingosByType(BingoData::TYPE_JP).empty() ||
           (symbol && result.line() < machine.lines() &&
            std::ranges::count(result.reels(), icon) >= machine.cols());
}

/// The client plays one feature, and the window must not show a jackpot that was not won.
bool isPlayable(const RuledSpin& spin, const SpinResult& result) {
    SlotSetting& machine = spin.machine;
    if (showsJackpot(machine, result) != (spin.jackpotSymbols > 0)) return false;
    std::set<int> features;
    for (const auto& win : result.bingos())
        if (win->type != BingoData::TYPE_LINE && win->type != BingoData::TYPE_TABLE) features.insert(win->type);
    // Lucky spins win no free spins, because the client plays free spins in a session of their own.
    if (spin.isFree() && !spin.isScatter() && features.contains(BingoData::TYPE_SCATTER)) return false;
    return features.size() <= (spin.isFree() && MachineRules::of(machine.id()).hasFixedFreeSpins ? 0 : 1);
}

/// Draws windows until the client can play everything that one shows.
Ref<SpinResult> draw(Seat& seat, const RuledSpin& spin,
                     bool (*isPlayable)(const RuledSpin&, const SpinResult&)) {
    constexpr int TRIES = 1000;
    auto result = seat.draw(spin);
    for (int tries = 0; tries < TRIES && !isPlayable(spin, *result); ++tries) result = seat.draw(spin);
    return result;
}

int firstType(const SpinResult& result) { return result.bingos().empty() ? 0 : result.bingos().front()->type; }

/// Adds the jackpot to the answer, if the spin has won it.
void payJackpot(Player& player, Jackpot& jackpot, SpinResult& result) {
    Value reply = result.data();
    reply.set("jp", jackpot.amount());
    reply.set("jp_id", jackpot.item());
    if (firstType(result) != BingoData::TYPE_JP) return;
    player.addJackpotItem(jackpot.item(), jackpot.amount() / 100);
    result.setWin(result.win() + jackpot.win());
    reply.set("new_jp", jackpot.amount());
}

/// Each spin adds a little to the meter. A full meter starts the bonus game at the meter's own bet, unless free
/// spins are left.
void fillMeter(Seat& seat, Value state, const Stake& stake, const FreeSpins& spins, Value reply) {
    constexpr int STEP = 5;
    constexpr double SHARE = 0.02;
    Value meter = meterOf(state);
    meter.set("current", std::min(meter.get<int>("current") + STEP, meter.get<int>("complete")));
    meter.set("bet", meter.get<double>("bet") + std::floor(stake.total * SHARE));
    reply.set("quest", meter.clone());
    if (meter["current"] != meter["complete"] || spins.left() > 0) return;
    reply.set("bonus", drawPrizes(seat.bonuses, seat.machine->rows()));
    openBonus(state, reply["bonus"],
              {.bet = stake.spin.bet, .line = stake.spin.line, .unit = meter.get<double>("bet")});
    // a player who comes back to the bonus game gets the meter's bet from here
    Value(state["bonus"]).set("quest", meter);
    state.remove("meter");
}

MissionRules::Spin kindOf(const RuledSpin& spin) {
    return !spin.isFree()     ? MissionRules::Spin::paid
           : spin.isScatter() ? MissionRules::Spin::scatter
                              : MissionRules::Spin::lucky;
}

/// Counts the round for missions, standings and quests.
void countRound(const Call& call, Value state, const Stake& stake, const Ref<SpinResult>& result) {
    SlotSetting& machine = stake.spin.machine;
    call.player.countMissions([&](MissionRules& missions) {
        missions.countSpin(kindOf(stake.spin));
        missions.countRound(std::span(&result, 1), &machine, stake.spin.isFree());
    });
    const double bet = stake.spin.isFree() ? 0 : stake.total;
    countForStandings(call, bet, result->win());
    if (!machine.isQuest()) return;
    collectSymbols(call, machine, *result);
    Value(result->data())
        .set("quest", countForQuest(call, machine, state,
                                    {.result = *result, .bet = bet, .isMaximum = stake.isMaximum}));
}

void announce(const Call& call, const Stake& stake, const SpinResult& result) {
    SlotSetting& machine = stake.spin.machine;
    const bool isJackpot = firstType(result) == BingoData::TYPE_JP;
    const auto bets = int64_t(result.win() / stake.total);
    if (!isJackpot && WinWeight::getWinType(machine.mode(), bets, machine.winWeight()) != WinWeight::BIG_WIN)
        return;
    call.casino.announceWin(call.player, fmt::format(" just hit a {} of {}", isJackpot ? "jackpot" : "big win",
                                                     NumberUtil::toCurrency(result.win())));
}

Value spinMachine(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& machine = *seat.machine;
    const MachineRules& rules = MachineRules::of(machine.id());
    Value state = player.machine(machine.id());
    FreeSpins spins(state);
    // if the client has not ended the last bonus game, pay it before this spin
    if (state.has("bonus")) endBonus(call, machine, state, worthOf(machine, state["bonus"]["list"]).score);

    Stake stake = takeStake(call, seat, spins);
    Jackpot jackpot(call.casino, machine, player.part("visit").get<int>("mode"));
    if (playForJackpot(stake, jackpot)) stake.spin.jackpotSymbols = machine.cols();

    const RuledSpin& spin = stake.spin;
    const auto result = draw(seat, spin, isPlayable);
    Value reply = result->data();
    payJackpot(player, jackpot, *result);
    if (const auto won = result->findBingosByType(BingoData::TYPE_BONUS1); !won.empty())
        openBonus(state, result->bonus(),
                  {.bet = spin.bet, .line = spin.line, .unit = spin.bet, .symbols = won.front()->count()});
    countFreeSpins(spin, *result, spins);
    if (spin.isScatter()) reply.set("isScatter", true);
    if (result->getScatterBingo()) {
        reply.set("scatter", spins.left());
        // for a player who leaves and comes back during these free spins
        if (rules.feature) state.set("args2", result->args2());
    }
    if (rules.hasMeter) fillMeter(seat, state, stake, spins, reply);

    player.addCoins(result->win());
    player.addExperience(stake.total);
    countRound(call, state, stake, result);
    announce(call, stake, *result);
    return reply;
}

// --- rooms: several machines at one bet

/// Adds one machine's wins to the answer, and returns the free spins that it has won for the room. `playedFor`
/// is the number of the jackpot that can be won, or 0 if the symbols decide.
int countMachine(const Call& call, SlotSetting& room, int playedFor, SpinResult& result, Value reply) {
    double win = result.win();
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
int drawJackpot(const Call& call, SlotSetting& room, double bet, int level, int playedFor) {
    if (playedFor) return Jackpot(call.casino, room, playedFor).isWonBy(bet) ? playedFor : 0;
    int reached = Jackpot::countOf(room);
    while (!RoomRules::reachesJackpot(reached + 2, level - 1)) --reached;
    for (int place = reached; place >= 1; --place)
        if (Jackpot(call.casino, room, place).isWonBy(bet / reached)) return place;
    return 0;
}

/// The window of a room's machine must not show another jackpot than the one that is won. In VIP rooms it must
/// not have both free spins and a jackpot, because the client celebrates only one of them, nor more scatters
/// than the table of free spins covers.
bool isPlayableInRoom(const RuledSpin& spin, const SpinResult& result) {
    const auto jackpots = result.findBingosByType(BingoData::TYPE_VIPJP);
    if (spin.jackpotSymbols != (jackpots.empty() ? 0 : jackpots.front()->count())) return false;
    const auto scatter = result.getScatterBingo();
    return !spin.machine.isVipRoom() || !scatter ||
           (!spin.jackpotSymbols && RoomRules::freeSpins(scatter->count()) > 0);
}

Value spinRoom(const Call& call, Seat& seat) {
    Player& player = call.player;
    SlotSetting& room = *seat.machine;
    const bool isVip = room.isVipRoom();
    FreeSpins spins(player.machine(room.id()));

    const bool isFree = spins.running();
    const Value block = spins.block().clone();
    const Value& source = isFree ? block : call.data;
    const int count = source.get<int>("slotCount"), level = source.get<int>("betLevel");
    // free spins are played at the bet that has won them, even if the levels have changed since
    const double bet = isFree ? block.get<double>("bet") : room.bet_level()[size_t(level) - 1].number();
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
        const int place = isFree ? 0 : drawJackpot(call, room, total / count, level, playedFor);
        Value own = block.clone(); // the free spins of the room, with the machine's own wilds
        if (isFree) own.set("wilds", block["wilds"][i]);
        const auto result = draw(seat,
                                 {.machine = room,
                                  .random = seat.rules.random(),
                                  .bet = bet,
                                  .line = room.lines(),
                                  .freeSpins = own,
                                  .jackpotSymbols = place == 0 ? 0
                                                    : isVip    ? place + 2
                                                               : room.cols()},
                                 isPlayableInRoom);
        Value(result->data()).set("totalBet", total / count);
        Value(reply["result"]).push(result->data()["result"]);
        won += countMachine(call, room, playedFor, *result, reply);
        win += result->win();
        round.push_back(result);
    }
    const Value wilds = FreeSpinWilds::ofRoom(room, block["wilds"], round);
    if (isFree) {
        Value(spins.block()).set("wilds", wilds);
        spins.played(won);
    } else {
        spins.grant(Value::object(
            {{"count", won}, {"scatter", true}, {"slotCount", count}, {"bet", bet}, {"wilds", wilds}}));
    }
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
