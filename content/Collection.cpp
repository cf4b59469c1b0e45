// The treasures of a machine: five pictures of its theme, which form a collection.
#include "content/Machine.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {
constexpr size_t TREASURES = 5;
}

/// The pictures of the treasures: the machine's symbols from the cheapest on, and jewels if there are too few.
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

/// The machine's rows of the table "jackpot_item". The last reward is for the complete collection.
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

    // index of the symbol that brings treasures; a machine without one uses its hero
    const char* const role = hall() == "quest" ? "quest" : "jackpot";
    size_t jackpot = 0;
    while (jackpot < symbolCount() && symbols()[jackpot]["role"].text() != role) ++jackpot;
    Value source = _source.clone();
    source.remove("puzzle"); // the pieces of the puzzle are in the list of symbols already
    if (jackpot == symbolCount())
        Value(source["symbols"]).push(Value::object({{"icon", _source["hero"]}, {"role", "jackpot"}}));
    pack.write(fmt::format("image/slot/symbol/jackpot_{}.png", id()),
               Machine(source).symbol(jackpot, 240).png());
}

}
