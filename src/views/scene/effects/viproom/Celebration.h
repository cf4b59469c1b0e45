#pragma once
#include "base/Scope.h"
#include "orvo/autoplay/ITest.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {
class Context;
}

/// What a VIP room shows when its machines have come to rest; see WinEffectContext.
namespace dunmire::viproom {

/// One kind of it, which also other rooms build on. The parts that it builds are gone with its end.
class Celebration : public Object, public ITest {
public:
    explicit Celebration(Context& layer);

    void play(const Value& args, std::function<void()> onComplete);
    void stop(); ///< also how it ends by itself; its end is told once
    bool isPlaying() const { return _isPlaying; }
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual void begin() = 0;
    virtual void leave();                         ///< the player has seen enough: it fades
    virtual double patience() const { return 0; } ///< of who presses the close button by himself

    /// A row of a layout, or all of a table; null when it is no T.
    template <typename T = DisplayObject>
    T* build(const std::string& table, const std::string& row = {}) {
        return dynamic_cast<T*>(keep(table, row));
    }
    /// The same, on the layer.
    template <typename T = DisplayObject>
    T* add(const std::string& table, const std::string& row = {}) {
        T* part = build<T>(table, row);
        show(part);
        return part;
    }
    void show(DisplayObject* part);
    void leaveWith(DisplayObject& closeButton);
    /// With the container's "shareButton" and its "closeButton" or "collectButton", which come when the share
    /// is prepared. Each of them leaves.
    void offerShare(int snsId, double win, const Sprite& in);

    Value _args;
    Scope _playing;

private:
    DisplayObject* keep(const std::string& table, const std::string& row);

    Context& _layer;
    std::vector<Ref<DisplayObject>> _parts;
    DisplayObject* _closeButton = nullptr;
    Ref<Object> _job; ///< of the share
    std::function<void()> _onComplete;
    bool _isPlaying = false;
};

/// Coins: the larger the win for what was bet, the larger the word. The smallest have only a sound.
class WinEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;

private:
    void celebrate(const std::string& tier, double win);
};

/// Free spins, as the machine's theme announces them.
class ScatterEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
};

/// A jackpot: the theme's show for so many symbols, and then the player can share it.
class JackpotEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    void leave() override { stop(); }
    double patience() const override { return 15; }
};

}
