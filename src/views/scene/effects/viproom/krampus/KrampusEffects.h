#pragma once
#include "base/Scope.h"
#include "views/scene/effects/viproom/BaseEffect.h"

namespace dunmire {

class Clip;
class TextField;

namespace viproom {

/// The jackpot of a VIP machine: its symbols appear in a storm, and then a board on which the win counts up. A
/// touch on the screen shows the whole win at once.
class KrampusJackpotEffect : public BaseEffect {
public:
    KrampusJackpotEffect();
    void play(const Value& args, std::function<void()> onComplete) override;
    void close() override;
    double win() const { return _win; } ///< the number on the screen
    void setWin(double value);

protected:
    void complete() override;

private:
    Script show();
    Script count();
    Script shake(Ref<Clip> reel);
    void grow(const char* name, double delay, bool isTree = false);

    double _win = 0;
    Scope _playing, _counting;
};

/// Announces free spins: their number counts up in a light, and then flies to the control bar, where the room's
/// panel keeps it.
class KrampusScatterEffect : public BaseEffect {
public:
    KrampusScatterEffect();
    void play(const Value& args, std::function<void()> onComplete) override;
    /// Puts the counter in its place at once, even if the effect has just begun.
    void close() override;
    int spinCount() const { return _spinCount; }
    void setSpinCount(int value);

protected:
    void complete() override;

private:
    Script show();
    void handOver();

    int _spinCount = 0;
    Ref<Sprite> _counter; ///< the number of free spins, until the room's panel takes it over
    Scope _playing;
};

}

}
