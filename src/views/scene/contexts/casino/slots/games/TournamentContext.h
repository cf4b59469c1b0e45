#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// The tournament that runs beside the reels of an online machine.
class TournamentContext : public Context {};

}
