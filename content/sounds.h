#pragma once
#include "content/Machine.h"

namespace dunmire::content {

/// Writes the sounds that all machines share, and gives the table "sound" with them and the machines' music.
Value writeSounds(Pack& pack, const std::vector<Machine>& machines);

}
