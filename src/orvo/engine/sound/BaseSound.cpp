/*
 * Decodes a sound file on the worker thread and plays it through the platform's sound device.
 * _isPlaying records the wish to play and _channel the playback itself, so a sound can count as
 * playing while it still loads; the loading callback then starts it at _position. play(), resume()
 * and the restart of a loop go through start(), while pause() gives up the channel but keeps its
 * position for resume(). Positions are held in milliseconds, whereas play() takes seconds.
 */
#include "orvo/engine/sound/BaseSound.h"

#include "base/Scheduler.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/IResourceCacheManager.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

namespace {
SoundDevice& device() { return *Runtime::current().engine.platform().sound; }
}

BaseSound::BaseSound(std::string track, const std::string& path, bool loop)
    : _track(std::move(track)), _loop(loop) {
    Ref<ResourceLoader> loader = ORVO::resourceManager().load(path, path);
    loader->throwErrorOnFailed = false;
    loader->on("complete", this, &BaseSound::loader_onComplete);
    loader->on("error", this, &BaseSound::loader_onError);
}

BaseSound::~BaseSound() {
    if (_channel) _channel->stop();
}

void BaseSound::loader_onComplete(Event& event) {
    auto& loader = static_cast<ResourceLoader&>(*event.target());
    // Both closures share this holder: the first writes the decoded sound and the second reads it.
    // An empty holder counts as damage, just like an error in it.
    auto sound = std::make_shared<std::optional<Result<Ref<SoundBuffer>>>>();
    Runtime::current().worker->add(
        [sound, bytes = loader.data()] { *sound = device().decode(std::as_bytes(std::span(*bytes))); },
        [self = WeakRef(this), sound, url = loader.url, cache = loader.cacheManager,
         key = loader.requestedUrl()] {
            const bool damaged = !*sound || !**sound;
            // delete a damaged file, so that the next start of the game downloads it again
            if (damaged && cache) cache->deleteResource(key);
            // The cache comes first because a damaged file has to go even if this sound was
            // released or destroyed in the meantime.
            if (!self || self->_destroyed) return;
            if (damaged) return Console::println("sound load error: " + url);
            self->_sound = ***sound;
            // The argument is computed before play() calls stop(), which resets _position to 0.
            if (self->_isPlaying) self->play(self->_position / 1000);
        });
}

void BaseSound::loader_onError(Event& event) {
    Console::println("sound load error: " + static_cast<ResourceLoader&>(*event.target()).url);
}

void BaseSound::start(int repeats) {
    if (!_sound) return;
    _channel = device().play(*_sound, {.position = _position, .repeats = repeats, .volume = _volume});
    // even a sound that repeats for ever can end: with the device
    if (_channel) _channel->on("complete", this, &BaseSound::channel_onComplete);
}

void BaseSound::play(double startTime) {
    if (_isPlaying) stop();
    _position = startTime * 1000;
    start(_loop ? Scheduler::FOREVER : 1);
    _isPlaying = true;
}

void BaseSound::playFree(double startTime) {
    constexpr double APART = 0.06;
    _position = startTime * 1000;
    _isPlaying = true;
    const double now = Runtime::current().engine.scheduler().now();
    // A dropped call leaves _soundedAt alone: of calls at 1.00, 1.05 and 1.07 s the second is
    // dropped, but the third is heard, 0.07 s after the first.
    if (!_sound || now - _soundedAt < APART) return;
    if (device().play(*_sound, {.position = _position, .volume = _volume})) _soundedAt = now;
}

void BaseSound::pause() {
    _isPlaying = false;
    _position = 0;
    if (!_channel) return;
    _position = _channel->position();
    // The listener goes first, so that a "complete" from the stopped channel can't restart a loop.
    _channel->off("complete", this, &BaseSound::channel_onComplete);
    std::exchange(_channel, nullptr)->stop();
}

void BaseSound::stop() {
    // This is read before pause() clears _channel. Without a channel, as during loading, no
    // "soundComplete" is sent.
    const bool sounded = bool(_channel);
    pause();
    if (sounded) dispatch("soundComplete");
}

void BaseSound::resume() {
    if (_isPlaying || _destroyed) return;
    start(1); // if the sound is still loading, it starts when it is loaded
    _isPlaying = true;
}

void BaseSound::channel_onComplete() {
    if (!_loop) return stop();
    // resume() played only the rest of the loop; from now on it repeats as a whole
    _position = 0;
    start(Scheduler::FOREVER);
}

void BaseSound::destory() {
    if (_isPlaying) stop();
    _destroyed = true;
    _sound = nullptr;
}

void BaseSound::setVolume(double value) {
    _volume = value;
    if (_channel) _channel->setVolume(value);
}

const Class& BaseSound::type() const {
    static const Class type = Class("orvo.engine.sound.BaseSound", nullptr)
                                  .property<&BaseSound::volume, &BaseSound::setVolume>("volume");
    return type;
}

}
