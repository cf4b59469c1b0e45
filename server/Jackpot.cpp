#include "server/Jackpot.h"

#include "utils/NumberUtil.h"

#include <cmath>

namespace dunmire::server {

Jackpot::Jackpot(Casino& casino, SlotSetting& machine, int place)
    : _casino(casino), _machine(machine), _place(place), _key(fmt::format("{}.{}", machine.id(), place)),
      _record(casino.database.get("jackpot", _key)) {
    if (_record.isNone()) start();
}

Value Jackpot::all(Casino& casino, SlotSetting& room) {
    Value list = Value::list();
    for (int place = 1; place <= IN_ROOM; ++place) list.push(Jackpot(casino, room, place).amount());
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
    constexpr double MACHINE = 2e6, ROOM = 1e9;
    constexpr int VIP_ROOM = 7;
    const double first = _machine.mode() >= VIP_ROOM ? ROOM : MACHINE;
    _record = Value::object({{"jp_id", NumberUtil::getRandElement(_machine.jp_items(), _casino.random)}});
    put(100 * first * std::pow(5, _place - 1));
}

void Jackpot::put(double amount) {
    _record.set("jp", amount);
    _casino.database.put("jackpot", _key, _record);
}

}
