#pragma once
#include "content/Sound.h"

namespace dunmire::content::Orchestra {

/// Plays notes on sampled instruments and adds the result to both channels. In a loop, sound after the end is
/// added to the start.
void play(std::vector<Sound::Note> notes, bool loop, std::vector<float>& left, std::vector<float>& right);

}
