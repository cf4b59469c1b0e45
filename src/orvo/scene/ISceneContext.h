#pragma once
#include "orvo/engine/context/IContext.h"

namespace dunmire {

class Sprite;

/// A screen with display objects.
class ISceneContext : public IContext {
public:
    virtual Sprite* root() const = 0;
};

}
