#pragma once
#include "content/Machine.h"

namespace dunmire::content {

/// Writes the sounds that all machines share. Returns the table "sound", including the machines' music.
Value writeSounds(Pack& pack, const std::vector<Machine>& machines);

}
