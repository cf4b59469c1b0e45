#pragma once
#include "base/Scope.h"

namespace dunmire {

class BaseQuestEffect;

/// Shows on the machine's control bar what a spin has done for the player's quest. The constructor starts it.
class QuestEffect : public Object {
public:
    QuestEffect();
    ~QuestEffect() override;
    void removeEventListeners() { _listening.end(); }

private:
    void play(Ref<BaseQuestEffect> effect);

    Ref<BaseQuestEffect> _effect; ///< the last effect
    Scope _listening;
};

}
