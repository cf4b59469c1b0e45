#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// Scenery: what moves directly in its layout runs as long as it is open.
class ScenesContext : public Context {
public:
    using Context::Context;
    void onOpened() override;
    void onClosed() override;
};

}
