#include "base/Guard.h"
#include "base/Scheduler.h"
#include "platform/SoundFile.h"
#include "platform/parts.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <atomic>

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
        if (alcGetThreadContext() == _context) rest();
        if (_context) alcDestroyContext(_context);
        alcCloseDevice(_device);
    }
    Output(const Output&) = delete;

    explicit operator bool() const { return _context; }
    /// Makes this the context that the library's calls on this thread use.
    void use() const {
        if (alcGetThreadContext() != _context) alcSetThreadContext(_context);
    }
    static void rest() { alcSetThreadContext(nullptr); } ///< this thread uses no context
    /// True if the device was unplugged, or the system's sound server has ended. It never comes back.
    bool isLost() const {
        ALCint connected = ALC_TRUE;
        alcGetIntegerv(_device, ALC_CONNECTED, 1, &connected);
        return !connected;
    }
    /// True if the library only pretends to play, because it has found no device.
    bool isSilent() const {
        return alcGetString(_device, ALC_DEVICE_SPECIFIER) == std::string_view("No Output");
    }
    void suspend(bool on) const { (on ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(_device); }

private:
    ALCdevice* _device;
    ALCcontext* _context = nullptr;
};

/// The system's sound device, or null.
std::shared_ptr<Output> openOutput() {
    ALCdevice* device = alcOpenDevice(nullptr);
    auto output = device ? std::make_shared<Output>(device) : nullptr;
    return output && *output ? output : nullptr;
}

class AlSound : public SoundBuffer {
public:
    AlSound(std::span<const std::byte> file, const Samples& samples)
        : _file(file.begin(), file.end()), _milliseconds(samples.milliseconds()) {}
    ~AlSound() override { drop(); }
    double milliseconds() const override { return _milliseconds; }

    /// Copies the samples into a buffer of this output. For a piece of music that takes longer than a frame, so
    /// it is done on the thread that decodes them.
    void load(std::shared_ptr<Output> output, Samples samples) {
        drop();
        _output = std::move(output);
        _output->use();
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
        if (bytes <= 0) drop();
    }
    /// The buffer in this output; 0 if there was no memory for it. A sound from the time before the device was
    /// lost is decoded again.
    ALuint buffer(const std::shared_ptr<Output>& output) {
        if (_output != output)
            if (auto samples = decodeSound(_file)) load(output, *std::move(samples));
        return _buffer;
    }

private:
    void drop() {
        if (!_buffer) return;
        _output->use();
        alDeleteBuffers(1, &_buffer);
        _buffer = 0;
    }

    const std::vector<std::byte> _file;
    const double _milliseconds;
    std::shared_ptr<Output> _output;
    ALuint _buffer = 0;
};

class AlChannel : public SoundChannel {
public:
    AlChannel(std::shared_ptr<Output> output, Ref<AlSound> sound, ALuint source)
        : _output(std::move(output)), _sound(std::move(sound)), _source(source) {}
    ~AlChannel() override { drop(); }

    void start(const SoundStart& start) {
        setVolume(start.volume);
        // play both channels as they are, without a simulated room
        alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
        const bool forever = _isEndless = start.repeats == Scheduler::FOREVER;
        const double length = _sound->milliseconds();
        double position = std::max(0.0, start.position);
        int repeats = forever ? 1 : std::min(start.repeats, 10000);
        if (position >= length) {
            position = forever ? std::fmod(position, length) : 0;
            repeats -= !forever;
        }
        const std::vector<ALuint> queue(size_t(std::max(repeats, 0)), _sound->buffer(_output));
        alSourceQueueBuffers(_source, ALsizei(queue.size()), queue.data());
        alSourcei(_source, AL_LOOPING, forever);
        alSourcef(_source, AL_SEC_OFFSET, float(position / 1000));
        alSourcePlay(_source);
    }

    double position() const override {
        return std::fmod(_isPlaying ? played() : _played, _sound->milliseconds());
    }
    void setVolume(double volume) override {
        _volume = std::clamp(volume, 0.0, 1.0);
        if (!_isPlaying) return;
        _output->use();
        alSourcef(_source, AL_GAIN, float(_volume));
    }
    double volume() const override { return _volume; }
    /// The sound would tick if it broke off while loud. So the library fades it out first, within one of its
    /// periods of 20 milliseconds.
    void stop() override {
        if (!_isPlaying) return;
        _played = played();
        _isPlaying = false;
        alSourcef(_source, AL_GAIN, 0);
    }
    bool playing() const override { return _isPlaying; }
    /// Releases the sound when stop() has faded it out. Returns true when it is released.
    bool fade(double milliseconds) {
        constexpr double PERIODS = 45, PATIENCE = 1000; // the library may be late, or its device lost
        if (_isPlaying) return false;
        _silence += milliseconds;
        if (_source && (_silence > PATIENCE || std::abs(played() - _played) > PERIODS)) drop();
        return !_source;
    }
    void drop() {
        _isPlaying = false;
        if (!_source) return;
        _output->use();
        alDeleteSources(1, &_source);
        _source = 0;
    }

    bool isEndless() const { return _isEndless; }

    /// True in the one call that finds the sound at its end.
    bool finished() {
        if (!_isPlaying) return false;
        _output->use();
        ALint state = AL_STOPPED;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING || state == AL_PAUSED) return false;
        drop();
        return true;
    }

private:
    /// Milliseconds from the first start of the sound on, repeats included.
    double played() const {
        _output->use();
        float seconds = 0;
        alGetSourcef(_source, AL_SEC_OFFSET, &seconds);
        return 1000.0 * double(seconds);
    }

    std::shared_ptr<Output> _output;
    Ref<AlSound> _sound;
    ALuint _source;
    double _volume = 1, _played = 0;
    double _silence = 0; ///< milliseconds since stop()
    bool _isPlaying = true, _isEndless = false;
};

class AlSoundDevice : public SoundDevice {
public:
    explicit AlSoundDevice(std::shared_ptr<Output> output) : _output(std::move(output)) {}
    ~AlSoundDevice() override {
        for (auto& channel : _channels) channel->drop();
    }

    Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) override {
        auto samples = decodeSound(file);
        if (!samples) return Error{samples.error()};
        auto sound = make<AlSound>(file, *samples);
        sound->load(_output.load(), *std::move(samples));
        Output::rest();
        return Ref<SoundBuffer>(std::move(sound));
    }

    Ref<SoundChannel> play(SoundBuffer& data, const SoundStart& start) override {
        auto* sound = dynamic_cast<AlSound*>(&data);
        const auto playing = std::ranges::count_if(_channels, [](const auto& each) { return each->playing(); });
        if (!sound || size_t(playing) >= MOST_CHANNELS) return {};
        const std::shared_ptr<Output> output = _output;
        const bool isLoaded = sound->buffer(output) != 0;
        output->use();
        ALuint source = 0;
        if (isLoaded) alGenSources(1, &source);
        if (!source) return {};
        auto channel = make<AlChannel>(output, Ref<AlSound>(sound), source);
        channel->start(start);
        _channels.push_back(channel);
        return channel;
    }

    void suspend(bool on) override {
        _isSuspended = on;
        _output.load()->suspend(on);
    }

    void poll(double milliseconds) override {
        if (_channels.empty()) return;
        const bool isLost = _output.load()->isLost() && !findDevice(milliseconds);
        const auto channels = _channels;
        for (const auto& channel : channels) {
            // music waits for the next device, where its listener starts it again
            if (isLost && channel->isEndless()) continue;
            if (channel->finished()) guarded([&] { channel->dispatch("complete"); });
        }
        std::erase_if(_channels, [&](const auto& channel) { return channel->fade(milliseconds); });
    }

private:
    /// Looks for another device from time to time.
    bool findDevice(double milliseconds) {
        constexpr double PAUSE = 2000;
        _searching += milliseconds;
        if (_searching < PAUSE) return false;
        _searching = 0;
        std::shared_ptr<Output> found = openOutput();
        if (!found || found->isSilent()) return false;
        if (_isSuspended) found->suspend(true);
        _output = std::move(found);
        return true;
    }

    std::atomic<std::shared_ptr<Output>> _output; ///< decoders read it on their threads
    std::vector<Ref<AlChannel>> _channels;
    double _searching = 0; ///< milliseconds since the last search for a device
    bool _isSuspended = false;
};

}

std::unique_ptr<SoundDevice> makeOpenAlSound() {
    if (auto output = openOutput()) return std::make_unique<AlSoundDevice>(std::move(output));
    logWarning("No sound device found, so the game runs without sound");
    return makeSilentSound();
}

}
