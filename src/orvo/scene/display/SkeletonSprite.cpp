/*
 * Wraps a skeleton in a sprite and keeps it on the clock while the sprite is on the stage. The
 * constructor reads the data, creates the Skeleton as a child and starts the default animation.
 * Later animations either replace everything that plays or are queued on a track; a name the
 * figure doesn't have is logged and gives null.
 */
#include "orvo/scene/display/SkeletonSprite.h"

#include "base/Log.h"
#include "scene/Engine.h"

namespace dunmire {

SkeletonSprite::SkeletonSprite(const Value& figure, std::string_view regions, Ref<Texture> texture) {
    auto data = SkeletonData::readSkeleton(figure, regions, std::move(texture));
    if (!data) throw std::runtime_error(data.error());
    on(SceneEvent::ADDED_TO_STAGE, this, &SkeletonSprite::onAdded);
    on(SceneEvent::REMOVED_FROM_STAGE, this, &SkeletonSprite::onRemoved);
    _skeleton = make<Skeleton>(*data);
    add(_skeleton);
    // _autoPlay still has its initial value here. The animation stands at its start until
    // onAdded() hands the skeleton to the scheduler.
    if (_autoPlay) playDefaultAnimation();
}

void SkeletonSprite::onAdded() { Engine::current().scheduler().add(_skeleton.get()); }
void SkeletonSprite::onRemoved() { Engine::current().scheduler().remove(_skeleton.get()); }

void SkeletonSprite::playDefaultAnimation(bool loop, std::function<void()> onComplete) {
    const auto& animations = _skeleton->data().animations;
    // The name found is kept, so later calls play the same animation. If the figure has none,
    // nothing plays and onComplete isn't called.
    if (_defaultAnimation.empty() && !animations.empty()) _defaultAnimation = animations.front().name;
    if (!_defaultAnimation.empty()) playAnimationByName(_defaultAnimation, 0, loop, std::move(onComplete));
}

SkeletonTrackEntry* SkeletonSprite::playAnimationByName(const std::string& name, int track, bool loop,
                                                        std::function<void()> onComplete) {
    // Clears all tracks, not just `track`. Without the setup pose, bones that the new animation
    // doesn't move would stay where the old one left them.
    _skeleton->clear();
    _skeleton->setToSetupPose();
    SkeletonTrackEntry* entry = _skeleton->play(name, {.track = track, .times = loop ? 0 : 1});
    // By now the previous animations have been stopped, even if the name is unknown; onComplete is
    // then not called.
    if (!entry) logError("skeleton has no animation " + name);
    if (entry && onComplete) entry->once(SceneEvent::COMPLETE, [onComplete](Event&) { onComplete(); });
    return entry;
}

SkeletonTrackEntry* SkeletonSprite::addAnimationByName(const std::string& name, int track, bool loop,
                                                       double delay) {
    // Unlike playAnimationByName(), this leaves the running animations and the pose as they are.
    auto* entry = _skeleton->queue(name, {.track = track, .times = loop ? 0 : 1, .delay = delay});
    if (!entry) logError("skeleton has no animation " + name);
    return entry;
}

void SkeletonSprite::addEmptyAnimation(int track, double mixDuration, double delay) {
    _skeleton->queueEmpty(track, mixDuration, delay);
}

void SkeletonSprite::addMixAnimation(const std::string& from, const std::string& to, double duration) {
    _skeleton->setMix(from, to, duration);
}

const Class& SkeletonSprite::staticType() {
    static const Class type =
        Class("orvo.scene.display.SkeletonSprite", &Sprite::staticType())
            .property<&SkeletonSprite::defaultAnimation, &SkeletonSprite::setDefaultAnimation>(
                "defaultAnimation")
            .property<&SkeletonSprite::autoPlay, &SkeletonSprite::setAutoPlay>("autoPlay");
    return type;
}

}
