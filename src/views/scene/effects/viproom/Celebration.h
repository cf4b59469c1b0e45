#pragma once
#include "base/Scope.h"
#include "orvo/autoplay/ITest.h"
#include "scene/Sprite.h"

#include <functional>

namespace dunmire {
class Context;
}

/// What a VIP room shows when its machines have come to rest; see WinEffectContext.
namespace dunmire::viproom {

class BaseEffect;

/// One kind of it. The layer that shows it uses it again for every win of that kind.
class Celebration : public Object, public ITest {
public:
    explicit Celebration(Context& layer);

    void play(const Value& args, std::function<void()> onComplete);
    void stop(); ///< also how it ends by itself; its end is told once
    bool isPlaying() const { return _isPlaying; }
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual void begin() = 0;
    virtual void end() = 0;
    virtual double patience() const { return 0; } ///< of who presses the close button by himself
    DisplayObject* closeButton() const;
    /// Puts a row of a layout on the layer.
    Ref<DisplayObject> add(const char* table, const std::string& row);

    Context& _layer;
    Value _args;
    Scope _playing;

private:
    std::function<void()> _onComplete;
    bool _isPlaying = false;
};

/// Coins: the larger the win for what was bet, the larger the word. The smallest have only a sound.
class WinEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    void end() override;

private:
    void celebrate(const std::string& tier, double win);
    void leave();
    Ref<DisplayObject> _tree, _button;
    Scope::Id _fade = 0;
};

/// Free spins, as the machine's theme announces them.
class ScatterEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    void end() override;

private:
    Ref<BaseEffect> _base;
};

/// A jackpot: the theme's show for so many symbols, and then the player can share it.
class JackpotEffect : public Celebration {
public:
    using Celebration::Celebration;

protected:
    void begin() override;
    void end() override;
    double patience() const override { return 15; }

private:
    void offerShare();
    Ref<BaseEffect> _base;
    Ref<DisplayObject> _close, _share;
    Ref<Object> _job;
};

}
