#pragma once
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/effects/viproom/Celebration.h"

/// What a SlotGameContext shows when its machines have won. See BingoEffectContext.
namespace dunmire::bingo {

/// Plays with {"totalWin", "bigWin"}: of all machines, and the largest of one. It is built at once and seen
/// when the machines have shown their symbols for a while.
class BingoEffect : public viproom::Celebration {
public:
    using Celebration::Celebration;

protected:
    static constexpr double WAIT = 3; ///< seconds, while the symbols are shown

    /// Null when there is no such table.
    static Ref<Sprite> build(const std::string& table);
    static void drop(Ref<Sprite>& layout);
    /// Puts it on the layer and sets it in motion. Returns the seconds that its tweens take.
    double show(Sprite& layout);
    /// The buttons come when the share is prepared, and each of them ends the celebration.
    void offerShare(int snsId, double win, DisplayObject* share, DisplayObject* collect);
    virtual void leave() = 0;
    void end() override;

private:
    Ref<Object> _job;
};

/// The larger the win for what was bet, the larger the word. The machine's table says from where on.
class WinEffect : public BingoEffect {
public:
    using BingoEffect::BingoEffect;

protected:
    void begin() override;
    void end() override;
    void leave() override;

private:
    void start();
    Ref<Sprite> _infoSprite, _effectSprite;
    int _effectIndex = 0; ///< among the row "win_effect"
    Value _fonts;
};

/// The amount counts up; a touch shows it at once.
class JackpotEffect : public BingoEffect {
public:
    using BingoEffect::BingoEffect;

protected:
    void begin() override;
    void end() override;
    void leave() override;

private:
    void start();
    void count();
    void showButtons();
    void setWin(double value);
    Ref<Sprite> _effectSprite;
    Ref<ParticleAction> _jackpotParticleAction;
    double _win = 0;
    Scope::Id _counting = 0;
    bool _isComplete = false; ///< all of it is shown
};

}
