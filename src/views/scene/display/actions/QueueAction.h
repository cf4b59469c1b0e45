#pragma once
#include "base/Scope.h"
#include "views/scene/display/actions/BaseAction.h"

#include <vector>

namespace dunmire {

class Clip;

/// A step of a queue, as its layout describes it.
struct ActionData {
    enum Type {
        ALPHA = 1,              ///< "alpha", "time"
        PLAY_MOVIE,             ///< "fps"
        PLAY_AND_STOP_AT_FRAME, ///< "frame", "fps"
        PLAY_BACK,              ///< "fps"
        SET_PROPERTIES,         ///< properties
        DELAYED,                ///< "time", "timeR"
        TWEEN_ANIMATION, ///< properties, "time", "timeR", "transition", "skip": the next step doesn't wait
        SOUND            ///< "play", "playR", "stop", "pause" or "resume"; "delay"
    };
    int type = 0;
    Value setting = Value::object();
};

/// Moves by a list of steps, once or for ever:
///
///     "loop": true, "queue": [{"type": "delay", "time": 2, "timeR": 3}, {"type": "play"},
///                             {"type": "tween", "y": 640, "time": 3, "transition": "easeIn"}]
///
/// A step moves the component's picture, or another target: "self": true is the component, "child" names a
/// child, "childR" lists names of which one is drawn. A number can have a random part, under its name with an
/// R: "xR": 20, or "xR": [10, 20].
///
/// Dispatches "complete" after the last step, and when every action among its children has dispatched
/// "complete". stop() keeps the present step; close() and restart() go back to the first one.
class QueueAction : public BaseAction {
public:
    QueueAction();

    bool loop = false;
    const std::vector<ActionData>& queue() const { return _queue; }
    void setQueue(Value steps);

    void addPositionAndSize(int x, int y, int width, int height);
    void addFadeTo(int alpha, double time);
    void addPlayMovie(int fps = 0);
    void addStopAtFrame(int frame);
    void addPlayBack(int fps = 0);
    void addDelayed(double time);
    void addMoving(int x, int y, double time);

    void start() override;
    void stop() override;
    void close() override;
    void restart();

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Script run();
    Script perform(ActionData step);
    Script playFrames(Ref<DisplayObject> target, Value setting, int from, int to);
    void playSound(const Value& setting);
    DisplayObject* target(const Value& setting);
    void nested_onComplete();
    Value queueValue() const;

    std::vector<ActionData> _queue;
    size_t _step = 0;
    int _nested = 0, _nestedDone = 0;
    unsigned _stops = 0; ///< number of calls to stop(), by which a script sees that it must end
    Scope _running;
};

}
