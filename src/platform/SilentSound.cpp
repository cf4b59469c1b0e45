#include "base/Guard.h"
#include "base/Scheduler.h"
#include "platform/SoundFile.h"
#include "platform/parts.h"

namespace dunmire {

namespace {

class SilentSound : public SoundBuffer {
public:
    explicit SilentSound(double milliseconds) : _milliseconds(milliseconds) {}
    double milliseconds() const override { return _milliseconds; }

private:
    double _milliseconds;
};

class SilentChannel : public SoundChannel {
public:
    SilentChannel(double length, const SoundStart& start)
        : _length(length), _played(start.position),
          _end(start.repeats == Scheduler::FOREVER ? std::numeric_limits<double>::infinity()
                                                   : length * start.repeats) {
        SilentChannel::setVolume(start.volume);
    }
    double position() const override { return std::fmod(_played, _length); }
    void setVolume(double volume) override { _volume = std::clamp(volume, 0.0, 1.0); }
    double volume() const override { return _volume; }
    void stop() override { _playing = false; }
    bool playing() const override { return _playing; }

    /// True in the one call that reaches the sound's end.
    bool advance(double milliseconds) {
        if (!_playing) return false;
        _played += milliseconds;
        if (_played < _end) return false;
        _playing = false;
        return true;
    }

private:
    double _length, _played, _end, _volume = 1;
    bool _playing = true;
};

/// Plays sounds without output; their time advances with poll().
class SilentSoundDevice : public SoundDevice {
public:
    ~SilentSoundDevice() override {
        for (auto& channel : _channels) channel->stop();
    }
    Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) override {
        auto samples = decodeSound(file);
        if (!samples) return Error{samples.error()};
        return Ref<SoundBuffer>(make<SilentSound>(samples->milliseconds()));
    }
    Ref<SoundChannel> play(SoundBuffer& sound, const SoundStart& start) override {
        std::erase_if(_channels, [](const auto& channel) { return !channel->playing(); });
        if (_channels.size() >= MOST_CHANNELS) return {};
        _channels.push_back(make<SilentChannel>(sound.milliseconds(), start));
        return _channels.back();
    }
    void suspend(bool on) override { _suspended = on; }
    void poll(double milliseconds) override {
        if (_suspended) return;
        const auto channels = _channels;
        for (const auto& channel : channels) {
            if (channel->advance(milliseconds)) guarded([&] { channel->dispatch("complete"); });
        }
        std::erase_if(_channels, [](const auto& channel) { return !channel->playing(); });
    }

private:
    std::vector<Ref<SilentChannel>> _channels;
    bool _suspended = false;
};

}

std::unique_ptr<SoundDevice> makeSilentSound() { return std::make_unique<SilentSoundDevice>(); }

}
