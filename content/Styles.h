#pragma once
#include "content/Sound.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// A scale of seven notes, and chord sequences for it.
struct Scale {
    const char* name;
    int steps[7];      ///< semitones above the key's note
    const char* avoid; ///< degrees that melodies do not use
    /// Chord sequences of eight bars, as degrees: for the theme, and for the contrasting phrase.
    std::vector<const char*> theme, contrast;
};

/// An instrument of a band with its position. Volume 0: it does not play.
struct Part {
    Sound::Voice voice;
    double volume = 0;
    int octave = 0; ///< octaves above the middle one
};

/// The instruments of a piece.
struct Band {
    const char* name;
    Part lead, second, chords, pad, bass;
    Sound::Voice drums;
    double drumVolume;
    const char* feast; ///< name of the band for bonus games and free spins
};

/// Metre and rhythm of a piece. A pattern covers one bar, whatever its number of characters.
struct Dance {
    const char* name;
    int eighths;  ///< eighths in a bar
    int beat;     ///< eighths in a beat
    double pace;  ///< beats per minute
    double swing; ///< fraction of a beat that its first half takes
    /// "r" root of the chord, "t" third, "f" fifth, "o" root an octave higher, "-" holds the note.
    const char* bass;
    const char* chords;   ///< "c": the chord is struck
    const char* arpeggio; ///< numbers of the chord's notes, from the lowest; "" for none
    struct Drum {
        int key;
        const char* pattern; ///< "X" loud, "x" medium, "o" soft
    };
    std::vector<Drum> drums;
    const char* feast; ///< name of the dance for bonus games and free spins; its metre is the same
};

/// These functions throw for an unknown name.
const Scale& scale(std::string_view name);
const Band& band(std::string_view name);
const Dance& dance(std::string_view name);

}
