#pragma once
#include "base/Event.h"
#include "base/Result.h"

#include <span>

namespace dunmire {

/// A decoded sound; several channels can play it at the same time.
class SoundBuffer : public Object {
public:
    virtual double milliseconds() const = 0;
};

/// A sound that is playing. Dispatches "complete" when it reaches its end, but not after stop().
class SoundChannel : public EventDispatcher {
public:
    virtual double position() const = 0; ///< milliseconds within the sound
    virtual void setVolume(double volume) = 0;
    virtual double volume() const = 0;
    virtual void stop() = 0;
    virtual bool playing() const = 0;
};

struct SoundStart {
    double position = 0; ///< start position in milliseconds
    int repeats = 1;     ///< number of times; Scheduler::FOREVER repeats until stop()
    double volume = 1;
};

class SoundDevice {
public:
    virtual ~SoundDevice() = default;
    /// Decodes MP3 and the other formats of the decoder. An error if the data is damaged or too long.
    /// Thread-safe.
    virtual Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) = 0;
    /// Null if no channel is free.
    virtual Ref<SoundChannel> play(SoundBuffer& sound, const SoundStart& start) = 0;
    virtual void suspend(bool on) = 0; ///< pauses all sounds while the game is in the background
    virtual void poll(double milliseconds) = 0;
};

}
