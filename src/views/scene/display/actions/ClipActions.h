#pragma once
#include "views/scene/display/actions/LoopAction.h"

namespace dunmire {

class Clip;

// Components that move the child "clip" of their layout. Layouts set their fields with a "_" in front of the
// name; times are in seconds.

/// Plays its clip once after every pause.
class DelayPlayClip : public LoopAction {
public:
    double delayTime = 0, range = 0;

    void stop() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
    virtual void clip_onPlay() {}

private:
    void rest(Clip& clip);
};

/// A DelayPlayClip with the caws of a crow.
class LobbyCrowAction : public DelayPlayClip {
protected:
    void clip_onPlay() override;
};

/// Moves its clip to a random frame after every pause.
class PlayClipAction : public LoopAction {
public:
    double delayTime = 0, delayTimeRange = 0, time = 1, timeRange = 0;
    int min = 0, max = 0; ///< range of frames; a `max` of 0 means the last frame

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

}
