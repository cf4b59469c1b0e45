#pragma once
#include "orvo/scene/ui/LayoutBuilder.h"

#include <string>

namespace dunmire {

/// The animations that layouts in the builder format give to their objects ("tweenData").
class LayoutTweens {
public:
    /// Starts them all; those that still run inside the root are stopped first.
    void start(const DisplayObject& root, const std::vector<BuiltLayout::Part>& parts);
    /// Ends those of the root and of everything in it; the objects are as they were before.
    void stop(const DisplayObject& root);
    /// The longest of them in seconds, with its delay.
    static double longest(const std::vector<BuiltLayout::Part>& parts);

private:
    struct Running {
        WeakRef<DisplayObject> object;
        uint32_t tween;
        std::vector<std::pair<std::string, Value>> before; ///< properties as they stood
    };
    void startOne(DisplayObject& object, const Value& description);
    std::vector<Running> _running;
};

}
