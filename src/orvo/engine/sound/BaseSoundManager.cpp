/*
 * Keeps the current sound of each named track and gives it the product of two volumes, for example
 * 0.8 * 0.5 = 0.4. A track is freed by stop() or by the sound's "soundComplete"; a paused sound
 * sends none and so keeps its place. Track volumes outlive the sounds, and muting turns held
 * sounds down to 0 without stopping them.
 */
#include "orvo/engine/sound/BaseSoundManager.h"

#include "orvo/engine/sound/BaseSound.h"

namespace dunmire {

void BaseSoundManager::play(Ref<BaseSound> sound, const Play& how) {
    if (_mute) return;
    _volumes[how.track] = how.volume;
    if (how.track.empty()) {
        sound->setVolume(_volume * how.volume);
        return sound->playFree(how.startTime);
    }
    stop(how.track);
    // if the sound plays on another track, stop it first, or its "soundComplete" would remove it from the new
    // track
    if (sound->isPlaying()) sound->stop();
    // A paused sound isn't stopped above, so its old track has to be cleared here.
    std::erase_if(_sounds, [&](const auto& held) { return held.second == sound; });
    _sounds[how.track] = sound;
    sound->setVolume(_volume * how.volume);
    sound->play(how.startTime);
    sound->on("soundComplete", this, &BaseSoundManager::sound_onComplete);
}

void BaseSoundManager::sound_onComplete(Event& event) {
    event.target()->off("soundComplete", this, &BaseSoundManager::sound_onComplete);
    std::erase_if(_sounds, [&](const auto& held) { return held.second.get() == event.target(); });
}

void BaseSoundManager::stop(const std::string& track) {
    // The entry leaves the map before the sound stops, so sound_onComplete() finds nothing left to
    // erase on this track.
    auto held = _sounds.extract(track);
    if (held) held.mapped()->stop();
}

void BaseSoundManager::pause(const std::string& track) {
    if (BaseSound* sound = getSound(track)) sound->pause();
}

void BaseSoundManager::resume(Ref<BaseSound> sound, double volume, const std::string& track) {
    if (_mute) return;
    // The displaced sound is paused, not stopped, so it sends no "soundComplete".
    if (BaseSound* held = getSound(track); held && held != sound.get()) held->pause();
    _sounds[track] = sound;
    _volumes[track] = volume;
    sound->setVolume(_volume * volume);
    sound->resume();
}

BaseSound* BaseSoundManager::getSound(const std::string& track) const {
    auto held = _sounds.find(track);
    return held == _sounds.end() ? nullptr : held->second.get();
}

void BaseSoundManager::stopAll() {
    while (!_sounds.empty()) stop(std::string(_sounds.begin()->first));
}

void BaseSoundManager::apply() {
    // play() and resume() write both maps, so each held track has its volume here.
    for (const auto& [track, sound] : _sounds) sound->setVolume(_mute ? 0 : _volume * _volumes[track]);
}

void BaseSoundManager::setVolume(double value) {
    _volume = value;
    apply();
}

void BaseSoundManager::setMute(bool value) {
    if (std::exchange(_mute, value) != value) apply();
}

}
