#pragma once
#include "views/scene/contexts/casino/lobby/BaseLobby.h"

namespace dunmire {

/// The road of the quest machines. Each machine opens when the quest of the machine before it has come far
/// enough.
class QuestLobby : public BaseLobby {
public:
    QuestLobby() : BaseLobby("quest_lobby", "quest") {}
    void initializeList(const Value& resultData) override;

protected:
    bool processSlot(SlotSetting& slotSetting, const Value& slotStatus) override;
    void slotButton_onTriggered() override;
    void list_onScroll() override;
    void turnPage(int direction) override;
};

}
