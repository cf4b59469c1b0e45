/*
 * Performs a list of steps one after another on a picture, a child or the component itself.
 * setQueue() and the add methods fill _queue; start() launches run() in the scope _running, and
 * run() gives the step at _step to perform(), waits for it and goes on. _step outlives stop(), so
 * a later start() performs the interrupted step again from its beginning. stop() ends the scope
 * and also raises _stops, which run() compares after it has dispatched COMPLETE.
 */
#include "views/scene/display/actions/QueueAction.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Engine.h"

namespace dunmire {

namespace {

// The order must follow ActionData::Type, because typeOf() derives the number from the position.
constexpr const char* ALIASES[] = {"alpha", "play",  "playAndStop", "playBack",
                                   "set",   "delay", "tween",       "sound"};

// "alpha" at position 0 becomes 1 and "tween" at position 6 becomes 7, TWEEN_ANIMATION. An unknown
// name becomes 0, which run() refuses; a type that isn't text is taken as the number itself.
int typeOf(const Value& type) {
    if (!type.isText()) return toInt32(type);
    auto alias = std::ranges::find(ALIASES, type.text());
    return alias == std::end(ALIASES) ? 0 : int(alias - std::begin(ALIASES)) + 1;
}

double random() { return Qel::random().next(); }

const Value& drawn(const Value& list) { return list[Qel::random().index(list.size())]; }

// A single number is a range that begins at 0. With a draw of 0.25, 20 gives 5 and [10, 20] gives
// 12.5.
double drawnOffset(const Value& range) {
    if (!range.isList()) return random() * toNumber(range);
    const double from = toNumber(range[0]);
    return from + random() * (toNumber(range[1]) - from);
}

/// The step's values for the target, with their random parts added. If a key only has a random part, the
/// target's present value is the base, and the step keeps it for its next run.
Value valuesFor(const Object& target, Value& setting) {
    Value values = Value::object();
    std::vector<std::string> names;
    // The keys are copied first, because the loop below may add entries to the setting that it
    // would otherwise be walking through.
    for (const auto& entry : setting.entries()) names.push_back(entry.key);
    for (std::string& name : names) {
        // "x" and "xR" both come down to "x", so whichever comes second is skipped by the next
        // check.
        if (size_t r = name.find('R'); r != name.npos) name.erase(r, 1);
        if (values.has(name)) continue;
        // With "xR": 20 alone and the target at x 100, "x": 100 is written into the setting, and a
        // draw of 0.5 then gives 110.
        if (!setting.has(name) && target.type().find(name)) setting.set(name, getProperty(target, name));
        Value value = setting[name];
        // Only numbers get a random part; a text such as "transition" passes unchanged.
        if (value.isNumber()) value = value.number() + drawnOffset(setting[name + "R"]);
        if (!value.isNone()) values.set(name, value);
    }
    return values;
}

}

QueueAction::QueueAction() : _running(Engine::current().scheduler()) {}

// --- the list

void QueueAction::setQueue(Value steps) {
    // _step is left as it is, so a script that is running finishes its present step and goes on at
    // the next index of the new list, or ends if there is none.
    _queue.clear();
    // copies, because a step changes its setting, and many components are made from one row
    for (const Value& step : steps.items()) _queue.push_back({typeOf(step["type"]), step.clone()});
}

Value QueueAction::queueValue() const {
    Value steps = Value::list();
    for (const ActionData& step : _queue) steps.push(step.setting);
    return steps;
}

void QueueAction::addPositionAndSize(int x, int y, int width, int height) {
    _queue.push_back({ActionData::SET_PROPERTIES,
                      Value::object({{"x", x}, {"y", y}, {"width", width}, {"height", height}})});
}
void QueueAction::addFadeTo(int alpha, double time) {
    _queue.push_back({ActionData::ALPHA, Value::object({{"alpha", alpha}, {"time", time}})});
}
// An fps of 0 keeps the clip's own rate, because playFrames() passes over a zero.
void QueueAction::addPlayMovie(int fps) {
    _queue.push_back({ActionData::PLAY_MOVIE, Value::object({{"fps", fps}})});
}
void QueueAction::addStopAtFrame(int frame) {
    _queue.push_back({ActionData::PLAY_AND_STOP_AT_FRAME, Value::object({{"frame", frame}})});
}
void QueueAction::addPlayBack(int fps) {
    _queue.push_back({ActionData::PLAY_BACK, Value::object({{"fps", fps}})});
}
void QueueAction::addDelayed(double time) {
    _queue.push_back({ActionData::DELAYED, Value::object({{"time", time}})});
}
void QueueAction::addMoving(int x, int y, double time) {
    _queue.push_back({ActionData::TWEEN_ANIMATION, Value::object({{"x", x}, {"y", y}, {"time", time}})});
}

// --- its life

void QueueAction::start() {
    // A second run() would advance the same _step, and the nested actions would get their
    // listeners twice.
    if (isStarted()) return;
    BaseAction::start();
    _nested = _nestedDone = 0;
    for (const auto& action : nested()) {
        ++_nested;
        action->on(SceneEvent::COMPLETE, this, &QueueAction::nested_onComplete);
    }
    // only the steps move the clip's frames
    if (auto* clip = dynamic_cast<Clip*>(image())) Engine::current().scheduler().remove(clip);
    // After a full pass without loop, _step equals the size of the queue, so start() alone runs no
    // step; close() or restart() must set it back first.
    if (_step < _queue.size()) _running.run(run());
}

void QueueAction::stop() {
    // The count tells a run() that is in the middle of its dispatch that the action was stopped,
    // even if a listener has started it again since.
    ++_stops;
    _running.end();
    BaseAction::stop();
    for (const auto& action : nested())
        action->off(SceneEvent::COMPLETE, this, &QueueAction::nested_onComplete);
}

void QueueAction::close() {
    BaseAction::close();
    _step = 0;
}

void QueueAction::restart() {
    _step = 0;
    // start() returns at once while the action counts as started, so stop() has to come first.
    stop();
    start();
}

void QueueAction::nested_onComplete() {
    // The comparison is for equality, so further completions push the count past _nested and don't
    // dispatch again until start() resets both.
    if (++_nestedDone == _nested) dispatch(SceneEvent::COMPLETE);
}

Script QueueAction::run() {
    // Even steps that take no time complete only after this wait, so a listener added right after
    // start() still gets COMPLETE.
    co_await seconds(0.01);
    for (double passBegan = Qel::scheduler().now();;) {
        if (_step >= _queue.size()) co_return; // another list was set meanwhile
        // A step of unknown type ends the script here: the steps after it aren't performed and
        // COMPLETE isn't dispatched.
        if (_queue[_step].type < ActionData::ALPHA || _queue[_step].type > ActionData::SOUND) {
            logLine(LogType::DEBUG, "Not Found Action Type");
            co_return;
        }
        // perform() gets its own copy of the step, because setQueue() may clear _queue while the
        // step is still waiting.
        co_await perform(_queue[_step]);
        if (++_step < _queue.size()) continue;
        {
            // a listener may stop, restart or dispose of this action
            Ref<QueueAction> self(this);
            // The reference above keeps the action alive long enough to compare this number after
            // the dispatch. If it has changed, a newer script may own _step, and this one must not
            // touch it.
            const unsigned stops = _stops;
            dispatch(SceneEvent::COMPLETE);
            if (stops != _stops) co_return;
        }
        if (!loop) {
            // The pass ended by itself and not through stop(), so the flag is cleared here, and
            // start() is accepted again.
            _isStart = false;
            co_return;
        }
        _step = 0;
        // if all steps take no time, the next pass must wait for the next frame, or the loop would never end
        if (Qel::scheduler().now() == passBegan) co_await nextFrame();
        passBegan = Qel::scheduler().now();
    }
}

// --- the steps

DisplayObject* QueueAction::target(const Value& setting) {
    // "self" goes before "child", and "child" before "childR"; without them it is the picture, or
    // the component if it has none. The result is null only if a named child is missing, and
    // perform() then skips the step while the queue goes on.
    if (setting["self"] == Value(true)) return this;
    const bool named = truthy(setting["child"]), choice = truthy(setting["childR"]);
    if (!named && !choice) return image() ? image() : this;
    const std::string& name = (named ? setting["child"] : drawn(setting["childR"])).text();
    DisplayObject* found = child(name);
    if (!found)
        logWarning(fmt::format("the queue {} names the child {}, which is missing", this->name(), name));
    return found;
}

Script QueueAction::perform(ActionData step) {
    Value& setting = step.setting;
    if (step.type == ActionData::DELAYED) {
        // With "time" 2 and "timeR" 3, a draw of 0.5 waits 3.5 seconds.
        co_await seconds(toNumber(setting["time"]) + random() * toNumber(setting["timeR"]));
        co_return;
    }
    if (step.type == ActionData::SOUND) {
        playSound(setting);
        co_return;
    }
    // Holds the target through the waits below, even if it is removed from its parent meanwhile.
    Ref<DisplayObject> moved(target(setting));
    if (!moved) co_return;
    auto* clip = dynamic_cast<Clip*>(moved.get());
    // Frames count from 0, so a clip of 10 frames ends at 9. For a target that isn't a clip the 0
    // has no effect, since playFrames() warns and returns.
    const int last = clip ? clip->frameCount() - 1 : 0;
    switch (step.type) {
    case ActionData::ALPHA:
        if (setting.has("alpha"))
            co_await tween(moved, {{"alpha", toNumber(setting["alpha"])}},
                           {.seconds = toNumber(setting["time"])});
        break;
    case ActionData::PLAY_MOVIE: co_await playFrames(moved, setting, 0, last); break;
    case ActionData::PLAY_AND_STOP_AT_FRAME:
        co_await playFrames(moved, setting, 0, toInt32(setting["frame"]));
        break;
    case ActionData::PLAY_BACK: co_await playFrames(moved, setting, last, 0); break;
    case ActionData::SET_PROPERTIES: {
        const Value values = valuesFor(*moved, setting);
        for (const auto& [name, value] : values.entries()) setProperty(*moved, name, value);
        break;
    }
    case ActionData::TWEEN_ANIMATION: {
        if (!setting.has("time")) setting.set("time", 0); // the step may have a "timeR" alone
        const Value values = valuesFor(*moved, setting);
        std::vector<Goal> goals;
        for (const auto& [name, value] : values.entries()) {
            // The values also hold keys that steer the step, such as "transition"; only those that
            // the target knows as settable numbers become goals.
            if (const Property* property = moved->type().find(name); property && property->setNumber)
                goals.push_back({name, toNumber(value)});
        }
        // Times are read from the values and not from the setting, so they include their random
        // parts: "time" 1 with "timeR" 2 and a draw of 0.5 lasts 2 seconds.
        const Timing timing{.seconds = toNumber(values["time"]),
                            .ease = easeNamed(values["transition"].text()),
                            .delay = toNumber(values["delay"]),
                            .repeat = values.has("repeatCount") ? toInt32(values["repeatCount"]) : 1,
                            .repeatDelay = toNumber(values["repeatDelay"]),
                            .reverse = truthy(values["reverse"])};
        if (truthy(setting["skip"]))
            _running.scheduler().tween(moved.get(), std::move(goals), timing);
        else
            co_await tween(moved, std::move(goals), timing);
        break;
    }
    default: break;
    }
}

// Jumps to the first frame and tweens "currentFrame" to the last, backwards if to is below from.
// Frames 0 to 24 at 12 fps take 24 / 12 = 2 seconds. A clip whose rate is 0 stays at the first
// frame, which also avoids a division by zero.
Script QueueAction::playFrames(Ref<DisplayObject> target, Value setting, int from, int to) {
    Ref<Clip> clip(dynamic_cast<Clip*>(target.get()));
    if (!clip) {
        logWarning(fmt::format("the queue {} has a step that plays a clip, but no clip", name()));
        co_return;
    }
    if (double fps = toNumber(setting["fps"])) clip->setFps(fps);
    clip->setCurrentFrame(from);
    if (clip->fps() > 0)
        co_await tween(clip, {{"currentFrame", double(to)}}, {.seconds = std::abs(to - from) / clip->fps()});
}

void QueueAction::playSound(const Value& setting) {
    if (double delay = toNumber(setting["delay"])) {
        // The copy loses its "delay", so that the second call plays instead of waiting again. The
        // queue doesn't wait for this timer, which belongs to _running and so to the scope that
        // stop() ends.
        Value now = setting.clone();
        now.remove("delay");
        _running.after(delay, [this, now] { playSound(now); });
        return;
    }
    SoundManager& sounds = Qel::soundManager();
    // Only the first of these keys that is set takes effect, so "play" hides a "stop" in the same
    // step.
    if (truthy(setting["play"]))
        sounds.play(setting["play"].text());
    else if (truthy(setting["playR"]))
        sounds.play(drawn(setting["playR"]).text());
    else if (truthy(setting["stop"]))
        sounds.stop(setting["stop"].text());
    else if (truthy(setting["pause"]))
        sounds.pause(setting["pause"].text());
    else if (truthy(setting["resume"]))
        sounds.resume(setting["resume"].text());
}

const Class& QueueAction::staticType() {
    // A layout's "queue" goes through setQueue(), which translates the type names and clones the
    // steps; "loop" is written directly.
    static const Class type = Class("views.scene.display.actions.QueueAction", &BaseAction::staticType())
                                  .property<&QueueAction::queueValue, &QueueAction::setQueue>("queue")
                                  .field<&QueueAction::loop>("loop");
    return type;
}

}
