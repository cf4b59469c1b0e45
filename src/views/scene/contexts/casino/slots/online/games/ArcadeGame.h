#pragma once
#include "scene/SceneEvents.h"
#include "scene/Sprite3D.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

#include <vector>

namespace dunmire {

class TouchEvent;

/// A bonus game against time. The server's list says how much can be won, and what the player hits how much of
/// it is. Foes come one after the other, each with a number:
///
///     class GalleryGame : public ArcadeGame {
///         using ArcadeGame::ArcadeGame;
///         Ref<Sprite> enter() override { ... }                  // and walks until it attacks
///         void touch(Phase phase, Point at) override { if (Foe* foe = foeAt(at)) strike(*foe); }
///         Script end(bool isWon) override { ... }
///     };
///
/// It begins with the button "startButton". Touches reach it wherever no button or window takes them.
class ArcadeGame : public PickGame {
public:
    using PickGame::PickGame;
    void startBonusGame() override;
    /// Starts, and then plays an action every second.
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
    virtual Script fight(); ///< until all foes are gone, or one has won
    virtual Ref<Sprite> enter() { return {}; }
    virtual void touch(Phase phase, Point at) = 0; ///< in the space of the root, while they fight
    virtual void playNext();                       ///< by itself: hits who came first
    virtual Script end(bool /*isWon*/) { co_return; }

    /// How long until the next foe comes.
    struct Pause {
        double least, more;
    };
    virtual Pause pause() const { return {0.5, 1}; }

    std::vector<Foe>& foes() { return _foes; } ///< who can still be hit, the first one first
    Foe* foeAt(Point at);                      ///< the nearest who can be touched there
    bool covers(const Foe& foe, Point at) const;
    bool isStanding(const Sprite& figure) const; ///< nobody has hit it yet
    /// It is out of the fight, and its number is won.
    void strike(Foe foe);
    virtual Script fall(Foe) { co_return; }
    /// Puts one of the figures "zombie1" to "zombie4" on the stage, behind all who came before.
    Ref<Sprite3D> putZombie();
    struct Place {
        float x, y, z;
    };
    /// A foe comes nearer for twenty seconds, and then it is the player's turn to fall.
    Script approach(Ref<Sprite3D> figure, Place to);
    /// Follows the finger in the place of the system's pointer.
    void aimWith(Ref<DisplayObject> sight);
    DisplayObject* sight() const { return _sight.get(); }
    /// Some are silent until the player starts, or interrupt the music.
    void playMusic(bool isOn) const;
    /// The screen turns red so often.
    Script alarm(int times);
    /// Somebody has reached the player, or the time is over.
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
