#pragma once
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class TextField;

/// A bonus game whose list is the coins that can be won in it. How they come to lie before the player is the
/// theme's; in the end a beam adds them up. Whatever has been shown, the player gets all that the server has
/// sent.
class CoinGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;

protected:
    std::vector<double>& values() { return _values; } ///< the server's list
    const std::vector<double>& values() const { return _values; }
    /// For a list that the server has not sent, so that more is to be seen in it.
    virtual void rehearse(std::vector<double>&) {}
    /// One of the numbers in the machine's settings of the bonus, for coins that are only to be seen.
    double decoy() const;

    // --- amounts are numbers of the list, shown times the bet
    double amount(double value) const;
    double total() const { return _total; } ///< in coins, as shown
    void setTotal(double coins);
    virtual TextField* totalText() const;
    virtual const char* sign() const { return "$"; }

    struct Prize {
        std::string window, sound;
        std::string title = {}; ///< shown only in this one's window
        double value = 0;
        Timing count = {.seconds = 1, .delay = 0.5}; ///< of the total that it adds to
    };
    Script award(Prize prize);
    struct Lying {
        Point middle; ///< in the space of the root
        double value;
    };
    /// At each coin the function may hold the beam.
    Script collect(std::vector<Lying> coins, std::function<void(SymbolAddScoreEffect&, double)> onCoin = {});
    void onComplete() override;

private:
    std::vector<double> _values;
    double _total = 0;
    Ref<SymbolAddScoreEffect> _beam;
};

}
