#include "server/Jackpot.h"

#include "utils/NumberUtil.h"

#include <cmath>

namespace dunmire::server {

int Jackpot::countOf(SlotSetting& room) {
    constexpr int KINDS = 3;
    return room.isVipRoom() ? KINDS : room.slot() * int(room.bet_level().size());
}

Jackpot::Jackpot(Casino& casino, SlotSetting& machine, int place)
    : _casino(casino), _machine(machine), _place(place), _key(fmt::format("{}.{}", machine.id(), place)),
      _record(casino.database.get("jackpot", _key)) {
    if (_record.isNone()) start();
}

Value Jackpot::all(Casino& casino, SlotSetting& room) {
    Value list = Value::list();
    for (int place = 1; place <= countOf(room); ++place) list.push(Jackpot(casino, room, place).amount());
    return list;
}

void Jackpot::feed(double bet) {
    constexpr double SHARE = 0.01;
    put(amount() + std::floor(bet * SHARE * 100));
}

double Jackpot::win() {
    const double coins = std::floor(amount() / 100);
    start();
    return coins;
}

void Jackpot::start() {
    constexpr double MACHINE = 2e6, ROOM = 1e9, BETS = 1000;
    _record = Value::object({{"jp_id", NumberUtil::getRandElement(_machine.jp_items(), _casino.random)}});
    if (_machine.isRoom() && !_machine.isVipRoom()) {
        const Value levels = _machine.bet_level();
        // the same for any number of machines: who plays more of them wins it more often
        const double bet = levels[size_t(_place - 1) % levels.size()].number();
        return put(100 * BETS * bet * _machine.lines());
    }
    put(100 * (_machine.isVipRoom() ? ROOM : MACHINE) * std::pow(5, _place - 1));
}

void Jackpot::put(double amount) {
    _record.set("jp", amount);
    _casino.database.put("jackpot", _key, _record);
}

}
