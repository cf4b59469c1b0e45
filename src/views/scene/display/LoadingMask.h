#pragma once
#include "scene/Sprite.h"

namespace dunmire {

class RotationAction;

/// Darkens the screen and turns a wheel while something is being built. It is invisible until its picture is
/// loaded.
class LoadingMask : public Sprite {
public:
    LoadingMask();
    void dispose() override;
    void start();
    void stop();

private:
    void load();
    void build();
    RotationAction* icon() const;
};

}
