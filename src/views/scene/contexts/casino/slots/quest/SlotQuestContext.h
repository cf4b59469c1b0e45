#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class ParticleSystem;
class SpinResult;

/// The panel beside the reels of a quest machine: the progress of the player's quest, and the quest symbols for
/// the next treasure of the machine's collection. A full set is exchanged automatically.
class SlotQuestContext : public Context {
public:
    SlotQuestContext();
    ~SlotQuestContext() override;
    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

    // the numbers on the screen, which count up to the real ones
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
    Scope::Id _counting = 0, _collecting = 0; ///< _counting is also the pause before the sparks end

    int _jpId = 0, _jpComplete = 0; ///< the next treasure, and its price in quest symbols
    bool _isExchanging = false;     ///< an exchange runs, or its popup is still open
};

}
