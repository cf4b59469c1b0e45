/*
 * Plays sounds without an output device: time passes only as poll() is given milliseconds.
 * decode() turns a file into a sound, play() gives it a channel, and poll() advances the channels
 * and dispatches "complete" for those that reach their end. With a recording, poll() first mixes
 * the same stretch of time into a float WAV file. Samples are kept only in that case; otherwise a
 * sound is just its length.
 */
#include "base/Guard.h"
#include "base/Scheduler.h"
#include "platform/SoundFile.h"
#include "platform/parts.h"

#include <sndfile.h>

namespace dunmire {

namespace {

class SilentSound : public SoundBuffer {
public:
    SilentSound(double milliseconds, Samples samples)
        : _milliseconds(milliseconds), _samples(std::move(samples)) {}
    double milliseconds() const override { return _milliseconds; }
    const Samples& samples() const { return _samples; } ///< empty if nothing is recorded

private:
    double _milliseconds;
    Samples _samples;
};

class SilentChannel : public SoundChannel {
public:
    // The end counts from the sound's beginning, not from the start position: 2000 ms played 3
    // times from 500 ends at 6000, after 5500 ms of polling. A sound that repeats forever has an
    // infinite end, which advance() never reaches.
    SilentChannel(Ref<SilentSound> sound, const SoundStart& start)
        : _sound(std::move(sound)), _length(_sound->milliseconds()), _played(start.position),
          _end(start.repeats == Scheduler::FOREVER ? std::numeric_limits<double>::infinity()
                                                   : _length * start.repeats) {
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

    /// Adds the next moment of this sound to the frames, which have two channels.
    void mix(std::vector<float>& frames, int rate) const {
        const Samples& samples = _sound->samples();
        for (size_t i = 0; _playing && i < frames.size(); ++i) {
            // _played is still the start of the stretch being mixed; i / 2 is the output frame and
            // i % 2 its side.
            const double now = _played + 1000.0 * double(i / 2) / rate;
            if (now >= _end) break;
            // The 0.01 makes up for rounding: at equal rates, a frame computed as 2.9999999 must
            // become 3, not 2. fmod starts each repeat at frame 0 again.
            const auto frame = size_t(std::fmod(now, _length) * samples.rate / 1000 + 0.01);
            const size_t at = std::min(frame, samples.frames() - 1) * size_t(samples.channels);
            frames[i] += float(_volume * samples.values[at + (samples.channels == 2 ? i % 2 : 0)] / 32768);
        }
    }

private:
    // Declaration order matters: the constructor reads _sound to set _length, and _length to set
    // _end.
    Ref<SilentSound> _sound;
    double _length, _played, _end, _volume = 1;
    bool _playing = true;
};

/// A sound file that grows with the time of poll().
class Recording {
public:
    explicit Recording(const std::string& file) {
        SF_INFO info{};
        info.samplerate = RATE;
        info.channels = 2;
        info.format = SF_FORMAT_WAV | SF_FORMAT_FLOAT; // so that loud moments are not cut off
        _file = {sf_open(file.c_str(), SFM_WRITE, &info), sf_close};
        if (!_file) throw std::runtime_error("can't write " + file);
    }
    void add(const std::vector<Ref<SilentChannel>>& channels, double milliseconds) {
        // The fraction of a frame is carried over, so that the file keeps pace with the time:
        // polls of 16 ms are 705.6 frames each, so the first writes 705 and the second 706.
        _due += milliseconds * RATE / 1000;
        std::vector<float> frames(2 * size_t(_due));
        _due -= std::floor(_due);
        for (const auto& channel : channels) channel->mix(frames, RATE);
        sf_writef_float(_file.get(), frames.data(), sf_count_t(frames.size() / 2));
    }

private:
    static constexpr int RATE = 44100;
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> _file{nullptr, sf_close};
    double _due = 0; ///< frames, with the fraction that the last poll() has left
};

/// Plays sounds without output; their time advances with poll().
class SilentSoundDevice : public SoundDevice {
public:
    explicit SilentSoundDevice(const std::string& recording) {
        if (!recording.empty()) _recording.emplace(recording);
    }
    ~SilentSoundDevice() override {
        for (auto& channel : _channels) channel->stop();
    }
    Result<Ref<SoundBuffer>> decode(std::span<const std::byte> file) override {
        auto samples = decodeSound(file);
        if (!samples) return Error{samples.error()};
        // Read before the samples are moved away below.
        const double length = samples->milliseconds();
        return Ref<SoundBuffer>(make<SilentSound>(length, _recording ? *std::move(samples) : Samples{}));
    }
    Ref<SoundChannel> play(SoundBuffer& sound, const SoundStart& start) override {
        // Channels stopped since the last poll() would otherwise still count towards the limit.
        std::erase_if(_channels, [](const auto& channel) { return !channel->playing(); });
        if (_channels.size() >= MOST_CHANNELS) return {};
        _channels.push_back(make<SilentChannel>(Ref(&static_cast<SilentSound&>(sound)), start));
        return _channels.back();
    }
    void suspend(bool on) override { _suspended = on; }
    void poll(double milliseconds) override {
        // A copy, because a handler of "complete" may call play(), which changes _channels. While
        // suspended the list is empty, so the sounds stand still and a recording gets silence.
        const auto channels = _suspended ? std::vector<Ref<SilentChannel>>() : _channels;
        // Must come before advance(), which moves the channels past the stretch to be mixed.
        if (_recording) _recording->add(channels, milliseconds);
        for (const auto& channel : channels) {
            if (channel->advance(milliseconds)) guarded([&] { channel->dispatch("complete"); });
        }
        std::erase_if(_channels, [](const auto& channel) { return !channel->playing(); });
    }

private:
    std::optional<Recording> _recording;
    std::vector<Ref<SilentChannel>> _channels;
    bool _suspended = false;
};

}

std::unique_ptr<SoundDevice> makeSilentSound(const std::string& recording) {
    return std::make_unique<SilentSoundDevice>(recording);
}

}
