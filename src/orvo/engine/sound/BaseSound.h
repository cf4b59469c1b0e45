#pragma once
#include "base/Class.h"
#include "base/Event.h"

#include <string>

namespace dunmire {

class ResourceLoader;
class SoundBuffer;
class SoundChannel;

/// One sound file, which loads from its construction on, and its playing. What was asked to play before the
/// file has arrived plays then. Dispatches "soundComplete" when it has ended or was stopped.
class BaseSound : public EventDispatcher {
public:
    BaseSound(std::string track, const std::string& path, bool loop);
    ~BaseSound() override;

    void play(double startTime = 0); ///< in seconds
    /// Once more, over whatever plays: nothing stops or fades it.
    void playFree(double startTime = 0);
    void stop();
    void pause();
    void resume();
    void destory(); ///< silent from now on

    const std::string& track() const { return _track; }
    bool isPlaying() const { return _isPlaying; } ///< asked for, and not paused or stopped since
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
    bool _isPlaying = false, _destroyed = false;
};

}
