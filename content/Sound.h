#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace dunmire::content {

/// Sounds and music, played by sampled instruments and a few noises of our own, and written as MP3.
class Sound {
public:
    explicit Sound(double seconds);
    double seconds() const { return double(_left.size()) / RATE; }

    /// An instrument by its number in General MIDI, counted from 0.
    struct Voice {
        int program = 0, bank = 0;
        auto operator<=>(const Voice&) const = default;
        static constexpr int DRUMS = 128; ///< the bank of drum kits, where the pitch names the drum
        static const Voice bell;          ///< wins and coins
        static const Voice pluck;         ///< small moves of the house
        static const Voice pad;           ///< soft chords
        static const Voice bass;          ///< below everything
        static const Voice organ;         ///< gloomy halls
        static const Voice brass;         ///< fanfares
        static const Voice drums;         ///< an orchestra's
    };
    struct Note {
        double at = 0;     ///< seconds
        double pitch = 60; ///< 60 is the middle C, 1 a semitone
        double length = 0.5;
        double volume = 0.5;
        Voice voice = Voice::bell;
        double pan = 0;    ///< -1 left, 1 right
        double room = 0.3; ///< how far away it is played, 0 to 1
    };
    void add(const Note& note) { _notes.push_back(note); }
    void transpose(int semitones);                                    ///< all notes so far
    void drum(double at, double pitch, double length, double volume); ///< a falling thump
    void noise(double at, double length, double volume, double brightness,
               double rise = 0); ///< wind, shakers, whooshes
    void slide(double at, double from, double to, double length, double volume);
    /// Soft echoes of the noises; a loop wraps them round to its start. Instruments have a room of their own.
    void hall(double amount, bool loop = false);

    /// A sound evened to one loudness, so that none startles.
    std::string mp3(double loudness = 0.7, bool loop = false);
    /// A piece that goes round without a seam, as loud to the ear as every other.
    std::string music();
    static constexpr int RATE = 44100;

private:
    void mix(double at, double value, double pan);
    void play(bool loop);
    double heardLoudness() const;
    std::string encoded(double gain) const;
    std::vector<float> _left, _right;
    std::vector<Note> _notes;
    uint32_t _seed = 1;
};

inline constexpr Sound::Voice Sound::Voice::bell{8}, Sound::Voice::pluck{46}, Sound::Voice::pad{49},
    Sound::Voice::bass{32}, Sound::Voice::organ{19}, Sound::Voice::brass{61}, Sound::Voice::drums{48, DRUMS};

}
