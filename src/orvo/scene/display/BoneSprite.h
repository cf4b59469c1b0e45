#pragma once
#include "orvo/scene/skeleton/Skeleton.h"

namespace dunmire {

/// A figure that is built when it comes onto the stage first, and moves until it is disposed, also while it is
/// off the stage. Its archive holds several figures; see skeleton/FORMATS.md.
class BoneSprite : public Sprite, public Animatable {
public:
    /// Layouts make it without anything and name the resource.
    explicit BoneSprite(Ref<TextureAtlas> atlas = {}, Value rawData = {});
    ~BoneSprite() override;
    void dispose() override;

    const std::string& dataName() const { return _dataName; }         ///< the archive's resource name
    const std::string& armatureName() const { return _armatureName; } ///< which figure; empty: the first
    void setDataName(std::string name) { _dataName = std::move(name); }
    void setArmatureName(std::string name) { _armatureName = std::move(name); }

    /// So many times; -1: as the figure's data says. What the figure doesn't have plays nothing.
    void playActionByIndex(int index = 0, int frame = 0, int playTimes = -1);
    void playActionByName(const std::string& name, int frame = 0, int playTimes = -1);
    void stopAction();
    bool isPlaying() const { return _armature && _armature->playing(); }
    /// Plays its first animation as soon as it is built.
    bool isAutoPlay() const { return _autoPlay; }
    void setAutoPlay(bool value);
    /// The figure; null before it is built. It dispatches "loopComplete" and knows where its bones are.
    Skeleton* armature() const { return _armature.get(); }

    void advanceTime(double seconds) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void build();
    Ref<TextureAtlas> _atlas;
    Value _rawData;
    std::string _dataName, _armatureName;
    Ref<Skeleton> _armature;
    double _frameSeconds = 0;
    bool _built = false, _autoPlay = true;
};

}
