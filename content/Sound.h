#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace dunmire::content {

/// A sound or a piece of music from sampled instruments and generated noise. It is written as MP3.
class Sound {
public:
    explicit Sound(double seconds);
    double seconds() const { return double(_left.size()) / RATE; }

    /// An instrument by its General MIDI number, from 0.
    struct Voice {
        int program = 0, bank = 0;
        auto operator<=>(const Voice&) const = default;
        static constexpr int DRUMS = 128; ///< bank of the drum kits, whose pitches are different drums
        static const Voice bell;          ///< wins and coins
        static const Voice pluck;         ///< buttons and small movements
        static const Voice pad;           ///< soft chords
        static const Voice bass;          ///< lowest voice
        static const Voice organ;         ///< dark halls
        static const Voice brass;         ///< fanfares
        static const Voice drums;         ///< orchestral drums
    };
    struct Note {
        double at = 0;     ///< seconds
        double pitch = 60; ///< MIDI note; 60 is middle C, and 1 is a semitone
        double length = 0.5;
        double volume = 0.5;
        Voice voice = Voice::bell;
        double pan = 0;    ///< -1 left, 1 right
        double room = 0.3; ///< part of reverberation, 0 to 1
    };
    void add(const Note& note) { _notes.push_back(note); }
    void transpose(int semitones);                                    ///< moves all notes so far
    void drum(double at, double pitch, double length, double volume); ///< a drum whose pitch falls
    void noise(double at, double length, double volume, double brightness,
               double rise = 0); ///< noise for wind, shakers and whooshes
    void slide(double at, double from, double to, double length, double volume);
    /// Adds soft echoes to the noises; instruments have reverberation of their own. In a loop the echoes of the
    /// end are added to its start.
    void hall(double amount, bool loop = false);

    /// Encodes a short sound, scaled to the given loudness. Its end is faded out, so that a note that still
    /// sounds there doesn't tick.
    std::string mp3(double loudness = 0.7, bool loop = false);
    /// Encodes a seamless loop of music. All pieces get the same perceived loudness.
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
