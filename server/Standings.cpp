// Rankings and tournaments.
#include "server/Standings.h"

#include "definition/GameQuest.h"
#include "server/Casino.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

namespace {

constexpr double TOURNAMENT = 15 * 60; ///< seconds

const HouseGuest GUESTS[] = {{"house1", "Morticia V."},     {"house2", "Lucky Lazarus"},
                             {"house3", "Sister Raven"},    {"house4", "Count Coinula"},
                             {"house5", "Old Gravedigger"}, {"house6", "Madame Hex"},
                             {"house7", "Pale Pete"},       {"house8", "Widow Webb"}};

/// What players have won during a day or a tournament, {uid: coins}, and the "pot" that grew from their bets.
struct Period {
    const char* kind;
    int number;
    std::string key() const { return fmt::format("{} {}", kind, number); }
    std::string before(int periods) const { return fmt::format("{} {}", kind, number - periods); }
};

Period dayOf(const Player& player, int ago = 0) { return {"day", player.day() - ago}; }
Period tournamentOf(const Player& player) { return {"tournament", int(player.now / TOURNAMENT)}; }

void count(Casino& casino, const Period& period, const std::string& uid, double bet, double win) {
    Value standing = casino.database.get("standing", period.key());
    if (standing.isNone()) {
        standing = Value::object();
        casino.database.remove("standing", period.before(2));
    }
    standing.set("pot", standing.get<double>("pot") + bet);
    standing.set(uid, standing.get<double>(uid) + win);
    casino.database.put("standing", period.key(), standing);
}

struct Entry {
    std::string uid;
    double win;
};

/// Everybody with a win, the best first. The house's guests have won more or less by the clock.
std::vector<Entry> entries(const Value& standing, const Period& period, double share, double most) {
    std::vector<Entry> list;
    for (const auto& [uid, win] : standing.entries())
        if (uid != "pot" && win.number() > 0) list.push_back({uid, win.number()});
    for (const HouseGuest& guest : GUESTS) {
        Random luck(std::hash<std::string>()(guest.uid + period.key()));
        luck.next();
        const double win = std::floor(most * std::pow(luck.next(), 2) * share / 1000) * 1000;
        if (win > 0) list.push_back({guest.uid, win});
    }
    std::ranges::stable_sort(list, std::ranges::greater(), &Entry::win);
    return list;
}

Value toObject(std::span<const Entry> entries) {
    Value object = Value::object();
    for (const Entry& entry : entries) object.set(entry.uid, entry.win);
    return object;
}

int placeOf(const std::vector<Entry>& list, const std::string& uid) {
    return int(std::ranges::find(list, uid, &Entry::uid) - list.begin());
}

/// What a place, from 0, has of the pot; the table knows it in percent.
double prizeOf(Casino& casino, int place, double pot) {
    return std::floor(pot * casino.rules.getData("rank")[std::to_string(place + 1)].get<double>("prize") / 100);
}

constexpr double DAY_POT = 5e6, DAY_MOST = 50e6;
double potOfDay(const Value& standing) { return std::floor(DAY_POT + 0.01 * standing.get<double>("pot")); }

}

const HouseGuest* houseGuest(std::string_view uid) {
    const auto found = std::ranges::find(GUESTS, uid, &HouseGuest::uid);
    return found == std::end(GUESTS) ? nullptr : &*found;
}

void countForStandings(const Call& call, double bet, double win) {
    Player& player = call.player;
    count(call.casino, dayOf(player), player.uid, bet, win);
    const Period tournament = tournamentOf(player);
    // the end of the last one is still to be told
    Value mine = player.part("tournament");
    if (!mine.has("number")) mine.set("number", tournament.number);
    count(call.casino, tournament, player.uid, bet, win);
}

void payYesterday(const Call& call) {
    Player& player = call.player;
    Value paid = player.today("ranking");
    if (paid.get<bool>("paid")) return;
    paid.set("paid", true);
    const Period yesterday = dayOf(player, 1);
    const Value standing = call.casino.database.get("standing", yesterday.key());
    if (!standing.has(player.uid)) return;
    const auto list = entries(standing, yesterday, 1, DAY_MOST);
    const int place = placeOf(list, player.uid), size = int(list.size());
    const double prize = place < size ? prizeOf(call.casino, place, potOfDay(standing)) : 0;
    if (prize > 0) player.addMail(Value::list({7, place + 1, prize, size}));
}

void Casino::announceGuest() {
    // {0} is a machine, {1} an amount of coins
    constexpr const char* NEWS[] = {" just hit a big win of {1} in {0}!",
                                    " just won {1} with free spins in {0}!",
                                    " just won {1} in the {0} bonus game!",
                                    " just found a treasure in {0}!",
                                    " just completed a quest!",
                                    " just played 10 free spins in {0}!",
                                    " is spinning the reels in {0}. Good luck!",
                                    " found an old coin under the carpet."};
    const auto machines = rules.getData("slotlist_online").entries();
    if (machines.empty()) return;
    const HouseGuest& guest = GUESTS[random.index(std::size(GUESTS))];
    const std::string machine =
        rules.getString(5000 + machines[random.index(machines.size())].value.get<int>("id"));
    const double amount = 5000 * double(random.range(4, 400));
    const std::string text =
        fmt::format(fmt::runtime(NEWS[random.index(std::size(NEWS))]), machine, NumberUtil::toCurrency(amount));
    announce(Value::list({8, guest.picture(), "#C78AE8", guest.name, text, "", 0}));
}

namespace commands {

/// Of today (1) or yesterday (2).
Value ranking(const Call& call) {
    const Player& player = call.player;
    const bool isToday = call.data.integer() != 2;
    const Period day = dayOf(player, isToday ? 0 : 1);
    const Value standing = call.casino.database.get("standing", day.key());
    const double share = isToday ? std::fmod(player.now, DAY) / DAY : 1;
    const auto list = entries(standing, day, share, DAY_MOST);
    const int place = placeOf(list, player.uid);
    const bool isListed = place < int(list.size());
    const Value best = toObject(std::span(list).first(std::min<size_t>(list.size(), 6)));
    return Value::object(
        {{"list", best},
         {"top", best},
         {"rank", 0},
         {"players", list.size()},
         {"me", Value::object({{"win", isListed ? Value(list[size_t(place)].win) : Value(false)},
                               {"rank", isListed ? Value(place) : Value(false)}})},
         {"prize", potOfDay(standing) * 100}, // as that of a tournament, for the shares in percent
         {"time", player.secondsOfDay()}});
}

Value tournament(const Call& call) {
    constexpr double MOST = 400e3, POT = 500e3, SHARE = 0.001;
    constexpr int SHOWN = 5, TOP = 3;
    Player& player = call.player;
    Value mine = player.part("tournament");
    Period period = tournamentOf(player);
    const bool isOver = mine.has("number") && mine.get<int>("number") < period.number;
    if (isOver) period.number = mine.get<int>("number");

    const Value standing = call.casino.database.get("standing", period.key());
    const double elapsed = std::fmod(player.now, TOURNAMENT);
    const auto list = entries(standing, period, isOver ? 1 : elapsed / TOURNAMENT, MOST);
    const int place = placeOf(list, player.uid), size = int(list.size());
    const int first = std::max(std::min(place - SHOWN / 2, size - SHOWN), 0);
    const double pot = std::floor(POT + SHARE * standing.get<double>("pot"));
    if (isOver) {
        // told once; the next question is about the tournament that is on
        mine.clear();
        const double prize = prizeOf(call.casino, place, pot);
        if (prize > 0 && place < size) player.addMail(Value::list({6, 0, place + 1, size, prize}));
        if (place < 6 && place < size)
            player.countMissions([](MissionRules& rules) { rules.advance(GameQuest::TOURNAMENT_IN_TOP6, 1); });
    }
    return Value::object(
        {{"list", toObject(std::span(list).subspan(size_t(first), size_t(std::min(SHOWN, size - first))))},
         {"top", toObject(std::span(list).first(size_t(std::min(TOP, size))))},
         {"rank", first},
         {"players", size},
         {"me", place},
         {"prize", pot * 100},
         {"time", isOver ? 0 : std::ceil(TOURNAMENT - elapsed)},
         {"isResult", isOver ? 1 : 0}});
}

}

}
