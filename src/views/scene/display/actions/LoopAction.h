#pragma once
#include "base/Scope.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// A component with one motion that goes on until stop() or close(). A second start() adds a second motion.
class LoopAction : public BaseAction {
public:
    LoopAction();
    void start() override;
    void stop() override;
    void close() override;

protected:
    /// The motion: a script that never ends.
    virtual Script move() = 0;
    /// A random number from min to min + range.
    static double around(double min, double range);

    Scope _motion;
};

}
