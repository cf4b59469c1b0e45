#include "content/Sound.h"

#include <sndfile.h>

#include <cmath>
#include <complex>
#include <numbers>

namespace dunmire::content {

namespace {

constexpr double TAU = 2 * std::numbers::pi;
double frequency(double pitch) { return 440 * std::exp2((pitch - 69) / 12); }

/// Overtones by voice: how high, how loud, how fast they fade.
struct Overtone {
    double ratio, volume, decay;
};
struct Instrument {
    std::vector<Overtone> overtones;
    double attack, release;
    bool sustained;
};

const Instrument& instrument(Sound::Voice voice) {
    static const Instrument all[] = {
        {{{1, 1, 3}, {2.0, 0.5, 5}, {3.01, 0.28, 8}, {5.4, 0.12, 14}}, 0.002, 0.1, false},
        {{{1, 1, 4}, {2, 0.6, 7}, {3, 0.35, 10}, {4, 0.2, 14}, {5, 0.1, 18}}, 0.003, 0.05, false},
        {{{1, 1, 0}, {1.003, 0.8, 0}, {2, 0.35, 0}, {3.002, 0.12, 0}}, 0.35, 0.6, true},
        {{{1, 1, 1.2}, {2, 0.45, 3}, {3, 0.15, 6}}, 0.01, 0.08, false},
        {{{0.5, 0.5, 0}, {1, 1, 0}, {2, 0.6, 0}, {3, 0.3, 0}, {4, 0.25, 0}, {6, 0.1, 0}}, 0.03, 0.15, true},
        {{{1, 1, 0.5}, {2, 0.8, 0.6}, {3, 0.6, 0.8}, {4, 0.4, 1}, {5, 0.25, 1.4}, {6, 0.15, 2}},
         0.03,
         0.1,
         true},
    };
    return all[size_t(voice)];
}

}

Sound::Sound(double seconds) : _left(size_t(seconds * RATE)), _right(_left.size()) {}

void Sound::mix(double at, double value, double pan) {
    auto sample = size_t(at);
    if (at < 0 || sample >= _left.size()) return;
    _left[sample] += float(value * std::min(1.0, 1 - pan));
    _right[sample] += float(value * std::min(1.0, 1 + pan));
}

void Sound::add(const Note& note) {
    const Instrument& sound = instrument(note.voice);
    double hertz = frequency(note.pitch), tail = sound.sustained ? sound.release : 0.8;
    auto samples = size_t((note.length + tail) * RATE);
    // each overtone is a pointer that turns and shrinks a little with every sample; its height is the sound
    std::vector<std::pair<std::complex<double>, std::complex<double>>> pointers;
    for (const Overtone& overtone : sound.overtones) {
        if (hertz * overtone.ratio > RATE * 0.4) continue;
        pointers.emplace_back(
            overtone.volume, std::polar(std::exp(-overtone.decay / RATE), TAU * hertz * overtone.ratio / RATE));
    }
    for (size_t i = 0; i < samples; ++i) {
        double t = double(i) / RATE, value = 0;
        for (auto& [pointer, turn] : pointers) {
            value += pointer.imag();
            pointer = {pointer.real() * turn.real() - pointer.imag() * turn.imag(),
                       pointer.real() * turn.imag() + pointer.imag() * turn.real()};
        }
        double envelope = std::min(1.0, t / sound.attack);
        if (t > note.length) envelope *= std::max(0.0, 1 - (t - note.length) / tail);
        mix(note.at * RATE + double(i), value * envelope * note.volume * 0.4, note.pan);
    }
}

void Sound::drum(double at, double pitch, double length, double volume) {
    double phase = 0;
    for (size_t i = 0; i < size_t(length * RATE); ++i) {
        double t = double(i) / RATE, fade = std::exp(-5 * t / length);
        phase += TAU * frequency(pitch) * (1 + 2 * std::exp(-40 * t)) / RATE;
        mix(at * RATE + double(i), std::sin(phase) * fade * volume, 0);
    }
}

void Sound::noise(double at, double length, double volume, double brightness, double rise) {
    double low = 0, lower = 0;
    for (size_t i = 0; i < size_t(length * RATE); ++i) {
        _seed = _seed * 1664525 + 1013904223;
        double share = double(i) / (length * RATE), white = double(_seed >> 8) / 8388608.0 - 1;
        double open = std::clamp(brightness + rise * share, 0.01, 0.95);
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
            // twice round a loop, so that its start already has the echoes of its end
            for (int round = 0; round < (loop ? 2 : 1); ++round) {
                const std::vector<float> dry = *side;
                const float share = float(fade / (round + 1));
                const size_t wrapped = std::min(distance, size);
                for (size_t i = wrapped; i < size; ++i) (*side)[i] += share * dry[i - wrapped];
                for (size_t i = 0; loop && i < wrapped; ++i) (*side)[i] += share * dry[size - wrapped + i];
            }
        }
    }
}

std::string Sound::mp3(double loudness) {
    float peak = 1e-6f;
    double power = 0;
    for (size_t i = 0; i < _left.size(); ++i) {
        peak = std::max({peak, std::abs(_left[i]), std::abs(_right[i])});
        power += double(_left[i] * _left[i] + _right[i] * _right[i]) / 2;
    }
    double gain =
        std::min(0.22 * loudness / std::sqrt(power / double(_left.size()) + 1e-9), 0.95 / double(peak));

    std::vector<float> frames(_left.size() * 2);
    for (size_t i = 0; i < _left.size(); ++i) {
        frames[2 * i] = float(_left[i] * gain);
        frames[2 * i + 1] = float(_right[i] * gain);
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
    double compression = 0.5;
    sf_command(file, SFC_SET_COMPRESSION_LEVEL, &compression, sizeof(compression));
    sf_writef_float(file, frames.data(), sf_count_t(_left.size()));
    sf_close(file);
    return memory.data;
}

}
