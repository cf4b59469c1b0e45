/*
 * Plays sounds by name through two players, one for music and one for effects. A name is first
 * replaced by its preferred one, then its table row supplies track, path, volume and looping.
 * Sound objects are cached under the replaced name and used again. The name of the current music
 * is remembered, so that it can start again when the mute is lifted.
 */
#include "SoundManager.h"

#include "Qel.h"
#include "base/Scheduler.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/sound/BaseSoundManager.h"
#include "orvo/engine/sound/SoundData.h"
#include "orvo/scene/Assets.h"

namespace dunmire {

SoundManager::SoundManager(std::string path, std::string settingName)
    : _rootPath(std::move(path)), _settingName(std::move(settingName)), _background(make<BaseSoundManager>()),
      _effects(make<BaseSoundManager>()) {}

// Stops the sounds before the players are released.
SoundManager::~SoundManager() { clearCache(); }

const std::string& SoundManager::actual(const std::string& name) const {
    auto preferred = _preferred.find(name);
    return preferred == _preferred.end() ? name : preferred->second;
}

/// The sound's row. If there is none, logs an error, once for each name, and returns none.
Value SoundManager::row(const std::string& name) const {
    if (hasSound(name)) return Qel::getDataRow(_settingName, name);
    Assets::reportMissing("sound", name);
    return {};
}

BaseSoundManager& SoundManager::player(const SoundData& sound) const {
    return isMusic(sound) ? *_background : *_effects;
}

// The track alone decides: "bg" is music, and any other track is an effect.
bool SoundManager::isMusic(const SoundData& sound) { return sound.track() == "bg"; }

bool SoundManager::hasSound(const std::string& name) const { return Qel::hasDataRow(_settingName, name); }

// Returns none for an unknown name. A negative volume means the volume from the row, while 0
// really plays silently.
Ref<BaseSound> SoundManager::play(const std::string& asked, double startTime, double volume) {
    const std::string name = actual(asked);
    const Value found = row(name);
    if (found.isNone()) return {};
    SoundData data(found);
    Ref<BaseSound>& sound = _cache[name];
    if (!sound) sound = make<BaseSound>(data.track(), _rootPath + data.path(), data.loop());
    // a short sound would come too late when the game is back
    if (_isAway && !data.loop()) return sound;
    if (isMusic(data)) {
        _music = name;
        if (backgroundMute())
            _background->stop(data.track()); // the muted music has reached its end, so it must not start again
    }
    // The cached object may still be fading from pause or end; that fade would go on lowering the
    // volume and then halt the new playback.
    Qel::scheduler().removeTweens(sound.get());
    player(data).play(sound, {startTime, volume < 0 ? data.volume() : volume, data.track()});
    return sound;
}

void SoundManager::stop(const std::string& asked) {
    const std::string name = actual(asked);
    Value found = row(name);
    if (found.isNone()) return;
    SoundData data(found);
    if (isMusic(data)) _music.clear();
    player(data).stop(data.track());
}

void SoundManager::pause(const std::string& asked, bool fadeOut) {
    const std::string name = actual(asked);
    Value found = row(name);
    if (found.isNone()) return;
    SoundData data(found);
    // Forgotten even if nothing is playing, so lifting the mute does not bring back paused music.
    if (isMusic(data)) _music.clear();
    Ref<BaseSound> sound(player(data).getSound(data.track()));
    if (!sound) return;
    if (!fadeOut) return player(data).pause(data.track());
    Qel::scheduler().tween(
        sound.get(), {{"volume", 0}},
        {.seconds = 1.2,
         .onComplete = [this, kept = WeakRef<SoundManager>(this), held = WeakRef<BaseSound>(sound), data] {
             // The fade takes 1.2 seconds, and the manager or the sound may be gone by then. The
             // weak references detect this before the captured pointer is used.
             if (!kept || !held) return;
             // The fade left the volume at 0, and the same object will be used again.
             held->setVolume(player(data).volume());
             if (held->isPlaying()) player(data).pause(data.track());
         }});
}

void SoundManager::resume(const std::string& asked) {
    const std::string name = actual(asked);
    Value found = row(name);
    if (found.isNone()) return;
    SoundData data(found);
    Ref<BaseSound> sound(player(data).getSound(data.track()));
    // Nothing is on the track to continue, so the sound starts from the beginning.
    if (!sound) {
        play(name);
        return;
    }
    if (isMusic(data)) _music = name;
    Qel::scheduler().removeTweens(sound.get());
    player(data).resume(sound, data.volume(), data.track());
}

// Fades out one sound object in 0.6 seconds, whatever its name. Unlike stop, it leaves the
// remembered music as it is.
void SoundManager::end(const Ref<BaseSound>& sound) {
    if (!sound || !sound->isPlaying()) return;
    Qel::scheduler().tween(sound.get(), {{"volume", 0}},
                           {.seconds = 0.6, .onComplete = [held = WeakRef<BaseSound>(sound)] {
                                if (held) held->stop();
                            }});
}

void SoundManager::stopAll() {
    std::vector<std::string> names;
    for (const auto& [name, sound] : _cache) {
        if (sound->isPlaying()) names.push_back(name);
    }
    for (const std::string& name : names) stop(name);
}

void SoundManager::pauseAll() { setAway(true); }
void SoundManager::resumeAll() { setAway(false); }
// The flag matters as well as the suspended output: it makes play drop sounds that do not loop,
// while loops are still started.
void SoundManager::setAway(bool value) {
    _isAway = value;
    Runtime::current().engine.platform().sound->suspend(value);
}

void SoundManager::clearCache() {
    stopAll();
    // The cache is emptied before the sounds are destroyed, so it holds no destroyed object, and
    // the next play creates a new one.
    for (const auto& [name, sound] : std::exchange(_cache, {})) sound->destory();
}

// An unknown preferred name also removes an earlier preference, so the sound plays under its own
// name again.
void SoundManager::prefer(const std::string& name, const std::string& preferName) {
    if (hasSound(preferName))
        _preferred[name] = preferName;
    else
        _preferred.erase(name);
}

void SoundManager::clearPrefer(const std::string& name) { _preferred.erase(name); }

double SoundManager::backgroundVolume() const { return _background->volume(); }
double SoundManager::effectVolume() const { return _effects->volume(); }
bool SoundManager::backgroundMute() const { return _background->mute(); }
bool SoundManager::effectMute() const { return _effects->mute(); }
void SoundManager::setBackgroundVolume(double value) { _background->setVolume(value); }
void SoundManager::setEffectVolume(double value) { _effects->setVolume(value); }
void SoundManager::setBackgroundMute(bool value) {
    _background->setMute(value);
    // Only looping music comes back; a piece that plays once counts as finished.
    if (value || _music.empty() || !SoundData(row(_music)).loop()) return;
    const std::string name = _music;
    const Ref<BaseSound>& sound = _cache[name];
    // If another sound or none is on the music track, the remembered music starts anew. If it is
    // there but halted, it continues, and if it is playing, nothing happens.
    if (!sound || _background->getSound("bg") != sound.get())
        play(name);
    else if (!sound->isPlaying())
        resume(name);
}
void SoundManager::setEffectMute(bool value) { _effects->setMute(value); }

const Class& SoundManager::type() const {
    static const Class type =
        Class("SoundManager", nullptr)
            .property<&SoundManager::backgroundVolume, &SoundManager::setBackgroundVolume>("backgroundVolume")
            .property<&SoundManager::effectVolume, &SoundManager::setEffectVolume>("effectVolume");
    return type;
}

}
