#pragma once
#include "scene/Sprite.h"

#include <functional>

namespace dunmire::viproom {

/// A celebration from a VIP machine's theme. The layout names its class and has the parts that it moves. It is
/// played once.
class BaseEffect : public Sprite {
public:
    virtual void play(const Value& args, std::function<void()> onComplete);
    virtual void close() {} ///< ends all movements without calling back; dispose() calls it, too
    void dispose() override;

protected:
    virtual void complete();
    Value _args;

private:
    std::function<void()> _onComplete;
};

}
