#pragma once
#include "base/Scope.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// A component with one motion that goes on until it is stopped. Started twice, it moves twice at once.
class LoopAction : public BaseAction {
public:
    LoopAction();
    void start() override;
    void stop() override;
    void close() override;

protected:
    /// The motion: a script that never ends.
    virtual Script move() = 0;
    /// min to min + range.
    static double around(double min, double range);

    Scope _motion;
};

}
