#pragma once
#include "base/Value.h"
#include "content/Sound.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// Two arrangements of a machine's music from the same motif: `everyday` during paid spins, `feast` in bonus
/// games and free spins.
enum class Dress { everyday, feast };

struct Score {
    double seconds = 0;
    std::vector<Sound::Note> notes;
};

/// Composes the piece that a machine's "music" describes; see machines/README.md. Throws if the description is
/// invalid.
Score compose(const Value& song, Dress dress);

/// The key's note as a MIDI number, 57 to 68.
int keyNote(const Value& song);

}
