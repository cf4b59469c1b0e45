#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// What the player has collected of the jackpots' items. Its return button leads back to where he was.
class JackpotCollectionsContext : public Context {};

}
