#pragma once
#include "base/Scope.h"
#include "scene/Clip.h"
#include "scene/Sprite.h"

namespace dunmire::viproom {

/// A symbol of one picture that beats, and sends out a fading copy of itself with every beat.
class IconEffect : public Sprite {
public:
    /// Takes over the clip's first picture and its size, not the clip.
    explicit IconEffect(const Clip& clip);
    void dispose() override;

    void play();
    void close() { _playing.end(); }

    double delayTime = 2; ///< seconds for which the symbol is shown in each win

private:
    Image& add(const char* name, const Clip& clip);
    Script beat();

    Image &_symbol, &_copy;
    Scope _playing;
};

}
