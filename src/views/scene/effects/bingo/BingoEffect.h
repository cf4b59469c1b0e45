#pragma once
#include "views/scene/effects/viproom/Celebration.h"

/// Celebrations of a SlotGameContext, which BingoEffectContext plays.
namespace dunmire::bingo {

/// Its arguments are {"totalWin", "bigWin"}: the win of all machines, and the largest win of one machine. It is
/// built at once, and appears when the machines have shown their symbols for a while. Then it waits for the
/// player, but not for ever.
class BingoEffect : public viproom::Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    /// Builds the layout. Null if the machine has none; then nothing is shown.
    virtual Sprite* prepare() = 0;
    /// Shows the layout. Returns the seconds until the player is expected to do something.
    virtual double start(Sprite& layout) = 0;

    /// Builds a whole table; null if the table doesn't exist.
    Sprite* layoutOf(const std::string& table) { return hasTable(table) ? build<Sprite>(table) : nullptr; }
    /// Puts the layout on the layer and starts its animations. Returns the seconds that its tweens take.
    double setOff(Sprite& layout);

private:
    void appear();
    static bool hasTable(const std::string& table);
    Sprite* _layout = nullptr;
};

/// Celebrates line wins: the larger the win in bets, the larger the word. The machine's table has the limits.
class WinEffect : public BingoEffect {
public:
    using BingoEffect::BingoEffect;

protected:
    Sprite* prepare() override;
    double start(Sprite& layout) override;

private:
    Sprite* _behind = nullptr; ///< a layout that the row "win_effect" names
    size_t _effectIndex = 0;   ///< its index in the row "win_effect"
};

/// Celebrates a jackpot: its amount counts up, and a touch shows it at once.
class JackpotEffect : public BingoEffect {
public:
    using BingoEffect::BingoEffect;

protected:
    Sprite* prepare() override;
    double start(Sprite& layout) override;

private:
    void count(Sprite& layout);
    void finish(Sprite& layout);
    Scope::Id _counting = 0;
    bool _isCounted = false;
};

}
