#include "views/scene/contexts/casino/lobby/QuestLobby.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/List.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

namespace dunmire {

void QuestLobby::initializeList(const Value& resultData) {
    Qel::userData().setQuest(resultData); // decides which machines are locked
    BaseLobby::initializeList(resultData);
}

bool QuestLobby::processSlot(SlotSetting& slotSetting, const Value& slotStatus) {
    switch (toInt32(slotStatus["type"])) {
    case SlotSetting::NEW_OPEN: slotSetting.setIsLock(false); return true;
    case SlotSetting::OPEN:
    case SlotSetting::FEATURED:
        // the server opens these machines from the second level on; the lock is always set, because it stays in
        // the table for the next player
        slotSetting.setIsLock(Qel::userData().level == 0 || !isQuestOpen(slotSetting, Qel::userData()));
        return true;
    default: return false;
    }
}

void QuestLobby::slotButton_onTriggered() {
    constexpr int QUEST_MODE = 4;
    if (!isOpen(tileState(*currentSlot(), "quest", Qel::userData()))) {
        // the player must be able to pick the machine again later
        list()->setSelectedIndex(-1);
        return;
    }
    list()->setTouchable(false);
    Qel::gameManager().loadSlot(currentSlot()->id(), QUEST_MODE);
}

void QuestLobby::turnPage(int direction) {
    constexpr float STEP = 320; ///< distance from one machine to the next
    list()->scrollToPosition(list()->horizontalScrollPosition() + STEP * float(direction),
                             list()->verticalScrollPosition(), 0.5);
}

void QuestLobby::list_onScroll() {
    if (list())
        showArrows(list()->horizontalScrollPosition() > 0,
                   list()->horizontalScrollPosition() < list()->maxHorizontalScrollPosition());
}

}
