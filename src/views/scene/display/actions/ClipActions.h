#pragma once
#include "views/scene/display/actions/LoopAction.h"

namespace dunmire {

class Clip;

// Components that move the child "clip" of their layout. Their fields are what layouts set, there with a "_" in
// front; times are in seconds.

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

/// The same with the caws of a crow.
class LobbyCrowAction : public DelayPlayClip {
protected:
    void clip_onPlay() override;
};

/// Moves its clip from one drawn frame to another, with pauses.
class PlayClipAction : public LoopAction {
public:
    double delayTime = 0, delayTimeRange = 0, time = 1, timeRange = 0;
    int min = 0, max = 0; ///< frames; a largest of 0 is the last one

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

}
