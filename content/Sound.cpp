/*
 * Builds a stereo sound in memory and encodes it as MP3. `drum`, `noise` and `slide` add their
 * samples to the two channels at once, while notes are only collected and wait until `mp3` or
 * `music` hands them to the orchestra through `play`. Therefore `hall` echoes just what has been
 * mixed before it is called, and `transpose` moves only waiting notes. Both ways of encoding
 * measure the finished channels, derive a gain from that and leave the rest to `encoded`.
 */
#include "content/Sound.h"

#include "content/Orchestra.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

namespace dunmire::content {

namespace {

constexpr double TAU = 2 * std::numbers::pi;
// Pitch 69 gives 440 Hz, and 12 semitones more double it: 81 gives 880 Hz.
double frequency(double pitch) { return 440 * std::exp2((pitch - 69) / 12); }

/// A filter of second order: each result depends on the last two samples and the last two results.
struct Filter {
    double in[3], out[2];
    double first = 0, second = 0;
    double operator()(double value) {
        const double result = in[0] * value + first;
        // This needs `second` from the previous sample, so it must come before the line that
        // replaces it.
        first = in[1] * value - out[0] * result + second;
        second = in[2] * value - out[1] * result;
        return result;
    }
};

}

Sound::Sound(double seconds) : _left(size_t(seconds * RATE)), _right(_left.size()) {}

// Takes `at` in samples, not seconds. What lies outside the sound is dropped, so a drum near the
// end is simply cut. Panning only lowers the far side: 0.3 gives 0.7 on the left and 1 on the
// right.
void Sound::mix(double at, double value, double pan) {
    auto sample = size_t(at);
    if (at < 0 || sample >= _left.size()) return;
    _left[sample] += float(value * std::min(1.0, 1 - pan));
    _right[sample] += float(value * std::min(1.0, 1 + pan));
}

void Sound::drum(double at, double pitch, double length, double volume) {
    double phase = 0;
    for (size_t i = 0; i < size_t(length * RATE); ++i) {
        double t = double(i) / RATE, fade = std::exp(-5 * t / length);
        // The frequency starts at three times its final value and is down to about 1.27 times
        // after 0.05 seconds. Because it changes, the phase must be summed up step by step.
        phase += TAU * frequency(pitch) * (1 + 2 * std::exp(-40 * t)) / RATE;
        mix(at * RATE + double(i), std::sin(phase) * fade * volume, 0);
    }
}

void Sound::noise(double at, double length, double volume, double brightness, double rise) {
    double low = 0, lower = 0;
    for (size_t i = 0; i < size_t(length * RATE); ++i) {
        // The seed wraps at 32 bits and is carried on to the next call, so two noises in a sound
        // differ, yet the same calls on a new sound repeat exactly. Its upper 24 bits become a
        // value from -1 to just below 1.
        _seed = _seed * 1664525 + 1013904223;
        double share = double(i) / (length * RATE), white = double(_seed >> 8) / 8388608.0 - 1;
        double open = std::clamp(brightness + rise * share, 0.01, 0.95);
        // A larger `open` lets more high frequencies through. Subtracting the slower `lower` takes
        // away the deepest ones.
        low += open * (white - low);
        lower += open * 0.2 * (low - lower);
        double envelope = std::min(1.0, share * 12) * std::pow(1 - share, 1.5);
        mix(at * RATE + double(i), (low - lower) * envelope * volume, std::sin(share * 3) * 0.3);
    }
}

void Sound::slide(double at, double from, double to, double length, double volume) {
    double phase = 0;
    for (size_t i = 0; i < size_t(length * RATE); ++i) {
        double share = double(i) / (length * RATE);
        phase += TAU * frequency(from + (to - from) * share) / RATE;
        double envelope = std::min(1.0, share * 20) * (1 - share);
        mix(at * RATE + double(i), (std::sin(phase) + 0.3 * std::sin(2 * phase)) * envelope * volume, 0);
    }
}

void Sound::hall(double amount, bool loop) {
    for (auto* side : {&_left, &_right}) {
        size_t size = side->size();
        for (double delay : {0.031, 0.047, 0.071, 0.113, 0.179}) {
            auto distance = size_t((delay + (side == &_right ? 0.004 : 0)) * RATE);
            double fade = amount * (0.5 - delay * 1.6);
            // a loop is processed twice, so that its start contains the echoes of its end
            for (int round = 0; round < (loop ? 2 : 1); ++round) {
                // The copy keeps a delay from echoing its own echoes within a round. Later delays
                // do repeat the echoes of earlier ones.
                const std::vector<float> dry = *side;
                const float share = float(fade / (round + 1));
                const size_t wrapped = std::min(distance, size);
                for (size_t i = wrapped; i < size; ++i) (*side)[i] += share * dry[i - wrapped];
                for (size_t i = 0; loop && i < wrapped; ++i) (*side)[i] += share * dry[size - wrapped + i];
            }
        }
    }
}

void Sound::transpose(int semitones) {
    for (Note& note : _notes)
        if (note.voice.bank != Voice::DRUMS) note.pitch += semitones;
}

// Empties the list of notes, so encoding again doesn't play them twice.
void Sound::play(bool loop) {
    if (_notes.empty()) return;
    Orchestra::play(std::exchange(_notes, {}), loop, _left, _right);
}

std::string Sound::mp3(double loudness, bool loop) {
    play(loop);
    constexpr size_t FADE = RATE / 50;
    for (size_t i = 0; !loop && i < std::min(FADE, _left.size()); ++i) {
        // Counts from the end backwards: the last sample becomes 0, and the volume is full again
        // 882 samples (20 ms) before it.
        const float share = float(i) / FADE;
        *(_left.rbegin() + long(i)) *= share;
        *(_right.rbegin() + long(i)) *= share;
    }
    double power = 0;
    for (size_t i = 0; i < _left.size(); ++i) power += double(_left[i] * _left[i] + _right[i] * _right[i]) / 2;
    // Scales the root mean square to 0.22 * `loudness`; the tiny addend avoids a division by zero
    // in silence.
    return encoded(0.22 * loudness / std::sqrt(power / double(_left.size()) + 1e-9));
}

std::string Sound::music() {
    constexpr double LOUDNESS = -20;
    play(true);
    // A piece measured at -14 decibels gets -6 decibels, a factor of about 0.5.
    return encoded(std::pow(10, (LOUDNESS - heardLoudness()) / 20));
}

/// Loudness in decibels according to ITU-R BS.1770: low frequencies count less, and silent parts are ignored.
double Sound::heardLoudness() const {
    constexpr size_t STEP = RATE / 10, BLOCK = 4; // blocks of 0.4 seconds; a new one starts every 0.1 seconds
    std::vector<double> steps(_left.size() / STEP + 1);
    for (const auto* side : {&_left, &_right}) {
        // The filters remember past samples, so each channel needs new ones. Such coefficients
        // hold for one sampling rate and must change with `RATE`.
        Filter shelf{{1.5308412300503478, -2.6509799951547297, 1.1690790799215869},
                     {-1.6636551132560204, 0.7125954280732254}};
        Filter high{{1, -2, 1}, {-1.9891696736297957, 0.9891990357870394}};
        for (size_t i = 0; i < side->size(); ++i) {
            const double value = high(shelf(double((*side)[i])));
            steps[i / STEP] += value * value / STEP;
        }
    }
    std::vector<double> blocks;
    // The last step is left out, as it is incomplete or empty. One second has 11 steps and gives 7
    // blocks; below 0.4 seconds there are none, and the result is about -120.7.
    for (size_t i = 0; i + BLOCK < steps.size(); ++i)
        blocks.push_back(std::accumulate(&steps[i], &steps[i] + BLOCK, 0.0) / BLOCK);
    auto decibels = [](double power) { return 10 * std::log10(power + 1e-12) - 0.691; };
    auto meanAbove = [&](double gate) {
        double sum = 0, count = 1e-9;
        for (double power : blocks) {
            if (decibels(power) < gate) continue;
            sum += power;
            ++count;
        }
        return decibels(sum / count);
    };
    // The inner mean skips blocks below -70 decibels. If it is -18, the outer one counts just
    // blocks from -28 up.
    return meanAbove(meanAbove(-70) - 10);
}

std::string Sound::encoded(double gain) const {
    // soft clipping of samples beyond the maximum
    auto bent = [gain](float value) {
        // Up to 0.6 nothing changes; above, the curve bends without a kink towards 0.88, so 1.0
        // becomes about 0.85.
        constexpr double STRAIGHT = 0.6, MOST = 0.88;
        const double height = std::abs(double(value) * gain), over = height - STRAIGHT, room = MOST - STRAIGHT;
        return float(std::copysign(over > 0 ? STRAIGHT + room * std::tanh(over / room) : height, value));
    };
    std::vector<float> frames(_left.size() * 2);
    for (size_t i = 0; i < _left.size(); ++i) {
        frames[2 * i] = bent(_left[i]);
        frames[2 * i + 1] = bent(_right[i]);
    }
    struct Memory {
        std::string data;
        sf_count_t position = 0;
    } memory;
    SF_VIRTUAL_IO io{};
    io.get_filelen = [](void* user) { return sf_count_t(static_cast<Memory*>(user)->data.size()); };
    io.seek = [](sf_count_t offset, int whence, void* user) {
        auto& file = *static_cast<Memory*>(user);
        sf_count_t from = whence == SEEK_CUR   ? file.position
                          : whence == SEEK_END ? sf_count_t(file.data.size())
                                               : 0;
        return file.position = from + offset;
    };
    io.read = [](void*, sf_count_t, void*) { return sf_count_t(0); };
    io.tell = [](void* user) { return static_cast<Memory*>(user)->position; };
    io.write = [](const void* bytes, sf_count_t count, void* user) {
        auto& file = *static_cast<Memory*>(user);
        // After a seek backwards, bytes are overwritten in place; the data grows only when a write
        // passes its end.
        if (file.data.size() < size_t(file.position + count)) file.data.resize(size_t(file.position + count));
        std::copy_n(static_cast<const char*>(bytes), count, file.data.begin() + file.position);
        file.position += count;
        return count;
    };
    SF_INFO info{};
    info.samplerate = RATE;
    info.channels = 2;
    info.format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    SNDFILE* file = sf_open_virtual(&io, SFM_WRITE, &info, &memory);
    if (!file) return {};
    int mode = SF_BITRATE_MODE_VARIABLE;
    sf_command(file, SFC_SET_BITRATE_MODE, &mode, sizeof(mode));
    double compression = 0.75;
    sf_command(file, SFC_SET_COMPRESSION_LEVEL, &compression, sizeof(compression));
    sf_writef_float(file, frames.data(), sf_count_t(_left.size()));
    // Closing writes what the encoder still holds, so `memory.data` is complete only after it.
    sf_close(file);
    return memory.data;
}

}
