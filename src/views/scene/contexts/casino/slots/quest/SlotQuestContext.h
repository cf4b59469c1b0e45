#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class ParticleSystem;
class SpinResult;

/// How far the player's quest has come, beside the reels of a quest machine, and how many quest symbols he has
/// for the next treasure of the machine's collection. A full set is exchanged by itself.
class SlotQuestContext : public Context {
public:
    SlotQuestContext();
    ~SlotQuestContext() override;
    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

    // what is shown; they count up to what is
    double current() const { return _current; }
    void setCurrent(double value);
    double reward() const { return _reward; }
    void setReward(double value);
    double jpProgress() const { return _symbols; }
    void setJpProgress(double value);

private:
    // --- the quest
    void setInfo();
    void updateQuestData(SpinResult& result);
    void updateUI();
    ParticleSystem* sparks() const;

    // --- the collection
    void updateTargetJackpotCollection();
    void onUpdateJackpotSymbol();
    void exchange();

    void info_onTouch(Event& event);

    int _questIndex = 0;
    double _complete = 0, _current = 0, _reward = 0, _symbols = 0;
    Scope::Id _counting = 0, _collecting = 0; ///< the first is also the pause before the sparks go out

    int _jpId = 0, _jpComplete = 0; ///< the next treasure, and what it costs
    bool _isExchanging = false;     ///< until the player has seen what he got
};

}
