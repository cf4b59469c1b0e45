#pragma once
#include "orvo/scene/skeleton/Skeleton.h"

namespace dunmire {

/// An animated figure that starts to play when it is created, and moves while it is on the stage. Its archive
/// contains one figure; see skeleton/FORMATS.md.
class SkeletonSprite : public Sprite {
public:
    /// Takes the figure's data, the regions of its texture as text, and the texture. Throws if the data is
    /// invalid.
    SkeletonSprite(const Value& figure, std::string_view regions, Ref<Texture> texture);

    /// If empty, the first animation is the default one.
    const std::string& defaultAnimation() const { return _defaultAnimation; }
    void setDefaultAnimation(std::string name) { _defaultAnimation = std::move(name); }
    bool autoPlay() const { return _autoPlay; }
    /// Has no effect, because playing has started in the constructor
    void setAutoPlay(bool value) { _autoPlay = value; }

    void playDefaultAnimation(bool loop = true, std::function<void()> onComplete = {});
    /// Plays an animation and stops all others. onComplete is called once, after the first run; the returned
    /// entry dispatches "complete" after every run.
    SkeletonTrackEntry* playAnimationByName(const std::string& name, int track = 0, bool loop = true,
                                            std::function<void()> onComplete = {});
    /// Queues an animation behind those of the track.
    SkeletonTrackEntry* addAnimationByName(const std::string& name, int track = 0, bool loop = true,
                                           double delay = 0);
    void addEmptyAnimation(int track = 0, double mixDuration = 0, double delay = 0);
    void clearAnimation() { _skeleton->clear(); }
    void addMixAnimation(const std::string& from, const std::string& to, double duration = 0);
    void setToSetupPose() { _skeleton->setToSetupPose(); }
    Skeleton& skeleton() const { return *_skeleton; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void onRemoved();
    Ref<Skeleton> _skeleton;
    std::string _defaultAnimation;
    bool _autoPlay = true;
};

}
