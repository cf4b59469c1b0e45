// Rankings and tournaments.
#include "server/Standings.h"

#include "definition/GameQuest.h"
#include "definition/LetterKind.h"
#include "server/Casino.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

namespace {

constexpr double TOURNAMENT = 15 * 60; ///< length in seconds

/// Settings of a series of tournaments. Rooms have a series of their own, because their bets are far higher.
struct Series {
    /// Kind of its records; in a player's part "tournament" it holds the last tournament whose result was not
    /// shown.
    const char* kind;
    double pot, share; ///< coins that the server adds to the pot, and the part of each bet that is added
    double most;       ///< highest win of an invented player
    /// Seconds at the beginning during which bets and wins do not count, as the room's panel shows.
    double pause;
};
constexpr Series MACHINES{"tournament", 500e3, 0.001, 400e3, 0};
constexpr Series ROOMS{"room tournament", 100e6, 0.003, 5e9, 60};

const HouseGuest GUESTS[] = {{"house1", "Morticia V."},     {"house2", "Lucky Lazarus"},
                             {"house3", "Sister Raven"},    {"house4", "Count Coinula"},
                             {"house5", "Old Gravedigger"}, {"house6", "Madame Hex"},
                             {"house7", "Pale Pete"},       {"house8", "Widow Webb"}};

/// The record of a day or a tournament: players' wins {uid: coins}, the "pot", and whether the prizes are
/// "paid".
struct Period {
    std::string kind;
    int number;
    std::string key() const { return fmt::format("{} {}", kind, number); }
};

Period dayOf(const Player& player, int ago = 0) { return {"day", player.day() - ago}; }
Period tournamentOf(const Series& series, const Player& player) {
    return {series.kind, int(player.now / TOURNAMENT)};
}

const Series& seriesOf(const Call& call) {
    const bool sits =
        call.player.part("visit").get<int>("slot") != 0; // 0 in the lobby, from which a late question can come
    return sits && call.seat().machine->isRoom() ? ROOMS : MACHINES;
}
const Series* seriesOf(std::string_view kind) {
    return kind == MACHINES.kind ? &MACHINES : kind == ROOMS.kind ? &ROOMS : nullptr;
}

void count(const Call& call, const Period& period, double bet, double win) {
    Casino& casino = call.casino;
    Value standing = casino.database.get("standing", period.key());
    if (standing.isNone()) {
        standing = Value::object();
        payStandings(call);
    }
    const std::string& uid = call.player.uid;
    standing.set("pot", standing.get<double>("pot") + bet);
    standing.set(uid, standing.get<double>(uid) + win);
    casino.database.put("standing", period.key(), standing);
}

struct Competitor {
    std::string uid;
    double win;
};

/// All players with a win, best first. The wins of invented players grow with the time of day.
std::vector<Competitor> entries(const Value& standing, const Period& period, double share, double most) {
    std::vector<Competitor> list;
    for (const auto& [uid, win] : standing.entries())
        if (uid != "pot" && uid != "paid" && win.number() > 0) list.push_back({uid, win.number()});
    for (const HouseGuest& guest : GUESTS) {
        Random luck(std::hash<std::string>()(guest.uid + period.key()));
        luck.next();
        const double win = std::floor(most * std::pow(luck.next(), 2) * share / 1000) * 1000;
        if (win > 0) list.push_back({guest.uid, win});
    }
    std::ranges::stable_sort(list, std::ranges::greater(), &Competitor::win);
    return list;
}

Value toObject(std::span<const Competitor> entries) {
    Value object = Value::object();
    for (const Competitor& entry : entries) object.set(entry.uid, entry.win);
    return object;
}

int placeOf(const std::vector<Competitor>& list, const std::string& uid) {
    return int(std::ranges::find(list, uid, &Competitor::uid) - list.begin());
}

/// The prize for a place, from 0. The table has the places' parts of the pot in percent.
double prizeOf(Casino& casino, int place, double pot) {
    return std::floor(pot * casino.rules.getData("rank")[std::to_string(place + 1)].get<double>("prize") / 100);
}

constexpr double DAY_POT = 5e6, DAY_MOST = 50e6;
double potOfDay(const Value& standing) { return std::floor(DAY_POT + 0.01 * standing.get<double>("pot")); }
double potOf(const Series& series, const Value& standing) {
    return std::floor(series.pot + series.share * standing.get<double>("pot"));
}

void payPrizes(const Call& call, const Period& period, const Value& standing) {
    const Series* series = seriesOf(period.kind);
    const double pot = series ? potOf(*series, standing) : potOfDay(standing);
    const auto list = entries(standing, period, 1, series ? series->most : DAY_MOST);
    for (int place = 0; place < int(list.size()); ++place) {
        const std::string& uid = list[size_t(place)].uid;
        const double prize = prizeOf(call.casino, place, pot);
        if (prize <= 0) break;
        const Value letter = series
                                 ? Value::list({LetterKind::TOURNAMENT_PRIZE, 0, place + 1, list.size(), prize})
                                 : Value::list({LetterKind::RANKING_PRIZE, place + 1, prize, list.size()});
        call.casino.change(call.player, uid, [&](Player& winner) { winner.addMail(letter); });
    }
}
}

const HouseGuest* houseGuest(std::string_view uid) {
    const auto found = std::ranges::find(GUESTS, uid, &HouseGuest::uid);
    return found == std::end(GUESTS) ? nullptr : &*found;
}

void countForStandings(const Call& call, double bet, double win) {
    Player& player = call.player;
    count(call, dayOf(player), bet, win);
    const Series& series = seriesOf(call);
    if (std::fmod(player.now, TOURNAMENT) < series.pause) return;
    const Period tournament = tournamentOf(series, player);
    // The result of an earlier tournament may not have been shown yet. A later one is from a wrong clock.
    Value mine = player.part("tournament");
    mine.set(series.kind, std::min(mine.get<int>(series.kind, tournament.number), tournament.number));
    count(call, tournament, bet, win);
}

void payStandings(const Call& call) {
    constexpr double KEPT = DAY; // a player learns of the result at the next visit to a machine
    Database& database = call.casino.database;
    const Value standings = database.all("standing");
    for (const auto& [key, kept] : standings.entries()) {
        const size_t space = key.rfind(' ');
        const Period period{key.substr(0, space), std::atoi(key.c_str() + space + 1)};
        const double length = period.kind == "day" ? DAY : TOURNAMENT;
        const int present = int(call.player.now / length);
        if (period.number >= present) continue;
        if (!kept.get<bool>("paid")) {
            payPrizes(call, period, kept);
            Value standing = kept;
            standing.set("paid", true);
            database.put("standing", key, standing);
        }
        if ((present - period.number) * length > KEPT) database.remove("standing", key);
    }
}

void Casino::announceGuest() {
    // {0} is the machine's title, {1} the coins
    constexpr const char* NEWS[] = {" just hit a big win of {1} on {0}!",
                                    " just won {1} with free spins on {0}!",
                                    " just won {1} in a bonus game on {0}!",
                                    " just found a treasure on {0}!",
                                    " just completed a quest!",
                                    " just played 10 free spins on {0}!",
                                    " is spinning the reels on {0}. Good luck!",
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

/// The ranking of today (1) or yesterday (2).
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
         // in hundredths of a coin, like a tournament's prize
         {"prize", potOfDay(standing) * 100},
         {"time", player.secondsOfDay()}});
}

Value tournament(const Call& call) {
    constexpr int SHOWN = 5, TOP = 3;
    Player& player = call.player;
    const Series& series = seriesOf(call);
    Value mine = player.part("tournament");
    Period period = tournamentOf(series, player);
    payStandings(call);
    const double elapsed = std::fmod(player.now, TOURNAMENT);
    Period played{series.kind, mine.get<int>(series.kind, period.number)};
    const bool isPlayed =
        played.number < period.number && !call.casino.database.get("standing", played.key()).isNone();
    // the result is shown once; the next question gets the present tournament
    if (played.number < period.number) mine.remove(series.kind);
    const bool isOver = isPlayed || elapsed < series.pause;
    if (isOver) period = isPlayed ? played : Period{series.kind, period.number - 1};

    const Value standing = call.casino.database.get("standing", period.key());
    const auto list = entries(standing, period, isOver ? 1 : elapsed / TOURNAMENT, series.most);
    const int place = placeOf(list, player.uid), size = int(list.size());
    const int first = std::max(std::min(place - SHOWN / 2, size - SHOWN), 0);
    const double pot = potOf(series, standing);
    if (isPlayed && place < 6 && place < size)
        player.countMissions([](MissionRules& rules) { rules.advance(GameQuest::TOURNAMENT_IN_TOP6, 1); });
    return Value::object(
        {{"list", toObject(std::span(list).subspan(size_t(first), size_t(std::min(SHOWN, size - first))))},
         {"top", toObject(std::span(list).first(size_t(std::min(TOP, size))))},
         {"rank", first},
         {"players", size},
         {"me", place < size ? Value(place) : Value(false)}, // a player without a win has no place
         {"prize", pot * 100},
         {"time", isOver ? 0 : std::ceil(TOURNAMENT - elapsed)},
         {"pause", std::ceil(std::max(series.pause - elapsed, 0.0))},
         {"isResult", isOver ? 1 : 0}});
}
}

}
