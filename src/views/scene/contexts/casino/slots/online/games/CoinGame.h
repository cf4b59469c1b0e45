#pragma once
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class TextField;

/// A bonus game whose list holds the coins that can be won. The theme decides how they appear; in the end a
/// beam adds them up. Even if the show misses some, the player gets all that the server has sent.
class CoinGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;

protected:
    std::vector<double>& values() { return _values; } ///< the server's list
    const std::vector<double>& values() const { return _values; }
    /// Adds coins to the list of a test result, which the server has not sent, so that the test shows more.
    virtual void rehearse(std::vector<double>&) {}
    /// A random number from the machine's settings of the bonus, for coins that are shown but not won.
    double decoy() const;

    // --- an amount is a number of the list times the bet, in coins
    double amount(double value) const;
    double total() const { return _total; } ///< in coins, as shown
    void setTotal(double coins);
    virtual TextField* totalText() const;
    virtual const char* sign() const { return "$"; }

    struct Prize {
        std::string window, sound;
        std::string title = {}; ///< child of the popup that only this prize shows
        double value = 0;
        Timing count = {.seconds = 1, .delay = 0.5}; ///< how the total counts up
    };
    Script award(Prize prize);
    struct Lying {
        Point middle; ///< in root()'s space
        double value;
    };
    /// Adds up the coins with a beam. onCoin is called at each coin, and may pause the beam.
    Script collect(std::vector<Lying> coins, std::function<void(SymbolAddScoreEffect&, double)> onCoin = {});
    void onComplete() override;

private:
    std::vector<double> _values;
    double _total = 0;
    Ref<SymbolAddScoreEffect> _beam;
};

}
