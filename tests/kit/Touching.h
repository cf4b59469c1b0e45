#pragma once
#include "scene/Engine.h"

namespace dunmire {

/// An engine without a window; the test makes the touches and runs the frames.
class Touching : public testing::Test {
protected:
    static constexpr double FRAME = 1.0 / 60;
    using Phase = TouchEvent::Phase;

    Platform platform = Platform::silent({});
    Engine engine{platform};
    Stage& stage = engine.stage();
    std::vector<std::string> log;

    void frames(int count = 1) {
        for (int i = 0; i < count; ++i) engine.turn(FRAME);
    }
    void touch(Phase phase, Point at, int finger = 0) { stage.touch({phase, at, finger}); }
    void tap(Point at) {
        touch(Phase::began, at);
        frames();
        touch(Phase::ended, at);
        frames();
    }
    /// Moves a finger from one point to another within some frames and lifts it there.
    void swipe(Point from, Point to, int steps = 6) {
        touch(Phase::began, from);
        for (int i = 1; i <= steps; ++i) {
            frames();
            touch(Phase::moved, from + (to - from) * (float(i) / float(steps)));
        }
        frames();
        touch(Phase::ended, to);
    }
    /// Writes an object's events to the log.
    void note(EventDispatcher& object, std::initializer_list<const char*> events,
              const std::string& name = {}) {
        for (const char* event : events)
            object.listen(event, [=, this](Event&) { log.push_back(name + event); });
    }
    int noted(const std::string& entry) const { return int(std::count(log.begin(), log.end(), entry)); }
};

}
