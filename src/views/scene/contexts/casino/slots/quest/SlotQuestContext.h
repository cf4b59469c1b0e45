#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// How far the player's quest has come, on a quest machine.
class SlotQuestContext : public Context {};

}
