#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// Scenery: while it is open, the clips, animation components and particle systems among its layout's direct
/// children run.
class ScenesContext : public Context {
public:
    using Context::Context;
    void onOpened() override;
    void onClosed() override;
};

}
