#include "server/Jackpot.h"

#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "definition/Base.h"
#include "utils/NumberUtil.h"
#include "utils/RoomRules.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

static constexpr double FEED = 0.02; ///< part of every bet that is added to the jackpot

int Jackpot::countOf(SlotSetting& room) {
    constexpr int KINDS = 3;
    return room.isVipRoom() ? KINDS : room.slot() * int(room.bet_level().size());
}

/// True for rooms with a jackpot for each bet level and number of machines.
static bool isHall(SlotSetting& machine) {
    return machine.isRoom() && !machine.isVipRoom() && !machine.bet_level().empty();
}

std::string Jackpot::keyOf(SlotSetting& machine, int place) {
    if (!isHall(machine)) return fmt::format("{}.{}", machine.id(), place);
    const Value levels = machine.bet_level();
    const size_t at = size_t(place) - 1;
    return fmt::format("{}.{}x{:.0f}", machine.id(), at / levels.size() + 1,
                       levels[at % levels.size()].number());
}

Jackpot::Jackpot(Casino& casino, SlotSetting& machine, int place)
    : _casino(casino), _machine(machine), _place(place), _key(keyOf(machine, place)),
      _record(casino.database.get("jackpot", _key)) {
    if (_record.isNone() && isHall(machine)) takeOlderRecords();
    const bool isNew = _record.isNone();
    if (isNew) _record = Value::object({{"at", casino.now()}});
    // the modes of a machine share the average bet, so that their jackpots keep their proportions
    _usualKey = machine.isRoom() ? _key + ".usual" : fmt::format("{}.usual", machine.id());
    // older records of jackpots contain the average bet themselves
    const double older = _record.get<double>("usual", usualBet());
    _usual = casino.database.get("jackpot", _usualKey).get<double>("usual", older);
    if (isNew)
        start();
    else
        letGuestsPlay();
    // the bets in another mode may have become higher
    if (!machine.isRoom() && amount() < least()) put(least());
}

Value Jackpot::all(Casino& casino, SlotSetting& room) {
    Value list = Value::list();
    for (int place = 1; place <= countOf(room); ++place) list.push(Jackpot(casino, room, place).amount());
    return list;
}

void Jackpot::feed(double bet) {
    constexpr double SPINS = 20; // number of spins after which a new bet dominates the average
    // low bets don't make a VIP room's jackpots small, or the next high bet would win one for certain
    _usual += (std::max(bet, _machine.isVipRoom() ? usualBet() : 0.0) - _usual) / SPINS;
    _casino.database.put("jackpot", _usualKey, Value::object({{"usual", _usual}}));
    put(std::max(amount() + std::floor(bet * part() * FEED * 100), least()));
}

bool Jackpot::isWonBy(double bet) { return _casino.random.next() * amount() < share() * bet * 100; }

double Jackpot::win() {
    const double coins = std::floor(amount() / 100);
    start();
    return coins;
}

/// Older records of a hall were numbered, when it did not have the two lowest levels yet.
void Jackpot::takeOlderRecords() {
    constexpr int ADDED = 2;
    const int levels = int(_machine.bet_level().size()), level = (_place - 1) % levels;
    if (level < ADDED) return;
    const int number = (_place - 1) / levels * (levels - ADDED) + level - ADDED + 1;
    for (const char* ending : {"", ".usual"}) {
        const std::string older = fmt::format("{}.{}{}", _machine.id(), number, ending);
        const Value record = _casino.database.get("jackpot", older);
        if (record.isNone()) continue;
        _casino.database.put("jackpot", _key + ending, record);
        _casino.database.remove("jackpot", older);
    }
    _record = _casino.database.get("jackpot", _key);
}

void Jackpot::start() {
    _record.set("jp_id", NumberUtil::getRandElement(_machine.jp_items(), _casino.random));
    put(least());
}

/// Adds the bets of invented players, who also win the jackpot every few days.
void Jackpot::letGuestsPlay() {
    constexpr double MINUTE = 60;
    const double now = _casino.now(), passed = now - _record.get<double>("at", 0);
    if (std::abs(passed) < MINUTE) return; // less than 0 if the clock was set back
    _record.set("at", now);
    const double bets = std::max(0.0, passed) * guestBets();
    if (_casino.random.next() > std::exp(-share() * bets * 100 / amount())) return start();
    put(amount() + std::floor(bets * FEED * 100));
}

/// Bets of the invented players in coins per second.
double Jackpot::guestBets() const {
    constexpr double SPINS = 0.015;
    return SPINS * part() * _usual;
}

double Jackpot::rise() const { return guestBets() * FEED * 100; }

/// Part of the bets that jackpots return. It is smaller in rooms, whose line wins return more.
double Jackpot::share() const { return _machine.isRoom() ? 0.045 : 0.08; }

/// Part of a bet that counts for this jackpot. The jackpots of a VIP room share each bet.
double Jackpot::part() const { return 1.0 / (_machine.isVipRoom() ? countOf(_machine) : 1); }

/// The average bet on the machine. Before the first spin it is the bet of players who have just reached the
/// machine's level, times a factor that differs between machines.
double Jackpot::usualBet() const {
    constexpr double GOLDEN = 0.618034;
    if (const Value levels = _machine.bet_level(); _machine.isRoom() && !levels.empty()) {
        if (_machine.isVipRoom())
            return double(RoomRules::betLevel(levels, RoomRules::USUAL_STAKE / _machine.round_bet())) *
                   _machine.round_bet();
        return levels[size_t(_place - 1) % levels.size()].number() * _machine.lines();
    }
    const int level = _machine.level();
    GameServices& rules = _machine.services();
    const double highest = LevelSetting::exists(rules, level)
                               ? double(LevelSetting(rules, level).highestBet(_machine))
                               : Base::MIN_BET;
    return highest * _machine.lines() * (0.2 + 0.2 * std::fmod(_machine.id() * GOLDEN, 1));
}

double Jackpot::least() const {
    constexpr double BETS = 400, MODES[] = {1, 3, 10}, VIP_ROOM[] = {0.05, 0.25, 1.25};
    const auto& sizes = _machine.isVipRoom() ? VIP_ROOM : MODES;
    const size_t place = _machine.isRoom() && !_machine.isVipRoom() ? 0 : size_t(std::clamp(_place, 1, 3) - 1);
    return 100 * std::floor(BETS * sizes[place] * _usual);
}

void Jackpot::put(double amount) {
    _record.set("jp", amount);
    _casino.database.put("jackpot", _key, _record);
}

}
