#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// Scenery: the clips, animation components and particle systems directly in its layout run as long as it is
/// open. What lies deeper is left alone.
class ScenesContext : public Context {
public:
    using Context::Context;
    void onOpened() override;
    void onClosed() override;
};

}
