#pragma once
#include "orvo/scene/ui/PopUpCommand.h"
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"
#include "views/scene/contexts/casino/slots/online/games/CoinGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"
#include "views/scene/display/slot/Reel.h"

#include <vector>

namespace dunmire {

class TextField;

/// A bonus game on a board of reels that show one cell each. A coin that lands stays, the other reels turn
/// again, and in the end a beam adds up the coins. HoldSpinPlan decides what lands; a theme defines the looks:
///
///     class VaultGame : public HoldSpinGame {
///         using HoldSpinGame::HoldSpinGame;
///         std::vector<int> strip() const override { return {0, 0, 1}; }
///         void dress(const Cell& cell) override { showAmount(cell, cell.coin ? cell.coin->value : 0); }
///         Script play() override {
///             _plan = planHoldSpin(values(), HoldSpinRules::WAX_MUSEUM, Qel::random());
///             for (const auto& spin : _plan.spins) co_await respin(spin);
///             co_await collect(_plan.board());
///         }
///     };
///
/// The board is the row "bonus_reels" of the machine's "ui_slot", whose children are the reels. It is built
/// once for a visit. Whatever happens to the show, the player gets all that the server has sent.
class HoldSpinGame : public CoinGame {
public:
    using CoinGame::CoinGame;
    void onCreated() override;
    void onOpened() override;
    void onDisposed() override;

protected:
    using Coin = HoldSpinPlan::Coin;

    // --- the theme
    virtual std::vector<int> strip() const = 0; ///< ids on a reel, which has them in random order
    /// A symbol that comes in at the top of a reel.
    struct Cell {
        int index;
        Sprite& symbol;
        int id;
        const Coin* coin; ///< the coin that lands with this symbol, or null
    };
    virtual void dress(const Cell& cell) = 0;
    /// The look of a symbol that is a clip, "symbol" or "symbol_mc", with a "scoreText" over it.
    struct Look {
        int frame = 0;
        Color tint = 0xFFFFFF;
        double value = 0; ///< in bets; 0 hides the text
    };
    void paint(Sprite& symbol, const Look& look) const;
    /// The ids on the reels for a coin, for an empty cell, and for an extra, which does not stay.
    virtual int symbolOf(const Coin&) const { return 1; }
    virtual int blank() const { return 0; }
    virtual int extra() const { return 2; }
    /// When a reel stops: `after` is in seconds from the start of the respin. `turning` counts the turning
    /// reels from 0.
    struct Halt {
        double after = 0;
        Reel::Stop how = {};
    };
    virtual Halt halt(int turning, int cell) const;
    virtual void reel_onLanded(int /*cell*/, int /*symbol*/) {} ///< symbol in place, reel still swings
    virtual void reel_onRested(int cell, int symbol);
    virtual int boardPlace() const { return -1; } ///< index among root()'s children; -1 is on top

    // --- the board
    int reelCount() const { return int(_reels.size()); }
    Reel& reel(int cell) const { return *_reels[size_t(cell)]; }
    Sprite& board() const { return *_board; }
    Sprite* shownSymbol(int cell) const;
    Ref<DisplayObject> put(const std::string& row) { return build("ui_slot", row); }
    void hold(int cell) { _held[size_t(cell)] = true; } ///< the cell's reel doesn't turn any more in this game
    bool isHeld(int cell) const { return _held[size_t(cell)]; }
    Script respin(HoldSpinPlan::Spin spin);
    /// A respin with its sound. Writes the number of respins left into the text named `left`.
    Script respin(HoldSpinPlan::Spin spin, std::string left);
    using CoinGame::collect;
    Script collect(std::vector<Coin> coins, std::function<void(SymbolAddScoreEffect&, double)> onCoin = {});
    Point middleOf(int cell) const; ///< in root()'s space

    HoldSpinPlan _plan;

private:
    void clearBoard();
    Script shine(int cell);
    void reel_onChange(Event& event);
    void reel_onStop(Event& event);
    void reel_onComplete(Event& event);
    int cellOf(const Event& event) const;

    Ref<Sprite> _board;
    std::vector<Reel*> _reels;
    std::vector<bool> _held;
    std::vector<Coin> _coming; ///< coins that land in the present respin
    int _turning = 0;
};

/// Five spins, each slower than the one before. The symbols on the reels come from the machine's settings.
class FiveSpinsGame : public HoldSpinGame {
public:
    using HoldSpinGame::HoldSpinGame;

protected:
    static constexpr int SPINS = 5;
    int _spin = 0; ///< number of the present spin, from 1

    std::vector<int> strip() const override;
    Halt halt(int turning, int cell) const override;
    void reel_onLanded(int cell, int symbol) override;
    void reel_onRested(int, int) override {}
};

}
