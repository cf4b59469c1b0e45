#pragma once
#include "orvo/engine/context/IContext.h"

namespace dunmire {

class Sprite;

/// A screen that has something to show.
class ISceneContext : public IContext {
public:
    virtual Sprite* root() const = 0;
};

}
