// Measures how much of the bets each machine of a content pack returns, jackpots included. Plays on the server:
//     odds FOLDER [SPINS [MACHINE...]]
// Machine 105 is played in each mode, every machine at the lowest and at the highest bet. In rooms, one
// machine is also played at all bets between.
// After "signs", it tells what the players see of each machine's rules instead, see Signs.h:
//     odds signs FOLDER [SPINS [MACHINE...]]
#include "bench/odds/Signs.h"
#include "bench/treasures.h"
#include "datas/LevelSetting.h"
#include "datas/PayTableData.h"
#include "server/Bonus.h"
#include "server/Jackpot.h"
#include "server/Quests.h"

#include <cstdlib>
#include <set>

using namespace dunmire;
using namespace dunmire::server;

/// What the machine has paid, by source, in multiples of the bet.
struct Tally {
    double lines = 0, bonuses = 0, free = 0, quests = 0, treasures = 0, jackpots = 0;
    double great = 0;   ///< part of the other values: wins of 100 bets and more
    double biggest = 0; ///< biggest win without jackpots
    int hits = 0, bonusGames = 0, series = 0, jackpotCount = 0, greatWins = 0;
    int vain = 0; ///< series of free spins that have paid nothing
};

static double seconds = 0;

struct Way {
    int mode;
    double bet; ///< coins per line; in a room the number of the bet level
    int machines = 1;
};

/// What a paid spin has won besides coins.
static std::string started(const Value& state, const Value& reply) {
    std::string what;
    if (reply.has("new_jp") || reply.has("jp_result")) what = "the jackpot";
    if (state.has("bonus")) what += (what.empty() ? "" : " and ") + std::string("the bonus game");
    if (const int spins = state["spins"][0].get<int>("count"))
        what += (what.empty() ? "" : " and ") + fmt::format("{:2} spins", spins);
    return what.empty() ? "nothing" : what;
}

static void play(Casino& casino, SlotSetting& slot, int count, const Way& way, Signs* signs) {
    constexpr double PURSE = 1e15, GREAT = 100;
    Player player(casino.rules, "1", Player::create(casino.rules, {.level = 100}, 0), 0);
    player.record.set("visit", Value::object({{"slot", slot.id()}, {"mode", way.mode}}));
    const bool isRoom = slot.isRoom();
    const double total = isRoom ? slot.bet_level()[size_t(way.bet) - 1].number() * way.machines *
                                      (slot.isVipRoom() ? slot.round_bet() : slot.lines())
                                : way.bet * slot.lines();
    const Value request = Value::object(
        {{"bet", way.bet}, {"line", slot.lines()}, {"slotCount", way.machines}, {"betLevel", int(way.bet)}});
    const Value experience = player.record["exp"];
    Value state = player.machine(slot.id());
    if (slot.isQuest()) {
        // skip the quests' first rewards, which contain a fixed amount and would distort the result at low bets
        Value quest = questOf(player, slot, state);
        quest.set("index", int(slot.quest().size()));
        quest.set("bet", 0);
    }
    Tally tally;
    double inSeries = 0; // what the free spins have paid since the last paid spin
    for (int paid = 0, free = 0; paid < count;) {
        const bool isFree = !state["spins"].empty();
        paid += !isFree;
        free = isFree ? free + 1 : 0;
        constexpr int ENDLESS = 50'000; // free spins in one series
        if (free > ENDLESS) {
            fmt::print(stderr,
                       "content/machines/{}.json: its free spins win more than one free spin each, so they "
                       "never end\n",
                       slot.name());
            std::exit(1);
        }
        seconds += 3;
        player.record.set("coin", PURSE);
        player.record.set("exp", experience); // keep the player's level, because a new level would bring coins
        const Call call{.casino = casino, .player = player, .data = request};
        const Value reply = commands::spin(call);
        const double win = player.coins() - PURSE + (isFree ? 0 : total);
        if (signs) signs->see(reply, int64_t(total / slot.lines()), isFree, started(state, reply));
        if (reply.has("new_jp") || reply.has("jp_result")) {
            ++tally.jackpotCount;
            tally.jackpots += win / total;
            continue;
        }
        if (constexpr int OFTEN = 100; !isFree && paid % OFTEN == 0)
            tally.treasures += redeemTreasures(casino, player, slot).coins / total;
        double bonus = 0;
        if (state.has("bonus")) {
            player.record.set("coin", 0);
            endBonus(call, slot, state, worthOf(slot, state["bonus"]["list"]).score);
            bonus = player.coins();
            ++tally.bonusGames;
        }
        if (reply["quest"].get<int>("multiply") > 0) {
            player.record.set("coin", 0);
            commands::collectQuest(call);
            tally.quests += player.coins() / total;
        }
        (isFree ? tally.free : tally.lines) += win / total;
        tally.bonuses += bonus / total;
        tally.hits += win + bonus > 0;
        tally.series += !isFree && !state["spins"].empty();
        inSeries = isFree ? inSeries + win + bonus : 0;
        tally.vain += isFree && state["spins"].empty() && inSeries == 0;
        const double all = (win + bonus) / total;
        if (all >= GREAT) {
            ++tally.greatWins;
            tally.great += all;
        }
        tally.biggest = std::max(tally.biggest, all);
    }
    if (signs) return signs->print();
    // the jackpots of rooms are too rare, above all at low bets, for the spins to show what they return
    constexpr int FEW = 100;
    const bool isReckoned = isRoom && tally.jackpotCount < FEW;
    if (isReckoned) tally.jackpots = Jackpot(casino, slot, 1).share() * count;
    const auto percent = [count](double bets) { return 100 * bets / count; };
    const auto every = [count](int times) {
        return times ? fmt::format("1 in {:.0f}", double(count) / times) : std::string("never");
    };
    fmt::print(
        "{} {:16}{} mode {} bet {:>11.0f} gives back {:5.1f}%: lines {:.1f}, bonus {:.1f} ({}), "
        "free spins {:.1f} ({}, {:.1f}% of these in vain), quests {:.1f}, treasures {:.1f}, jackpots {:.1f} "
        "({}{}); ",
        slot.id(), slot.name(), isRoom ? fmt::format(" x{}", way.machines) : "", way.mode, total,
        percent(tally.lines + tally.bonuses + tally.free + tally.quests + tally.treasures + tally.jackpots),
        percent(tally.lines), percent(tally.bonuses), every(tally.bonusGames), percent(tally.free),
        every(tally.series), 100.0 * tally.vain / std::max(tally.series, 1), percent(tally.quests),
        percent(tally.treasures), percent(tally.jackpots), isReckoned ? "reckoned, " : "",
        every(tally.jackpotCount));
    fmt::print("wins on {:.0f}% of spins, a hundred bets {} ({:.1f}%), at most {:.0f}\n", percent(tally.hits),
               every(tally.greatWins), percent(tally.great), tally.biggest);
    std::fflush(stdout);
}

/// All combinations of mode and bet that could return different shares.
static std::vector<Way> waysToPlay(Casino& casino, SlotSetting& slot) {
    constexpr int LEVEL = 100, WITH_MODES = 105;
    std::vector<Way> ways;
    if (slot.isRoom()) {
        for (int machines = 1; machines <= slot.slot(); machines += std::max(1, slot.slot() - 1))
            for (int level = 1, most = int(slot.bet_level().size()); level <= most;
                 level += machines == 1 ? 1 : most - 1)
                ways.push_back({slot.mode(), double(level), machines});
        return ways;
    }
    for (int mode = slot.mode(); mode <= (slot.id() == WITH_MODES ? 3 : slot.mode()); ++mode)
        for (const double bet : {100.0, double(LevelSetting(casino.rules, LEVEL).highestBet(slot))})
            ways.push_back({mode, bet});
    return ways;
}

int main(int count, char** arguments) {
    const bool showsSigns = count > 2 && std::string_view(arguments[1]) == "signs";
    const std::vector<std::string> words(arguments + (showsSigns ? 2 : 1), arguments + count);
    if (words.empty()) return fmt::print(stderr, "odds [signs] FOLDER [SPINS [MACHINE...]]\n"), 2;
    const int spins = words.size() > 1 ? std::stoi(words[1]) : 100'000;
    std::set<int> wanted;
    for (size_t i = 2; i < words.size(); ++i) wanted.insert(std::stoi(words[i]));
    Casino casino(
        {.pack = words[0], .accounts = ":memory:", .random = Random(1), .clock = [] { return seconds; }});
    const auto machines = casino.rules.slots().getAll();
    for (const auto& slot : machines) {
        const bool isThere = !slot->payouts().empty(); // machines without payouts are announced only
        if (!isThere || (!wanted.empty() && !wanted.contains(slot->id()))) continue;
        for (const Way& way : waysToPlay(casino, *slot)) {
            Signs signs(*slot);
            play(casino, *slot, spins, way, showsSigns ? &signs : nullptr);
            if (showsSigns) break; // they are the same at every bet
        }
    }
}
