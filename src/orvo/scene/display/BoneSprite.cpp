/*
 * Builds a figure from skeleton data and plays its animations by index or by name. onAdded() puts
 * the sprite on the clock and, the first time, lets build() create the Skeleton as a child; the
 * scheduler then moves it through advanceTime(). Until that has succeeded _armature is null and
 * the play calls do nothing, so the data and figure names must be set before the sprite reaches
 * the stage.
 */
#include "orvo/scene/display/BoneSprite.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "scene/Engine.h"

namespace dunmire {

BoneSprite::BoneSprite(Ref<TextureAtlas> atlas, Value rawData)
    : _atlas(std::move(atlas)), _rawData(std::move(rawData)) {
    // registered in the constructor, so that the figure is built before any other listener gets this event
    on(SceneEvent::ADDED_TO_STAGE, this, &BoneSprite::onAdded);
}

BoneSprite::~BoneSprite() {
    // The engine may already be gone when the last sprites are destroyed.
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

void BoneSprite::dispose() {
    if (disposed()) return;
    stopAction();
    if (Engine::exists()) Engine::current().scheduler().remove(this);
    _atlas = nullptr;
    _rawData = {};
    Sprite::dispose();
    _armature = nullptr;
}

void BoneSprite::onAdded() {
    // added again each time, because closing a UI removes its objects from the clock
    Engine::current().scheduler().add(this);
    // Marked as built before build() runs, so a figure whose data is missing isn't tried again the
    // next time.
    if (std::exchange(_built, true)) return;
    build();
    if (_autoPlay) playActionByIndex();
}

void BoneSprite::build() {
    // What the constructor was given goes first; a missing atlas or missing data is looked up by
    // _dataName.
    Ref<TextureAtlas> atlas = _atlas ? _atlas : Assets::getTextureAtlas(_dataName);
    Value raw = truthy(_rawData) ? _rawData : ORVO::resourceManager().getData(_dataName);
    if (raw.has("ske")) raw = raw["ske"];
    if (!atlas || !truthy(raw)) return logError("no skeleton data " + _dataName);
    auto data = SkeletonData::readFigure(raw, *atlas, _armatureName);
    if (!data) return logError(data.error() + " , name = " + _dataName);
    // At 24 frames per second this is 1/24, so playActionByName() turns a start at frame 12 into
    // 0.5 seconds.
    _frameSeconds = 1 / toNumber(raw["framesPerSecond"]);
    _armature = make<Skeleton>(*data);
    add(_armature);
}

void BoneSprite::playActionByIndex(int index, int frame, int playTimes) {
    // A negative index is ruled out before the cast, which would turn it into a huge number.
    if (!_armature || index < 0 || size_t(index) >= _armature->data().animations.size()) return;
    playActionByName(_armature->data().animations[size_t(index)].name, frame, playTimes);
}

void BoneSprite::playActionByName(const std::string& name, int frame, int playTimes) {
    if (_armature) _armature->play(name, {.times = playTimes, .from = frame * _frameSeconds});
}

void BoneSprite::stopAction() {
    if (_armature) _armature->clear();
}

void BoneSprite::setAutoPlay(bool value) {
    _autoPlay = value;
    // Before the figure is built the value is just stored for onAdded(). Afterwards an animation
    // that already plays isn't restarted.
    if (!_armature || value == isPlaying()) return;
    if (value)
        playActionByIndex();
    else
        stopAction();
}

void BoneSprite::advanceTime(double seconds) {
    if (_armature) _armature->advanceTime(seconds);
}

const Class& BoneSprite::staticType() {
    static const Class type =
        Class("orvo.scene.display.BoneSprite", &Sprite::staticType())
            .property<&BoneSprite::dataName, &BoneSprite::setDataName>("_dataName")
            .property<&BoneSprite::armatureName, &BoneSprite::setArmatureName>("armatureName")
            .property<&BoneSprite::isAutoPlay, &BoneSprite::setAutoPlay>("isAutoPlay");
    return type;
}

}
