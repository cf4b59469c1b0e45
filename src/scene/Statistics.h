#pragma once
#include "scene/Sprite.h"

namespace dunmire {

class Engine;
class TextField;

/// Shows frame rate and drawing statistics in a corner of the window.
class Statistics : public Sprite {
public:
    explicit Statistics(Engine& engine);
    void dispose() override;

private:
    void stage_onFrame(Event& event);

    Engine& _engine;
    TextField& _text;
    int _frames = 0;
    double _seconds = 0;
};

}
