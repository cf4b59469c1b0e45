#pragma once
#include "scene/SceneEvents.h"
#include "scene/Sprite3D.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

#include <vector>

namespace dunmire {

class TouchEvent;

/// A bonus game against time. Each foe carries a number from the server's list, and the player wins the numbers
/// of the foes that are hit. Foes come one after another:
///
///     class GalleryGame : public ArcadeGame {
///         using ArcadeGame::ArcadeGame;
///         Ref<Sprite> enter() override { ... }                  // adds a foe that walks until it attacks
///         void touch(Phase phase, Point at) override { if (Foe* foe = foeAt(at)) strike(*foe); }
///         Script end(bool isWon) override { ... }
///     };
///
/// If the layout has a "startButton", the fight begins when the player presses it. touch() gets all touches
/// that no button or popup takes.
class ArcadeGame : public PickGame {
public:
    using PickGame::PickGame;
    void startBonusGame() override;
    /// Presses the start button, then calls playNext() every second.
    void test(std::function<void()> onComplete = {}) override;
    void onClosed() override;

protected:
    using Phase = TouchEvent::Phase;
    struct Foe {
        Ref<Sprite> figure;
        int value;
    };

    Script play() override;
    void settle(bool isWhole) override;

    // --- the theme
    virtual Script prepare() { co_return; }
    virtual Script fight(); ///< ends when all foes are hit, or the player has lost
    virtual Ref<Sprite> enter() { return {}; }
    virtual void touch(Phase phase, Point at) = 0; ///< during fight(); `at` is in root()'s space
    virtual void playNext();                       ///< hits the first foe; called by test()
    virtual Script end(bool /*isWon*/) { co_return; }

    /// Seconds until the next foe: `least` and a random part of `more`.
    struct Pause {
        double least, more;
    };
    virtual Pause pause() const { return {0.5, 1}; }

    std::vector<Foe>& foes() { return _foes; } ///< foes that are not hit yet, the earliest first
    Foe* foeAt(Point at);                      ///< the foremost touchable foe at this point, or null
    bool covers(const Foe& foe, Point at) const;
    bool isStanding(const Sprite& figure) const; ///< true until the foe is hit
    /// Takes the foe out of the fight and runs fall(), which adds its number to the score.
    void strike(Foe foe);
    virtual Script fall(Foe) { co_return; }
    /// Puts one of the figures "zombie1" to "zombie4" on the stage, behind all earlier ones.
    Ref<Sprite3D> putZombie();
    struct Place {
        float x, y, z;
    };
    /// Moves the foe to this place in 20 seconds. If it is not hit by then, the player has lost.
    Script approach(Ref<Sprite3D> figure, Place to);
    /// Shows this object at the pointer's place and hides the system's pointer. Null brings that pointer back.
    void aimWith(Ref<DisplayObject> sight);
    DisplayObject* sight() const { return _sight.get(); }
    /// Starts or stops the game's music. Some themes are silent until the player starts, or interrupt the
    /// music.
    void playMusic(bool isOn) const;
    /// Flashes the screen red this many times.
    Script alarm(int times);
    /// Call this when a foe has reached the player or the time is over.
    void lose() { _isLost = true; }
    bool isOver() const { return _isLost || (_isLast && _foes.empty()); }
    bool isFighting() const { return _isFighting; }

private:
    Script sendFoes();
    bool isInScene(const DisplayObject* touched) const;
    std::vector<Foe> _foes;
    Ref<DisplayObject> _sight;
    bool _isStarted = false, _isFighting = false, _isLast = false, _isLost = false;
};

}
