#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace dunmire::content {

/// Sounds and music, made of few instruments and written as MP3.
class Sound {
public:
    explicit Sound(double seconds);
    double seconds() const { return double(_left.size()) / RATE; }

    enum class Voice {
        bell,  ///< wins and coins
        pluck, ///< harps and guitars
        pad,   ///< soft chords
        bass,  ///< below everything
        organ, ///< gloomy halls
        brass, ///< fanfares
    };
    struct Note {
        double at = 0;     ///< seconds
        double pitch = 60; ///< 60 is the middle C, 1 a semitone
        double length = 0.5;
        double volume = 0.5;
        Voice voice = Voice::bell;
        double pan = 0; ///< -1 left, 1 right
    };
    void add(const Note& note);
    void drum(double at, double pitch, double length, double volume); ///< a falling thump
    void noise(double at, double length, double volume, double brightness,
               double rise = 0); ///< wind, shakers, whooshes
    void slide(double at, double from, double to, double length, double volume);
    /// Soft echoes; a loop wraps them round to its start.
    void hall(double amount, bool loop = false);

    /// Evened to one loudness, so that no sound startles.
    std::string mp3(double loudness = 0.7);
    static constexpr int RATE = 44100;

private:
    void mix(double at, double value, double pan);
    std::vector<float> _left, _right;
    uint32_t _seed = 1;
};

}
