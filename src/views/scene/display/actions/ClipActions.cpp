/*
 * Moves a clip that is already there as the child "clip", apart from the picture "image" of
 * BaseAction. Both scripts hold the clip in a Ref while they wait, and end at once if there is
 * none. One has the scheduler play the clip between pauses, the other tweens its frame number
 * without calling play().
 */
#include "views/scene/display/actions/ClipActions.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "scene/Clip.h"

namespace dunmire {

Script DelayPlayClip::move() {
    Ref<Clip> clip(child<Clip>("clip"));
    if (!clip) co_return;
    add(clip);
    for (;;) {
        // A delayTime of 2 and a range of 3 give a pause of 2 to 5 seconds.
        co_await seconds(around(delayTime, range));
        Qel::scheduler().add(clip.get());
        clip->play();
        clip_onPlay();
        co_await event(*clip, SceneEvent::COMPLETE);
        rest(*clip);
    }
}

void DelayPlayClip::rest(Clip& clip) {
    clip.stop();
    Qel::scheduler().remove(&clip);
}

// A script that is ended in the middle of a play does not reach its own rest(), so the clip is
// halted here as well.
void DelayPlayClip::stop() {
    LoopAction::stop();
    if (auto* clip = child<Clip>("clip")) rest(*clip);
}

/// Plays both caws to the end, even if the action is stopped before.
void LobbyCrowAction::clip_onPlay() {
    // Neither callback uses the action or its scope, so both can outlive it.
    Qel::scheduler().after(0.6, [] { Qel::soundManager().play("crow"); });
    Qel::scheduler().after(1.5, [] { Qel::soundManager().play("crow1"); });
}

Script PlayClipAction::move() {
    Ref<Clip> clip(child<Clip>("clip"));
    if (!clip) co_return;
    // The result stays in the field, so later starts use the same last frame.
    if (max == 0) max = clip->frameCount() - 1;
    add(clip);
    for (;;) {
        co_await seconds(around(delayTime, delayTimeRange));
        // the range begins at the first frame, because `min` is not added
        const double frame = int(Qel::random().next() * (max - min));
        // With min 2 and max 10, a draw of 0.5 gives int(0.5 * 8), so the goal is frame 4.
        co_await tween(clip, {{"currentFrame", frame}}, {.seconds = around(time, timeRange)});
    }
}

// --- what layouts know of them

const Class& DelayPlayClip::staticType() {
    // The parent is BaseAction, because LoopAction has no type of its own.
    static const Class type = Class("views.scene.display.actions.DelayPlayClip", &BaseAction::staticType())
                                  .field<&DelayPlayClip::delayTime>("_delayTime")
                                  .field<&DelayPlayClip::range>("_range");
    return type;
}

const Class& PlayClipAction::staticType() {
    static const Class type = Class("views.scene.display.actions.PlayClipAction", &BaseAction::staticType())
                                  .field<&PlayClipAction::delayTime>("_delayTime")
                                  .field<&PlayClipAction::delayTimeRange>("_delayTimeRange")
                                  .field<&PlayClipAction::time>("_time")
                                  .field<&PlayClipAction::timeRange>("_timeRange")
                                  .field<&PlayClipAction::min>("_min")
                                  .field<&PlayClipAction::max>("_max");
    return type;
}

}
