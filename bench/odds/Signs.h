#pragma once
#include "datas/SlotSetting.h"
#include "utils/BingoHandler.h"

#include <map>

namespace dunmire {

/// What a player sees of a machine's rules: which symbols start what, what each win pays, and how often the
/// reels are held back for nothing.
class Signs {
public:
    explicit Signs(SlotSetting& machine) : _machine(machine), _evaluator(machine) {}

    /// Counts a spin. `answer` is the server's; `started` names what the spin has won besides coins.
    void see(const Value& answer, int64_t bet, bool isFree, const std::string& started);
    void print() const;

private:
    using Counts = std::map<std::string, int>;

    SlotSetting& _machine;
    BingoHandler _evaluator;
    int _spins = 0;
    std::map<int, std::pair<int, int>> _heldBack; ///< type of the near win -> spins, and those that came true
    std::map<std::string, Counts> _starts;        ///< number of special symbols -> what it started
    /// The only win of a spin -> coins for each coin of the bet per line.
    std::map<std::string, Counts> _pays, _paysFree;
    Counts _features, _featuresFree; ///< values of "args2"
};

}
