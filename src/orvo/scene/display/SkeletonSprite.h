#pragma once
#include "orvo/scene/skeleton/Skeleton.h"

namespace dunmire {

/// A figure that plays from the moment it is made, and moves while it is on the stage.
/// Its archive holds one figure; see skeleton/FORMATS.md.
class SkeletonSprite : public Sprite {
public:
    /// The figure, the regions of its texture as text, and the texture. Throws what they are at fault.
    SkeletonSprite(const Value& figure, std::string_view regions, Ref<Texture> texture);

    /// Without one, the figure's first animation.
    const std::string& defaultAnimation() const { return _defaultAnimation; }
    void setDefaultAnimation(std::string name) { _defaultAnimation = std::move(name); }
    bool autoPlay() const { return _autoPlay; }
    void setAutoPlay(bool value) { _autoPlay = value; } ///< too late once it is made, and so without effect

    void playDefaultAnimation(bool loop = true, std::function<void()> onComplete = {});
    /// Everything else stops. onComplete is called once, at the end of the first pass; listeners of the entry's
    /// "complete" hear of each.
    SkeletonTrackEntry* playAnimationByName(const std::string& name, int track = 0, bool loop = true,
                                            std::function<void()> onComplete = {});
    /// After what the track plays.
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
