#include "content/Music.h"

#include "content/Sound.h"

namespace dunmire::content {

std::string composed(const Value& song, uint32_t seed) {
    // sixteen bars on four chords; the machine gives key, pace and scale
    double key = song.get<double>("key", 45), beat = 60 / song.get<double>("pace", 96);
    bool minor = song.get<std::string>("mood", "dark") == "dark";
    const int dark[4][3] = {{0, 3, 7}, {-4, 0, 3}, {3, 7, 10}, {-2, 2, 5}};
    const int bright[4][3] = {{0, 4, 7}, {-3, 0, 4}, {5, 9, 12}, {7, 11, 14}};
    Sound sound(16 * 4 * beat);
    for (int bar = 0; bar < 16; ++bar) {
        const int* chord = minor ? dark[bar % 4] : bright[bar % 4];
        double at = bar * 4 * beat;
        for (int i = 0; i < 3; ++i) {
            sound.add({.at = at,
                       .pitch = key + 12 + chord[i],
                       .length = 4 * beat,
                       .volume = 0.18,
                       .voice = minor ? Sound::Voice::organ : Sound::Voice::pad,
                       .pan = (i - 1) * 0.4});
        }
        for (int step = 0; step < 4; ++step) {
            sound.add({.at = at + step * beat,
                       .pitch = key - 12 + chord[0] + (step == 3 ? 7 : 0),
                       .length = beat * 0.8,
                       .volume = 0.5,
                       .voice = Sound::Voice::bass});
            if (step % 2 == 0) sound.drum(at + step * beat, 36, 0.25, 0.35);
            sound.noise(at + (step + 0.5) * beat, 0.08, 0.12, 0.9);
        }
        for (int step = 0; step < 8; ++step) {
            seed = seed * 1664525 + 1013904223;
            if (bar < 4 || (seed >> 28) < 5) continue;
            double pitch = key + 24 + chord[(seed >> 16) % 3] + ((seed >> 20) % 3 == 0 ? 12 : 0);
            sound.add({.at = at + step * beat / 2,
                       .pitch = pitch,
                       .length = beat * 0.6,
                       .volume = 0.22,
                       .voice = Sound::Voice::pluck,
                       .pan = step % 2 ? 0.35 : -0.35});
        }
    }
    sound.hall(0.45, true);
    return sound.mp3(0.45);
}

}
