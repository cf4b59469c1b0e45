#pragma once
#include "scene/Sprite.h"

#include <functional>

namespace dunmire::viproom {

/// A celebration that a VIP machine's theme brings along. Its layout names the class and has what it moves. It
/// is played once.
class BaseEffect : public Sprite {
public:
    virtual void play(const Value& args, std::function<void()> onComplete);
    virtual void close() {} ///< ends what still moves, without a word; also before it is disposed
    void dispose() override;

protected:
    virtual void complete();
    Value _args;

private:
    std::function<void()> _onComplete;
};

}
