// What the machines of a content pack give back, played on the server itself:  odds FOLDER [SPINS [MACHINE...]]
#include "datas/PayTableData.h"
#include "server/Bonus.h"

#include <set>

using namespace dunmire;
using namespace dunmire::server;

/// Where the coins of a machine come from, in bets.
struct Tally {
    double lines = 0, bonuses = 0, free = 0, biggest = 0;
    int hits = 0, bonusGames = 0, series = 0, jackpots = 0;
};

static void play(Casino& casino, SlotSetting& slot, int count, int machines = 1) {
    constexpr double BET = 10, PURSE = 1e12;
    Player player(casino.rules, "1", Player::create(casino.rules, {.level = 100}, 0), 0);
    player.record.set("visit", Value::object({{"slot", slot.id()}, {"mode", 1}}));
    const bool isRoom = slot.isRoom();
    const size_t level = std::min<size_t>(3, slot.bet_level().size());
    const double total = isRoom ? slot.bet_level()[level - 1].number() * machines *
                                      (slot.isVipRoom() ? slot.round_bet() : slot.lines())
                                : BET * slot.lines();
    const Value request = Value::object(
        {{"bet", BET}, {"line", slot.lines()}, {"slotCount", machines}, {"betLevel", int(level)}});
    const Value experience = player.record["exp"];
    Value state = player.machine(slot.id());
    Tally tally;
    for (int paid = 0; paid < count;) {
        const bool isFree = !state["spins"].empty();
        paid += !isFree;
        player.record.set("coin", PURSE);
        player.record.set("exp", experience); // a new level would bring coins
        const Call call{.casino = casino, .player = player, .data = request};
        const Value reply = commands::spin(call);
        const double win = player.coins() - PURSE + (isFree ? 0 : total);
        if (reply.has("new_jp") || reply.has("jp_result")) {
            ++tally.jackpots; // too few to be counted with the rest
            continue;
        }
        double bonus = 0;
        if (state.has("bonus")) {
            player.record.set("coin", 0);
            endBonus(call, slot, state, worthOf(slot, state["bonus"]["list"]).score);
            bonus = player.coins();
            ++tally.bonusGames;
        }
        (isFree ? tally.free : tally.lines) += win / total;
        tally.bonuses += bonus / total;
        tally.hits += win + bonus > 0;
        tally.series += !isFree && !state["spins"].empty();
        tally.biggest = std::max(tally.biggest, (win + bonus) / total);
    }
    auto every = [count](int times) {
        return times ? fmt::format("1 in {:.0f}", double(count) / times) : std::string("never");
    };
    fmt::print(
        "{} {:16}{} gives back {:5.1f}%: lines {:.1f}, bonus {:.1f} ({}), free spins {:.1f} ({}); wins on "
        "{:.0f}% of spins, at most {:.0f} bets; jackpots {}\n",
        slot.id(), slot.name(), isRoom ? fmt::format(" x{}", machines) : "",
        100 * (tally.lines + tally.bonuses + tally.free) / count, 100 * tally.lines / count,
        100 * tally.bonuses / count, every(tally.bonusGames), 100 * tally.free / count, every(tally.series),
        100.0 * tally.hits / count, tally.biggest, every(tally.jackpots));
    std::fflush(stdout);
}

int main(int count, char** arguments) {
    if (count < 2) return fmt::print(stderr, "odds FOLDER [SPINS [MACHINE...]]\n"), 2;
    std::set<int> wanted;
    for (int i = 3; i < count; ++i) wanted.insert(std::stoi(arguments[i]));
    Casino casino({.pack = arguments[1], .accounts = ":memory:", .random = Random(1)});
    const auto machines = casino.rules.slots().getAll();
    for (const auto& slot : machines) {
        const bool isThere = !slot->payouts().empty(); // others are only announced
        if (isThere && (wanted.empty() || wanted.contains(slot->id())))
            for (int machines = 1; machines <= slot->slot(); machines += std::max(1, slot->slot() - 1))
                play(casino, *slot, count > 2 ? std::stoi(arguments[2]) : 100'000, machines);
    }
}
