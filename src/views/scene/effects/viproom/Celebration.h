#pragma once
#include "base/Scope.h"
#include "orvo/autoplay/ITest.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {
class Context;
}

/// Celebrations of a VIP room, which WinEffectContext plays when the machines rest.
namespace dunmire::viproom {

/// The base of the celebrations of all rooms. The parts that it builds are disposed of at its end.
class Celebration : public Object, public ITest {
public:
    explicit Celebration(Context& layer);

    void play(const Value& args, std::function<void()> onComplete);
    void stop(); ///< also called at the normal end; calls onComplete once
    bool isPlaying() const { return _isPlaying; }
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual void begin() = 0;
    virtual void leave(); ///< fades out, and then stops
    /// Seconds that test() waits before it presses the close button.
    virtual double patience() const { return 0; }

    /// Builds a row of a table, or the whole table; null if the result is no T.
    template <typename T = DisplayObject>
    T* build(const std::string& table, const std::string& row = {}) {
        return dynamic_cast<T*>(keep(table, row));
    }
    /// Like build(), and puts the result on the layer.
    template <typename T = DisplayObject>
    T* add(const std::string& table, const std::string& row = {}) {
        T* part = build<T>(table, row);
        show(part);
        return part;
    }
    void show(DisplayObject* part);
    void leaveWith(DisplayObject& closeButton);
    /// Prepares a share. Then the "shareButton" of `in` appears, and its "closeButton" or "collectButton". Each
    /// of them ends the celebration.
    void offerShare(int snsId, double win, const Sprite& in);

    Value _args;
    Scope _playing;

private:
    DisplayObject* keep(const std::string& table, const std::string& row);

    Context& _layer;
    std::vector<Ref<DisplayObject>> _parts;
    DisplayObject* _closeButton = nullptr;
    Ref<Object> _job; ///< prepares the share
    std::function<void()> _onComplete;
    bool _isPlaying = false;
};

/// Celebrates coins: the larger the win in bets, the larger the word. The smallest wins only have a sound.
class WinEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;

private:
    void celebrate(const std::string& tier, double win);
};

/// Announces free spins, in the way of the machine's theme.
class ScatterEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
};

/// Celebrates a jackpot: the theme's show for this number of symbols, after which the player can share the
/// jackpot.
class JackpotEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    void leave() override { stop(); }
    double patience() const override { return 15; }
};

}
