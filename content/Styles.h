#pragma once
#include "content/Sound.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Seven notes of a key, and the chords that belong to it.
struct Scale {
    const char* name;
    int steps[7];      ///< semitones above the key's note
    const char* avoid; ///< degrees that its melodies leave out
    /// Chords of eight bars, by degree: first those of the theme, then those of its contrast.
    std::vector<const char*> theme, contrast;
};

/// An instrument with its place in the room. No volume: it doesn't play.
struct Part {
    Sound::Voice voice;
    double volume = 0;
    int octave = 0; ///< above the middle one
};

/// Who plays.
struct Band {
    const char* name;
    Part lead, second, chords, pad, bass;
    Sound::Voice drums;
    double drumVolume;
    const char* feast; ///< the band of its bonus games and free spins
};

/// What they play: a metre and its steps. A pattern is spread over one bar, however many characters it has.
struct Dance {
    const char* name;
    int eighths;  ///< in a bar
    int beat;     ///< eighths in a beat
    double pace;  ///< beats a minute
    double swing; ///< share of a beat that its first eighth takes
    /// "r" the chord's root, "t" its third, "f" its fifth, "o" the root above, "-" goes on
    const char* bass;
    const char* chords;   ///< "c" strikes the chord
    const char* arpeggio; ///< notes of the chord, counted from below; "" for none
    struct Drum {
        int key;
        const char* pattern; ///< "X" loud, "x" softer, "o" a whisper
    };
    std::vector<Drum> drums;
    const char* feast; ///< the dance of its bonus games and free spins, in the same metre
};

/// Each fails on an unknown name.
const Scale& scale(std::string_view name);
const Band& band(std::string_view name);
const Dance& dance(std::string_view name);

}
