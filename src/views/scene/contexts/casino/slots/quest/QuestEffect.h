#pragma once
#include "base/Object.h"

namespace dunmire {

class SlotSetting;

/// Shows on the machine what a spin has done for the player's quest. Listens from its making on.
class QuestEffect : public Object {
public:
    explicit QuestEffect(SlotSetting& /*setting*/) {}
    void removeEventListeners() {}
};

}
