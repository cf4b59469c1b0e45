/*
 * Runs the animations that layout elements describe in "tweenData" and can undo them. For each
 * description, start() saves the original values, applies the start values, computes the targets
 * and hands them to the engine's scheduler. A record of each animation stays in the running list,
 * even after it has finished, until a stop() that covers its object or finds the object gone. Thus
 * stop() also resets properties whose animation is over.
 */
#include "orvo/scene/ui/LayoutTweens.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "scene/Engine.h"

#include <set>

namespace dunmire {

namespace {

/// Calls a function for each description in "tweenData", which is an object or a list.
template <typename Call>
void eachDescription(const Value& element, Call call) {
    const Value& tweens = element["tweenData"];
    if (tweens.isObject()) call(tweens);
    for (const Value& description : tweens.items()) {
        if (description.isObject()) call(description);
    }
}

}

void LayoutTweens::start(const DisplayObject& root, const std::vector<BuiltLayout::Part>& parts) {
    // Restores the original values first; otherwise a restart would save half-animated values as
    // the originals, and every "delta" would add up.
    stop(root);
    for (const auto& part : parts) {
        Ref<DisplayObject> object = part.object.get();
        if (!object) continue;
        eachDescription(part.element, [&](const Value& description) { startOne(*object, description); });
    }
}

void LayoutTweens::startOne(DisplayObject& object, const Value& description) {
    // Checked before anything is saved or set, so a description without a time leaves the object
    // untouched.
    if (!description.has("time")) return logLine(LogType::DEBUG, "Missing tween param: time");
    Running running{.object = &object};
    std::map<std::string, double> saved;
    // Saves each property once, before "from" or "fromDelta" can change it. Properties that can't
    // be both read and written are left out, and with them their targets.
    for (const char* group : {"properties", "delta", "from", "fromDelta"}) {
        for (const auto& [key, value] : description[group].entries()) {
            const Property* property = object.type().find(key);
            if (!property || !property->get || !property->set || saved.contains(key)) continue;
            running.before.emplace_back(key, property->get(object));
            // The number serves the calculations below, while the original Value in "before" is
            // what stop() writes back.
            saved[key] = toNumber(running.before.back().second);
        }
    }

    // Options such as "delay" stand beside the target values here. They don't become targets
    // unless the object has a property of that name.
    const Value& options = description["properties"];
    std::map<std::string, double> targets;
    for (const auto& [key, value] : options.entries()) {
        if (saved.contains(key)) targets[key] = toNumber(value);
    }
    // Relative to the saved value, and it replaces a target from "properties": at x 100, a delta
    // of 50 gives 150 even if "properties" asks for 300.
    for (const auto& [key, value] : description["delta"].entries()) {
        if (saved.contains(key)) targets[key] = saved[key] + toNumber(value);
    }
    // "from" sets the start value; the tween returns the property to its present value
    for (const auto& [key, value] : description["from"].entries()) {
        if (setProperty(object, key, value) && saved.contains(key)) targets.try_emplace(key, saved[key]);
    }
    // Adds to the current value, which "from" may have just set: at x 100, "from" 20 and
    // "fromDelta" 5 start at 25 and return to 100.
    for (const auto& [key, value] : description["fromDelta"].entries()) {
        if (!saved.contains(key)) continue;
        setProperty(object, key, toNumber(getProperty(object, key)) + toNumber(value));
        targets.try_emplace(key, saved[key]);
    }

    std::vector<Goal> goals;
    for (const auto& [key, value] : targets) goals.push_back({key, value});
    auto number = [&](const char* key, double fallback) {
        return options.has(key) ? toNumber(options[key]) : fallback;
    };
    // The repeat count is clamped before the conversion, because a double outside the range of int
    // has no defined result.
    running.tween =
        Engine::current().scheduler().tween(&object, std::move(goals),
                                            {.seconds = toNumber(description["time"]),
                                             .ease = easeNamed(options["transition"].text()),
                                             .delay = number("delay", 0),
                                             .repeat = int(std::clamp(number("repeatCount", 1), 0.0, 1e9)),
                                             .repeatDelay = number("repeatDelay", 0),
                                             .reverse = truthy(options["reverse"]),
                                             .isData = true});
    _running.push_back(std::move(running));
}

void LayoutTweens::stop(const DisplayObject& root) {
    std::vector<Running> stopped;
    std::erase_if(_running, [&](Running& running) {
        // The object no longer exists, so there is nothing to restore.
        if (!running.object) return true;
        if (!root.contains(running.object.get())) return false;
        stopped.push_back(std::move(running));
        return true;
    });
    // the first of several animations of an object has saved the original values, so it is restored last
    for (auto running = stopped.rbegin(); running != stopped.rend(); ++running) {
        // Cancelled before the values are restored, so that the tween can't overwrite them.
        Engine::current().scheduler().cancel(running->tween);
        for (const auto& [key, value] : running->before) {
            if (running->object) setProperty(*running->object.get(), key, value);
        }
    }
}

// Repeats are not counted: a time of 2 with a delay of 0.5 gives 2.5. Without descriptions the
// result is 0.
double LayoutTweens::longest(const std::vector<BuiltLayout::Part>& parts) {
    double seconds = 0;
    for (const auto& part : parts) {
        eachDescription(part.element, [&](const Value& description) {
            seconds =
                std::max(seconds, toNumber(description["time"]) + toNumber(description["properties"]["delay"]));
        });
    }
    return seconds;
}

}
