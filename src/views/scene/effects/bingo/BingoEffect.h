#pragma once
#include "views/scene/effects/viproom/Celebration.h"

/// What a SlotGameContext shows when its machines have won. See BingoEffectContext.
namespace dunmire::bingo {

/// Plays with {"totalWin", "bigWin"}: of all machines, and the largest of one. It is built at once and seen
/// when the machines have shown their symbols for a while; then it waits for the player, but not for ever.
class BingoEffect : public viproom::Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    /// Null when the machine has no such layout; then nothing is shown.
    virtual Sprite* prepare() = 0;
    /// Returns the seconds until the player is expected to do something.
    virtual double start(Sprite& layout) = 0;

    /// A whole table, if there is one.
    Sprite* layoutOf(const std::string& table) { return hasTable(table) ? build<Sprite>(table) : nullptr; }
    /// Puts it on the layer and sets it in motion. Returns the seconds that its tweens take.
    double setOff(Sprite& layout);

private:
    void appear();
    static bool hasTable(const std::string& table);
    Sprite* _layout = nullptr;
};

/// The larger the win for what was bet, the larger the word. The machine's table says from where on.
class WinEffect : public BingoEffect {
public:
    using BingoEffect::BingoEffect;

protected:
    Sprite* prepare() override;
    double start(Sprite& layout) override;

private:
    Sprite* _behind = nullptr; ///< one of the row "win_effect"
    size_t _effectIndex = 0;   ///< which
};

/// The amount counts up; a touch shows it at once.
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
