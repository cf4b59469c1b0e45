#include "base/Guard.h"
#include "base/Scheduler.h"
#include "platform/SoundFile.h"
#include "platform/parts.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace dunmire {

namespace {

/// An open sound device; closed when the sound device and all its sounds are destroyed.
class Output {
public:
    explicit Output(ALCdevice* device) : _device(device) {
        // no HRTF: its filters simulate a room for headphones and change the sound of the music
        const ALCint settings[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};
        _context = alcCreateContext(_device, settings);
    }
    ~Output() {
        if (alcGetCurrentContext() == _context) alcMakeContextCurrent(nullptr);
        if (_context) alcDestroyContext(_context);
        alcCloseDevice(_device);
    }
    Output(const Output&) = delete;

    explicit operator bool() const { return _context; }
    /// Makes this the library's current context, which all its calls use.
    void use() const {
        if (alcGetCurrentContext() != _context) alcMakeContextCurrent(_context);
    }
    void suspend(bool on) const {
        static const auto pause = LPALCDEVICEPAUSESOFT(alcGetProcAddress(nullptr, "alcDevicePauseSOFT"));
        static const auto resume = LPALCDEVICERESUMESOFT(alcGetProcAddress(nullptr, "alcDeviceResumeSOFT"));
        if (on && pause) pause(_device);
        if (!on && resume) resume(_device);
    }

private:
    ALCdevice* _device;
    ALCcontext* _context = nullptr;
};

class AlSound : public SoundBuffer {
public:
    /// Copies the samples into an OpenAL buffer. For a piece of music that takes longer than a frame, so sounds
    /// are created on the thread that decodes them.
    AlSound(std::shared_ptr<Output> output, Samples samples)
        : _output(std::move(output)), _milliseconds(samples.milliseconds()) {
        std::vector<int16_t> values = std::move(samples.values);
        if (samples.channels == 1) {
            // stereo, because OpenAL would place a mono sound in the room and play it more quietly
            std::vector<int16_t> both;
            both.reserve(2 * values.size());
            for (int16_t value : values) both.insert(both.end(), 2, value);
            values = std::move(both);
        }
        alGenBuffers(1, &_buffer);
        if (!_buffer) return;
        alBufferData(_buffer, AL_FORMAT_STEREO16, values.data(), ALsizei(values.size() * sizeof(int16_t)),
                     samples.rate);
        // check the buffer's size instead of alGetError(), which may report another thread's error
        ALint bytes = 0;
        alGetBufferi(_buffer, AL_SIZE, &bytes);
        if (bytes > 0) return;
        alDeleteBuffers(1, &_buffer);
        _buffer = 0;
    }
    ~AlSound() override {
        if (!_buffer) return;
        _output->use();
        alDeleteBuffers(1, &_buffer);
    }
    double milliseconds() const override { return _milliseconds; }
    /// The OpenAL buffer; 0 if there was no memory for it.
    ALuint buffer() const { return _buffer; }

private:
    std::shared_ptr<Output> _output;
    double _milliseconds;
    ALuint _buffer = 0;
};

class AlChannel : public SoundChannel {
public:
    AlChannel(std::shared_ptr<Output> output, Ref<AlSound> sound, ALuint source)
        : _output(std::move(output)), _sound(std::move(sound)), _source(source) {}
    ~AlChannel() override { AlChannel::stop(); }

    void start(const SoundStart& start) {
        setVolume(start.volume);
        // play both channels as they are, without a simulated room
        alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
        const bool forever = start.repeats == Scheduler::FOREVER;
        const double length = _sound->milliseconds();
        double position = std::max(0.0, start.position);
        int repeats = forever ? 1 : std::min(start.repeats, 10000);
        if (position >= length) {
            position = forever ? std::fmod(position, length) : 0;
            repeats -= !forever;
        }
        const std::vector<ALuint> queue(size_t(std::max(repeats, 0)), _sound->buffer());
        alSourceQueueBuffers(_source, ALsizei(queue.size()), queue.data());
        alSourcei(_source, AL_LOOPING, forever);
        alSourcef(_source, AL_SEC_OFFSET, float(position / 1000));
        alSourcePlay(_source);
    }

    double position() const override {
        if (!_source) return _position;
        _output->use();
        float seconds = 0;
        alGetSourcef(_source, AL_SEC_OFFSET, &seconds);
        return std::fmod(1000.0 * double(seconds), _sound->milliseconds());
    }
    void setVolume(double volume) override {
        _volume = std::clamp(volume, 0.0, 1.0);
        if (!_source) return;
        _output->use();
        alSourcef(_source, AL_GAIN, float(_volume));
    }
    double volume() const override { return _volume; }
    void stop() override {
        if (!_source) return;
        _position = position();
        alDeleteSources(1, &_source);
        _source = 0;
        _sound = nullptr;
    }
    bool playing() const override { return _source != 0; }

    /// True in the one call that finds the sound at its end.
    bool finished() {
        if (!_source) return false;
        ALint state = AL_STOPPED;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING || state == AL_PAUSED) return false;
        stop();
        return true;
    }

private:
    std::shared_ptr<Output> _output;
    Ref<AlSound> _sound;
    ALuint _source;
    double _volume = 1, _position = 0;
};

class AlSoundDevice : public SoundDevice {
public:
    explicit AlSoundDevice(std::shared_ptr<Output> output) : _output(std::move(output)) {}
    ~AlSoundDevice() override {
        for (auto& channel : _channels) channel->stop();
    }

    Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) override {
        auto samples = decodeSound(file);
        if (!samples) return Error{samples.error()};
        return Ref<SoundBuffer>(make<AlSound>(_output, *std::move(samples)));
    }

    Ref<SoundChannel> play(SoundBuffer& data, const SoundStart& start) override {
        removeEnded();
        auto* sound = dynamic_cast<AlSound*>(&data);
        if (!sound || _channels.size() >= MOST_CHANNELS) return {};
        _output->use();
        ALuint source = 0;
        if (sound->buffer()) alGenSources(1, &source);
        if (!source) return {};
        auto channel = make<AlChannel>(_output, Ref<AlSound>(sound), source);
        channel->start(start);
        _channels.push_back(channel);
        return channel;
    }

    void suspend(bool on) override { _output->suspend(on); }

    void poll(double) override {
        if (_channels.empty()) return;
        const auto channels = _channels;
        for (const auto& channel : channels) {
            _output->use();
            if (channel->finished()) guarded([&] { channel->dispatch("complete"); });
        }
        removeEnded();
    }

private:
    void removeEnded() {
        std::erase_if(_channels, [](const auto& channel) { return !channel->playing(); });
    }

    std::shared_ptr<Output> _output;
    std::vector<Ref<AlChannel>> _channels;
};

}

std::unique_ptr<SoundDevice> makeOpenAlSound() {
    if (ALCdevice* device = alcOpenDevice(nullptr)) {
        if (auto output = std::make_shared<Output>(device); *output) {
            // make the context current now, because a decoder thread may create buffers before the first sound
            // plays
            output->use();
            return std::make_unique<AlSoundDevice>(std::move(output));
        }
    }
    logWarning("No sound device found, so the game runs without sound");
    return makeSilentSound();
}

}
