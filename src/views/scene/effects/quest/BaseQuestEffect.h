#pragma once
#include "scene/Sprite.h"

namespace dunmire {

class IQuestEffect {
public:
    virtual void play() = 0;

protected:
    ~IQuestEffect() = default;
};

/// Shown on the control bar when a spin has counted for a quest. It dispatches "complete" at its end, and is
/// then removed; this base class ends at once.
class BaseQuestEffect : public Sprite, public IQuestEffect {
public:
    void play() override { onComplete(); }

protected:
    virtual void onComplete() { dispatch(SceneEvent::COMPLETE); }
};

class SpinQuestEffect : public BaseQuestEffect {};

class WinQuestEffect : public BaseQuestEffect {
public:
    explicit WinQuestEffect(double win) : _win(win) {}
    double win() const { return _win; }

private:
    double _win;
};

}
