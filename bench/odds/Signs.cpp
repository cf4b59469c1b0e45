/*
 * Gathers from the server's answers, spin by spin, what they reveal of a slot machine's rules, and
 * prints a summary. Each answer goes through the evaluator, which yields the wins and the window
 * of symbols, and these are tallied in maps keyed by readable text. Free spins add only to the
 * tallies of pays and features; the starts, the near wins and the number of spins come from paid
 * spins. Printing changes nothing and relates its percentages to the paid spins.
 */
#include "bench/odds/Signs.h"

#include "base/Json.h"
#include "datas/PayTableData.h"
#include "simulation/CountingScatters.h"

#include <fmt/format.h>

namespace dunmire {

namespace {

/// True if the reels were held back for this win.
bool isPromised(const BingoChance& chance, const BingoData& win) {
    if (win.type != chance.type) return false;
    // One fitting near win is enough. If it names a symbol, the win must have the same one and
    // more of them: three of symbol 7 are fulfilled by four of symbol 7, not by three.
    return std::ranges::any_of(chance.bingoData, [&](const auto& near) {
        // the near win of a pattern has no symbol
        return near->winId == 0 || (near->winId == win.winId && win.count() > near->count());
    });
}

std::string listed(const std::map<std::string, int>& counts) {
    constexpr size_t MOST = 12;
    std::string text;
    size_t shown = 0;
    for (const auto& [what, count] : counts) {
        // The 13th entry ends the list: of 15, twelve are written, followed by "and 3 more".
        if (++shown > MOST) return text + fmt::format(", and {} more", counts.size() - MOST);
        text += fmt::format("{}{} ({})", text.empty() ? "" : ", ", what, count);
    }
    return text;
}

}

void Signs::see(const Value& answer, int64_t bet, bool isFree, const std::string& started) {
    // The changes below go to a copy, because the caller goes on reading its answer after this
    // call.
    Value reply = answer.clone();
    if (_machine.isRoom()) {
        reply.set("result", answer["result"][0]);
        reply.set("win", answer["win"][0]);
    }
    bool isNumbered = false;
    for (const Value& icon : reply["result"].items())
        isNumbered |= CountingScatters::isOne(int(icon.integer()));
    if (isNumbered) reply.set("result", CountingScatters::plain(reply["result"]));
    const auto result = _evaluator.createSpinResult(bet, _machine.lines(), reply, isFree);
    const auto& wins = result->bingos();

    if (!result->args2().isNone()) ++(isFree ? _featuresFree : _features)[toJson(result->args2())];
    // With several wins, the coins of the answer couldn't be assigned to one of them.
    if (wins.size() == 1) {
        const BingoData& win = *wins.front();
        // Padding the number to two places makes the map's text order numeric, with " 3" before
        // "10".
        const std::string key = fmt::format("{:2} x{}{}", win.winId, win.count(),
                                            win.type == BingoData::TYPE_LINE ? "" : " anywhere");
        // A win of 500 coins at 100 per line is counted under "5".
        ++(isFree ? _paysFree : _pays)[key][fmt::format("{:g}", reply["win"].number() / double(bet))];
    }
    if (isFree) return;

    ++_spins;
    const auto chance = _evaluator.checkBigBingoChance(_machine.lines(), result->reels());
    if (chance &&
        (_machine.isRoom() ? chance->type != BingoChance::LINE : chance->holdsBack(_machine.cols()))) {
        auto& [held, came] = _heldBack[chance->type];
        ++held;
        // Adds one at most, even if several wins keep the promise.
        came += std::ranges::any_of(wins, [&](const auto& win) { return isPromised(*chance, *win); });
    }
    // only windows with one kind of special symbols tell what these start
    std::map<int, int> counts;
    for (const int symbol : _evaluator.iconId2symbolId(result->reels())) {
        const int type = _machine.payTable().symbolType(symbol - 1);
        if (type > PayTableData::NORMAL && type != PayTableData::WILD && type < PayTableData::ANY_LINK)
            ++counts[symbol];
    }
    // Windows without special symbols are left out here too.
    if (counts.size() != 1) return;
    const auto [symbol, count] = *counts.begin();
    ++_starts[fmt::format("{:2} x{:2}", symbol, count)][started];
}

void Signs::print() const {
    int held = 0, came = 0;
    for (const auto& [type, times] : _heldBack) held += times.first, came += times.second;
    const auto percent = [this](int times) { return 100.0 * times / _spins; };
    fmt::print("{} {:22} held back on {:4.1f}% of spins, {:4.1f}% of these come true", _machine.id(),
               _machine.name(), percent(held), held ? 100.0 * came / held : 0);
    // The type of the chance is the index, so types have to stay within 0 to 7.
    constexpr const char* TYPES[] = {"",      "lines",  "jackpot",    "bonus",
                                     "lucky", "prizes", "free spins", "jackpot"};
    for (const auto& [type, times] : _heldBack)
        fmt::print("; {} {:.2f}%, {} of {}", TYPES[type], percent(times.first), times.second, times.first);
    fmt::print("\n");
    for (const auto& [symbols, what] : _starts) fmt::print("    {} starts {}\n", symbols, listed(what));
    for (const auto& [win, coins] : _pays) fmt::print("    {} pays {}\n", win, listed(coins));
    for (const auto& [win, coins] : _paysFree) fmt::print("    free: {} pays {}\n", win, listed(coins));
    if (!_features.empty()) fmt::print("    feature {}\n", listed(_features));
    if (!_featuresFree.empty()) fmt::print("    free: feature {}\n", listed(_featuresFree));
    // Shows each machine's lines at once, even if the output goes to a pipe or a file.
    std::fflush(stdout);
}

}
