/*
 * Draws random symbols by the weights of a reel and strings them together until the strip is long
 * enough. The constructor turns the row into lists by position; createReelSymbols() then calls
 * createSymbol() repeatedly, which adds the further pieces of a tall symbol or the copies of a
 * stack.
 */
#include "datas/SymbolConfig.h"

#include "base/Log.h"
#include "utils/NumberUtil.h"

namespace dunmire {

SymbolConfig::SymbolConfig(Value row, int spacing, Random& random)
    : _row(std::move(row)), _spacing(spacing), _random(random) {
    for (const Value& height : _row["height"].items()) _height.push_back(height.number());
    if (_row["next_symbol"].isList()) {
        for (const Value& next : _row["next_symbol"].items()) _next.push_back(next.integer());
    } else {
        _next.resize(_height.size());
        _row.set("next_symbol", Value::list(std::vector<Value>(_height.size(), 0)));
    }
    // Inverts the list: _next {2, 3, 0} yields {0, 1, 2}, so symbol 3 is preceded by 2 and symbol
    // 1 by none.
    for (int i = 0; i < int(_next.size()); ++i) {
        auto found = std::ranges::find(_next, i + 1);
        _previous.push_back(found == _next.end() ? 0 : int(found - _next.begin()) + 1);
    }
    _row.set("previous_symbol", Value::list(std::vector<Value>(_previous.begin(), _previous.end())));
}

int SymbolConfig::next(int symbol) const {
    return symbol < 1 || symbol > int(_next.size()) ? 0 : _next[symbol - 1];
}

void SymbolConfig::continueChain(int symbol, std::vector<int>& strip) const {
    // the limit ends a circular chain; a valid symbol has at most as many pieces as there are symbols
    for (size_t pieces = 0; pieces < _next.size() && (symbol = next(symbol)) != 0; ++pieces)
        strip.push_back(symbol);
}

std::vector<int> SymbolConfig::createSymbol(int reel) {
    std::vector<double> weights;
    for (const Value& weight : _row["appear"][reel].items()) weights.push_back(weight.number());
    // Weights beyond the list of heights are dropped, so that the drawn position is a valid index
    // of _height.
    weights.resize(std::min(weights.size(), _height.size()));
    size_t position = NumberUtil::getRandIndexByWeight(weights, _random);
    if (position >= weights.size() || !(_height[position] > 0)) return {};

    std::vector<int> group{int(position) + 1};
    if (_spacing > 0) return group;
    if (next(group[0])) {
        continueChain(group[0], group);
        return group;
    }
    Value stack = _row["overlap"][reel][position];
    if (stack.empty()) return group;
    double sum = 0;
    for (const Value& percent : stack.items()) sum += percent.number();
    // With percents 30 and 20, a draw of 0.9 gives 90 - 50 = 40, enough for both copies; 0.6 gives
    // 10 and one copy; 0.3 gives -20 and none.
    double rest = std::trunc(100 * _random.next() - (100 - sum));
    for (const Value& percent : stack.items()) {
        if (rest < 0) break;
        rest -= percent.number();
        group.push_back(group[0]);
    }
    return group;
}

std::vector<int> SymbolConfig::createReelSymbols(int reel, int count, int lastSymbol) {
    std::vector<int> strip;
    // Without spacing, a tall symbol cut off at the edge is completed first. With spacing, a blank
    // must follow a symbol; on an empty reel chance decides.
    if (_spacing <= 0)
        continueChain(lastSymbol, strip);
    else if (lastSymbol > 0 || (lastSymbol < 0 && _random.next() > 0.5))
        strip.push_back(0);

    constexpr int TRIES = 1000;
    // Groups are added whole, so the strip can exceed count. After 1000 failed draws in a row,
    // blanks fill it up and end the loop.
    for (int empty = 0; int(strip.size()) < count;) {
        auto group = createSymbol(reel);
        if (!group.empty()) {
            strip.insert(strip.end(), group.begin(), group.end());
            strip.insert(strip.end(), std::max(_spacing, 0), 0);
            empty = 0;
        } else if (++empty == TRIES) {
            logWarning(fmt::format("symbolConfig: all symbols of reel {} have the weight 0", reel));
            strip.resize(count);
        }
    }
    return strip;
}

}
