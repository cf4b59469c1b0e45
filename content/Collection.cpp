// What a machine's jackpots bring: five treasures of its theme, which make up a collection.
#include "content/Machine.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {
constexpr size_t TREASURES = 5;
}

/// The pictures on its reels, the least first; jewels where there are not enough.
std::vector<std::string> Machine::treasures() const {
    std::vector<std::string> icons;
    auto add = [&icons](const Value& icon) {
        if (!icon.text().empty() && icons.size() < TREASURES && !std::ranges::count(icons, icon.text()))
            icons.push_back(icon.text());
    };
    for (const Value& symbol : symbols().items()) add(symbol["icon"]);
    add(_source["hero"]);
    add(_source["friend"]);
    for (const char* jewel : {"💍", "🏆", "🎭", "💎", "👑"}) add(jewel);
    return icons;
}

/// The machine's rows of the table "jackpot_item". The last reward is that of the whole collection.
Value Machine::jackpotItems() const {
    Value rows = Value::object();
    for (size_t i = 1; i <= treasures().size(); ++i) {
        const double reward = i == TREASURES ? 500000 : 20000 * double(i);
        rows.set(std::to_string(size_t(id()) * 10 + i),
                 Value::object({{"image", fmt::format("{}item{}.ta", folder(), i)}, {"reward", reward}}));
    }
    return rows;
}

void Machine::writeCollection(Pack& pack) const {
    size_t number = 0;
    for (const std::string& icon : treasures())
        pack.write(fmt::format("{}item{}.ta", folder(), ++number), single(parts::treasure(icon, 320)));

    // its jackpot symbol; a machine without one gets one for its hero
    size_t jackpot = 0;
    while (jackpot < symbolCount() && symbols()[jackpot]["role"].text() != "jackpot") ++jackpot;
    Value source = _source.clone();
    source.remove("puzzle"); // its pieces are among the symbols already
    if (jackpot == symbolCount())
        Value(source["symbols"]).push(Value::object({{"icon", _source["hero"]}, {"role", "jackpot"}}));
    pack.write(fmt::format("image/slot/symbol/jackpot_{}.png", id()),
               Machine(source).symbol(jackpot, 240).png());
}

}
