#pragma once
#include "base/Value.h"
#include "content/Sound.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// How a piece is played: as the place sounds while one plays there, or as the feast that its bonus games and
/// free spins are. Both are made of the same motif.
enum class Dress { everyday, feast };

struct Score {
    double seconds = 0;
    std::vector<Sound::Note> notes;
};

/// The piece that a machine's "music" asks for; see machines/README.md. Fails on what can't be played.
Score compose(const Value& song, Dress dress);

/// The note of its key, as a MIDI note from 57 to 68.
int keyNote(const Value& song);

}
