#pragma once
#include "content/Sound.h"

namespace dunmire::content::Orchestra {

/// Plays notes on sampled instruments and adds them to both sides. What rings on after the end of a loop is
/// heard at its start.
void play(std::vector<Sound::Note> notes, bool loop, std::vector<float>& left, std::vector<float>& right);

}
