/*
 * Cashes in what a simulated player has gathered on a machine and counts the rewards. At most one
 * missing item is exchanged for symbols, then items are consumed until the server refuses.
 */
#pragma once
#include "server/Casino.h"

namespace dunmire::server {

struct Treasures {
    int count = 0, collections = 0;
    double coins = 0; ///< rewards of the treasures
};

/// Exchanges the player's symbols for the machine's next treasure, if there are enough, and the treasures for
/// their rewards.
inline Treasures redeemTreasures(Casino& casino, Player& player, SlotSetting& machine) {
    const auto run = [&](Command command, const Value& item) {
        const Value order = Value::object({{"slotId", machine.id()}, {"jpId", item}});
        try {
            return command({.casino = casino, .player = player, .data = order});
        } catch (const Refusal&) {
            // A refusal is an expected answer here; the empty value ends the loop below.
            return Value();
        }
    };
    const Value items = machine.jp_items(), held = player.part("items");
    const auto isHeld = [&](const Value& item) {
        return held[std::to_string(item.integer())].has("consumable");
    };
    const auto missing = std::ranges::find_if_not(items.items(), isHeld);
    if (machine.isQuest() && missing != items.items().end()) run(commands::exchangeSymbols, *missing);
    Treasures all;
    for (Value reply; !(reply = run(commands::consumeItem, {})).isNone(); ++all.count) {
        all.coins += reply["reward"].number();
        // Once an item has been consumed and none is held any more, a whole set has been used up.
        all.collections += std::ranges::none_of(items.items(), isHeld);
    }
    return all;
}

}
