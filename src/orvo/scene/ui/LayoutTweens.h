#pragma once
#include "orvo/scene/ui/LayoutBuilder.h"

#include <string>

namespace dunmire {

/// The animations of layouts in the builder format ("tweenData").
class LayoutTweens {
public:
    /// Starts the animations of all parts, after stopping those that still run inside the root.
    void start(const DisplayObject& root, const std::vector<BuiltLayout::Part>& parts);
    /// Stops the animations of the root and all its descendants, and restores their original properties.
    void stop(const DisplayObject& root);
    /// Duration of the longest animation in seconds, including its delay.
    static double longest(const std::vector<BuiltLayout::Part>& parts);

private:
    struct Running {
        WeakRef<DisplayObject> object;
        uint32_t tween;
        std::vector<std::pair<std::string, Value>> before; ///< properties and their original values
    };
    void startOne(DisplayObject& object, const Value& description);
    std::vector<Running> _running;
};

}
