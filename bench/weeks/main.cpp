// Simulates new players for four weeks at 600 spins a day, which is half an hour, on the server:  weeks FOLDER
// [PLAYERS] Half of the spins are played on a quest machine, the others on the machine that was unlocked last.
// The last lines tell what the letters have brought.
#include "base/Json.h"
#include "base/Loose.h"
#include "bench/treasures.h"
#include "datas/LevelSetting.h"
#include "definition/LetterKind.h"
#include "server/Bonus.h"

#include <algorithm>
#include <array>
#include <map>

using namespace dunmire;
using namespace dunmire::server;

namespace {

// At 3 seconds for each spin, 600 spins last 1800 seconds, the half hour of a day. They split into
// six sittings.
constexpr int A_DAY = 600, A_SITTING = 100, QUEST_MACHINE = 301;
// Numbers of paid spins. They have to rise, because play() compares only with the next one.
constexpr std::pair<const char*, int> MOMENTS[] = {{"10 minutes", 200},     {"1 hour", 1200},
                                                   {"3 days", 3 * A_DAY},   {"1 week", 7 * A_DAY},
                                                   {"2 weeks", 14 * A_DAY}, {"4 weeks", 28 * A_DAY}};
// The order is shared with NAMES and with the list that facts() returns; FACTS must stay last, as
// it is the number of entries.
enum Fact { LEVEL, MACHINES, BET, COINS, QUESTS, TREASURES, COLLECTIONS, JACKPOTS, BIGGEST, FACTS };
constexpr const char* NAMES[FACTS] = {"level",     "machines", "bet",      "coins",      "quests done",
                                      "treasures", "sets",     "jackpots", "biggest win"};
using Facts = std::array<double, FACTS>;

// The simulated time, which the casino reads as its clock. It runs on from one guest to the next
// and isn't set back.
double seconds = 0;
// Sums over all guests, which main() turns into shares at the end.
double allBets = 0, tournaments = 0, firstPlaces = 0;
std::map<int, double> letterCoins; ///< by kind

constexpr double LOWEST_BET = 100, SPINS = 150;

/// The bet that lets the player's coins last for 150 spins.
double betOf(const Player& player, const SlotSetting& machine, GameServices& rules) {
    // Tried from the highest down. With a highest bet of 1000, 20 lines and 1,600,000 coins, the
    // steps 1 and 0.75 need 3,000,000 and 2,250,000 coins, but 0.5 needs 1,500,000, so the bet is
    // 500.
    constexpr double STEPS[] = {1, 0.75, 0.5, 0.375, 0.25, 0.2, 0.1};
    const double highest = double(LevelSetting(rules, player.level()).highestBet(machine));
    for (const double step : STEPS)
        if (highest * step >= LOWEST_BET && highest * step * machine.lines() * SPINS <= player.coins())
            return std::floor(highest * step);
    // Also the answer if the coins won't last for 150 spins even at this bet.
    return LOWEST_BET;
}

// One simulated player. The record carries the progress from sitting to sitting, while a Player is
// made anew for each of them.
class Guest {
public:
    Guest(Casino& casino, int number) : _casino(casino), _uid(fmt::format("{}", number)) {
        _record = Player::create(casino.rules, {}, seconds);
    }

    std::vector<Facts> play() {
        std::vector<Facts> told;
        // Each round is one day: first the letters and daily gifts, then the sittings. The last
        // moment falls on the last spin of day 28 and ends the loop.
        while (told.size() < std::size(MOMENTS)) {
            {
                Player player(_casino.rules, _uid, _record, seconds);
                openLetters(player);
                run(player, commands::systemReward, 8);
                run(player, commands::systemReward, 2);
                run(player, commands::turnWheel, "");
            }
            for (int sitting = 0; sitting < A_DAY / A_SITTING; ++sitting) {
                Player player(_casino.rules, _uid, _record, seconds);
                sitDown(player, sitting % 2 == 0);
                for (int spins = 0; spins < A_SITTING; ++spins) {
                    spin(player);
                    // The size is checked first, so that MOMENTS isn't read past its end once
                    // everything has been told.
                    if (told.size() < std::size(MOMENTS) && ++_spins == MOMENTS[told.size()].second)
                        told.push_back(facts(player));
                }
            }
            tournaments += 2;
            // Goes on at 18:00 of the following day, however long the free spins made this one.
            seconds = (std::floor(seconds / DAY) + 1) * DAY + 18 * 3600;
        }
        return told;
    }

private:
    // Turns a refusal into an empty value. The daily gifts may be refused without harm; spin()
    // checks for it.
    Value run(Player& player, Command command, const Value& data) {
        try {
            return command({.casino = _casino, .player = player, .data = data});
        } catch (const Refusal&) {
            return {};
        }
    }

    void openLetters(Player& player) {
        run(player, commands::mail, {});
        Value ids = Value::list();
        for (const auto& [id, text] : player.part("mail").entries()) {
            // The ids are collected first, so that no letter is opened while the mailbox is being
            // walked through.
            ids.push(id);
            const auto letter = parseJson(text.text());
            // A letter is a JSON list with its kind first. A tournament prize whose third entry is
            // 1 counts as a first place.
            firstPlaces += (*letter)[0] == Value(LetterKind::TOURNAMENT_PRIZE) && (*letter)[2] == Value(1);
        }
        for (const Value& id : ids.items()) {
            // The kind is read before the letter is opened, and the growth of the purse is then
            // credited to it.
            const int kind = toInt32((*parseJson(player.part("mail")[id.text()].text()))[0]);
            const double purse = player.coins();
            run(player, commands::mail, Value::list({id}));
            letterCoins[kind] += player.coins() - purse;
        }
    }

    std::vector<Ref<SlotSetting>> openMachines(const Player& player) {
        auto open = _casino.rules.slots().getAllByType("online");
        std::erase_if(open, [&](const auto& machine) {
            return machine->payouts().empty() || machine->level() > player.level();
        });
        return open;
    }

    void sitDown(Player& player, bool atQuest) {
        auto open = openMachines(player);
        // Machines of level 0 stay however few coins there are, so that the search for the newest
        // has something to choose from.
        std::erase_if(open, [&](const auto& machine) { // those that the player can't afford
            return machine->level() > 0 && LOWEST_BET * machine->lines() * SPINS > player.coins();
        });
        const auto newest = std::ranges::max(open, {}, [](const auto& machine) { return machine->level(); });
        // Players still at level 0 play the newest machine in the quest sittings too.
        const int id = atQuest && player.level() > 0 ? QUEST_MACHINE : newest->id();
        run(player, commands::enterMachine,
            Value::object({{"slot", id}, {"mode", id == QUEST_MACHINE ? 4 : 1}}));
    }

    // Plays one paid spin with all free spins that follow from it. The bet is counted once, but
    // time passes for each.
    void spin(Player& player) {
        SlotSetting& machine = *_casino.seat(_uid, player.part("visit").get<int>("slot")).machine;
        // Read only once, although the loop checks it after every command, so it has to follow the
        // changes in the player's record.
        const Value state = player.machine(machine.id());
        const double bet = betOf(player, machine, _casino.rules), total = bet * machine.lines();
        const Value stake = Value::object({{"bet", bet}, {"line", machine.lines()}});
        _bet = total;
        allBets += total;
        double won = total;
        do {
            seconds += 3;
            const Value reply = run(player, commands::spin, stake);
            // The stake is at least the lowest bet even for a nearly empty purse, so the server
            // may refuse it; that stops the whole simulation.
            if (reply.isNone()) throw std::runtime_error("a simulated player has no coins left");
            won = reply["win"].number();
            _jackpots += reply.has("new_jp");
            // The bonus game is ended at once with the score that its list is worth, and the coins
            // it brings count as part of this spin's win.
            if (state.has("bonus")) {
                const double purse = player.coins();
                run(player, commands::endBonus,
                    Value::object({{"score", worthOf(machine, state["bonus"]["list"]).score}}));
                won += player.coins() - purse;
            }
            // A quest's reward is collected, but doesn't count towards the biggest win.
            if (reply["quest"].get<int>("multiply") > 0) {
                run(player, commands::collectQuest, 0);
                ++_quests;
            }
            // Compares single spins, in multiples of the bet; a series of free spins isn't added
            // up.
            _biggest = std::max(_biggest, won / total);
        } while (!state["spins"].empty());
        const Treasures treasures = redeemTreasures(_casino, player, machine);
        _treasures += treasures.count;
        _collections += treasures.collections;
    }

    Facts facts(Player& player) {
        // Levels count from 0 inside and from 1 in the table.
        return {double(player.level() + 1),
                double(openMachines(player).size()),
                _bet,
                player.coins(),
                _quests,
                _treasures,
                _collections,
                _jackpots,
                _biggest};
    }

    Casino& _casino;
    std::string _uid;
    Value _record;
    int _spins = 0;
    double _bet = 0, _quests = 0, _treasures = 0, _collections = 0, _jackpots = 0, _biggest = 0;
};

}

int main(int count, char** arguments) {
    if (count < 2) return fmt::print(stderr, "weeks FOLDER [PLAYERS]\n"), 2;
    const int players = count > 2 ? std::stoi(arguments[2]) : 25;
    Casino casino(
        {.pack = arguments[1], .accounts = ":memory:", .random = Random(1), .clock = [] { return seconds; }});
    std::vector<std::vector<Facts>> all;
    // The guests play one after another in the same casino, told apart by their number.
    for (int number = 1; number <= players; ++number) all.push_back(Guest(casino, number).play());

    fmt::print("{:12}", "after");
    for (const char* name : NAMES) fmt::print("{:>14}", name);
    for (size_t moment = 0; moment < std::size(MOMENTS); ++moment) {
        fmt::print("\n{:12}", MOMENTS[moment].first);
        for (int fact = 0; fact < FACTS; ++fact) {
            std::vector<double> values;
            // Takes the same fact at the same moment from each guest, so every cell of the table
            // describes all players.
            for (const auto& told : all) values.push_back(told[moment][size_t(fact)]);
            std::ranges::sort(values);
            double sum = 0;
            for (const double value : values) sum += value;
            // for numbers of single events the average says more than the median
            if (fact == JACKPOTS || fact == COLLECTIONS)
                fmt::print("{:>14.2f}", sum / players);
            else
                fmt::print("{:>14.0f}", values[values.size() / 2]);
        }
    }
    // Each guest adds two tournaments for every simulated day, whether a prize letter came or not.
    fmt::print("\n\nfirst in {:.0f}% of all tournaments; parts of the bets that letters bring back:",
               100 * firstPlaces / tournaments);
    for (const auto& [name, kind] : {std::pair("tournaments", LetterKind::TOURNAMENT_PRIZE),
                                     {"rankings", LetterKind::RANKING_PRIZE},
                                     {"tickets", LetterKind::TICKET}})
        fmt::print(" {} {:.1f}%", name, 100 * letterCoins[kind] / allBets);
    fmt::print("\n");
}
