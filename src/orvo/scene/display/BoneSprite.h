#pragma once
#include "orvo/scene/skeleton/Skeleton.h"

namespace dunmire {

/// An animated figure. It is built when it is first added to the stage, and moves until it is disposed, even
/// while it is off the stage. Its archive can contain several figures; see skeleton/FORMATS.md.
class BoneSprite : public Sprite, public Animatable {
public:
    /// Layouts create it without arguments and set "dataName".
    explicit BoneSprite(Ref<TextureAtlas> atlas = {}, Value rawData = {});
    ~BoneSprite() override;
    void dispose() override;

    const std::string& dataName() const { return _dataName; } ///< resource name of the archive
    /// The figure in the archive; if empty, the first one
    const std::string& armatureName() const { return _armatureName; }
    void setDataName(std::string name) { _dataName = std::move(name); }
    void setArmatureName(std::string name) { _armatureName = std::move(name); }

    /// Plays an animation playTimes times; -1 takes the number from the figure's data. An unknown animation
    /// plays nothing.
    void playActionByIndex(int index = 0, int frame = 0, int playTimes = -1);
    void playActionByName(const std::string& name, int frame = 0, int playTimes = -1);
    void stopAction();
    bool isPlaying() const { return _armature && _armature->playing(); }
    /// If true, the first animation starts as soon as the figure is built.
    bool isAutoPlay() const { return _autoPlay; }
    void setAutoPlay(bool value);
    /// The figure; null before it is built. It dispatches "loopComplete" and provides bone positions.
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
