#pragma once
#include "base/Event.h"
#include "base/Result.h"

#include <span>

namespace dunmire {

/// A decoded sound; any number of channels can play it at once.
class SoundBuffer : public Object {
public:
    virtual double milliseconds() const = 0;
};

/// One playing of a sound. Dispatches "complete" when it has come to its end by itself.
class SoundChannel : public EventDispatcher {
public:
    virtual double position() const = 0; ///< milliseconds within the sound
    virtual void setVolume(double volume) = 0;
    virtual double volume() const = 0;
    virtual void stop() = 0;
    virtual bool playing() const = 0;
};

struct SoundStart {
    double position = 0; ///< milliseconds
    int repeats = 1;     ///< Scheduler::FOREVER goes on for ever
    double volume = 1;
};

class SoundDevice {
public:
    virtual ~SoundDevice() = default;
    /// MP3, and whatever else the decoder knows. Damaged or endless data is an error. Safe on another thread.
    virtual Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) = 0;
    /// Empty when no channel is free.
    virtual Ref<SoundChannel> play(SoundBuffer& sound, const SoundStart& start) = 0;
    virtual void suspend(bool on) = 0; ///< all of it, while the game is in the background
    virtual void poll(double milliseconds) = 0;
};

}
