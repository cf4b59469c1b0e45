#pragma once
#include "base/Class.h"
#include "base/Event.h"

#include <string>

namespace dunmire {

class ResourceLoader;
class SoundBuffer;
class SoundChannel;

/// A sound file and its playback. Loading starts in the constructor; play() before the end of loading starts
/// the sound when it is loaded. Dispatches "soundComplete" when the sound has ended or was stopped.
class BaseSound : public EventDispatcher {
public:
    BaseSound(std::string track, const std::string& path, bool loop);
    ~BaseSound() override;

    void play(double startTime = 0); ///< startTime in seconds
    /// Plays the sound once, in addition to any other playback. It can't be stopped and its volume can't be
    /// changed. Copies that begin together would only be louder, so all but the first are left out.
    void playFree(double startTime = 0);
    void stop();
    void pause();
    void resume();
    void destory(); ///< stops the sound for ever

    const std::string& track() const { return _track; }
    /// True from play() or resume() until pause(), stop() or the end
    bool isPlaying() const { return _isPlaying; }
    double volume() const { return _volume; }
    void setVolume(double value);
    const Class& type() const override;

private:
    void loader_onComplete(Event& event);
    void loader_onError(Event& event);
    void channel_onComplete();
    void start(int repeats);

    const std::string _track;
    const bool _loop;
    Ref<SoundBuffer> _sound;
    Ref<SoundChannel> _channel;
    double _position = 0, _volume = 1;
    double _soundedAt = -1; ///< start of the last playFree() that was heard, on the display's clock
    bool _isPlaying = false, _destroyed = false;
};

}
