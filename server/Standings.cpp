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

/// Settings of the rankings of the day, or of a series of tournaments. Rooms have a series of their own,
/// because their bets are far higher.
struct Series {
    /// Kind of its records; in a player's part "tournament" it holds the last tournament whose result was not
    /// shown.
    const char* kind;
    double length;     ///< of each, in seconds
    double pot, share; ///< coins that the server adds to the pot, and the part of each bet that is added
    double others;     ///< coins that the invented players bet together for each coin of mostBet()
    double least;      ///< what the luckiest invented player wins even if nobody else plays
    /// Seconds at the beginning during which bets and wins do not count, as the room's panel shows.
    double pause;
};
constexpr double TOURNAMENT = 15 * 60;
constexpr Series RANKING{"day", DAY, 2e6, 0.01, 0, 10e6, 0};
constexpr Series MACHINES{"tournament", TOURNAMENT, 30e3, 0.01, 8, 400e3, 0};
constexpr Series ROOMS{"room tournament", TOURNAMENT, 400e3, 0.003, 29, 3e6, 60};

const HouseGuest GUESTS[] = {{"house1", "Morticia V."},     {"house2", "Lucky Lazarus"},
                             {"house3", "Sister Raven"},    {"house4", "Count Coinula"},
                             {"house5", "Old Gravedigger"}, {"house6", "Madame Hex"},
                             {"house7", "Pale Pete"},       {"house8", "Widow Webb"}};

/// The record of a day or a tournament: players' wins {uid: coins}, their "bets" {uid: coins}, the sum of
/// these, "pot", and whether the prizes are "paid".
struct Period {
    const Series& series;
    int number;
    std::string key() const { return fmt::format("{} {}", series.kind, number); }
};

Period present(const Series& series, const Player& player) { return {series, int(player.now / series.length)}; }

const Series& seriesOf(const Call& call) {
    const bool sits =
        call.player.part("visit").get<int>("slot") != 0; // 0 in the lobby, from which a late question can come
    return sits && call.seat().machine->isRoom() ? ROOMS : MACHINES;
}
const Series& seriesOf(std::string_view kind) {
    return kind == RANKING.kind ? RANKING : kind == ROOMS.kind ? ROOMS : MACHINES;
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
    if (!standing["bets"].isObject()) standing.set("bets", Value::object());
    Value bets = standing["bets"];
    bets.set(uid, bets.get<double>(uid) + bet);
    casino.database.put("standing", period.key(), standing);
}

/// Bets of the real player who bets most.
double mostBet(const Value& standing) {
    double most = 0;
    for (const auto& [uid, sum] : standing["bets"].entries()) most = std::max(most, sum.number());
    return most;
}

struct Competitor {
    std::string uid;
    double win;
};

/// All players with a win, best first, when `share` of the time has passed.
///
/// The invented players bet as much as the real player who bets most, so that one has to win more than usual to
/// be the first. Their wins never fall, because they grow with the time and with these bets only.
std::vector<Competitor> entries(const Value& standing, const Period& period, double share) {
    std::vector<Competitor> list;
    for (const auto& [uid, win] : standing.entries())
        if (uid != "pot" && uid != "bets" && uid != "paid" && win.number() > 0)
            list.push_back({uid, win.number()});
    const double bets = mostBet(standing);
    for (const HouseGuest& guest : GUESTS) {
        Random random(std::hash<std::string>()(guest.uid + period.key()));
        random.next();
        const double luck = random.next(), delay = 0.3 * random.next(); // some win late, and overtake others
        const double win = std::max(period.series.least * luck * (0.05 + 0.95 * share),
                                    bets * (0.45 + 0.6 * luck) * std::pow(share, delay));
        if (win >= 1000) list.push_back({guest.uid, std::floor(win / 1000) * 1000});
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

double potOf(const Series& series, const Value& standing) {
    return std::floor(series.pot +
                      series.share * (standing.get<double>("pot") + series.others * mostBet(standing)));
}

void payPrizes(const Call& call, const Period& period, const Value& standing) {
    const double pot = potOf(period.series, standing);
    const auto list = entries(standing, period, 1);
    for (int place = 0; place < int(list.size()); ++place) {
        const std::string& uid = list[size_t(place)].uid;
        const double prize = prizeOf(call.casino, place, pot);
        if (prize <= 0) break;
        const Value letter =
            &period.series == &RANKING
                ? Value::list({LetterKind::RANKING_PRIZE, place + 1, prize, list.size()})
                : Value::list({LetterKind::TOURNAMENT_PRIZE, 0, place + 1, list.size(), prize});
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
    count(call, present(RANKING, player), bet, win);
    const Series& series = seriesOf(call);
    if (std::fmod(player.now, TOURNAMENT) < series.pause) return;
    const Period tournament = present(series, player);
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
        const Series& series = seriesOf(std::string_view(key).substr(0, space));
        const Period period{series, std::atoi(key.c_str() + space + 1)};
        const int running = present(series, call.player).number;
        if (period.number >= running) continue;
        if (!kept.get<bool>("paid")) {
            payPrizes(call, period, kept);
            Value standing = kept;
            standing.set("paid", true);
            database.put("standing", key, standing);
        }
        if ((running - period.number) * series.length > KEPT) database.remove("standing", key);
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
    const Period day{RANKING, player.day() - (isToday ? 0 : 1)};
    const Value standing = call.casino.database.get("standing", day.key());
    const double share = isToday ? std::fmod(player.now, DAY) / DAY : 1;
    const auto list = entries(standing, day, share);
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
         {"prize", potOf(RANKING, standing) * 100},
         {"time", player.secondsOfDay()}});
}

Value tournament(const Call& call) {
    constexpr int SHOWN = 5, TOP = 3;
    Player& player = call.player;
    const Series& series = seriesOf(call);
    Value mine = player.part("tournament");
    const Period running = present(series, player);
    payStandings(call);
    const double elapsed = std::fmod(player.now, TOURNAMENT);
    const Period played{series, mine.get<int>(series.kind, running.number)};
    const bool isPlayed =
        played.number < running.number && !call.casino.database.get("standing", played.key()).isNone();
    // the result is shown once; the next question gets the present tournament
    if (played.number < running.number) mine.remove(series.kind);
    const bool isOver = isPlayed || elapsed < series.pause;
    const Period period = isPlayed ? played : Period{series, running.number - (isOver ? 1 : 0)};

    const Value standing = call.casino.database.get("standing", period.key());
    const auto list = entries(standing, period, isOver ? 1 : elapsed / TOURNAMENT);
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
         // a player without a win has no place, and learns the place in an ended tournament once
         {"me", place < size && (isPlayed || !isOver) ? Value(place) : Value(false)},
         {"prize", pot * 100},
         // the invented players follow only the one who bets most
         {"others", standing["bets"].get<double>(player.uid) < mostBet(standing) ? 0 : series.others},
         {"time", isOver ? 0 : std::ceil(TOURNAMENT - elapsed)},
         {"pause", std::ceil(std::max(series.pause - elapsed, 0.0))},
         {"isResult", isOver ? 1 : 0}});
}
}

}
