/*
 * Builds a hall from the server's answer. processSlot sorts each status into a machine or the
 * featured page, initializeList puts the news tile in front of the machines, and a repeating timer
 * lets the visible jackpots grow. The time noted before the list is built is the zero point of
 * that growth.
 */
#include "views/scene/contexts/casino/lobby/OnlineLobby.h"

#include "Qel.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "kit/controls/List.h"
#include "views/scene/display/renderers/slot/OnlineSlotButtonItemRenderer.h"

namespace dunmire {

bool OnlineLobby::processSlot(SlotSetting& slotSetting, const Value& slotStatus) {
    if (slotStatus.isList()) {
        // A status that is a list describes the news page: 3 and 600 at places 1 and 2 give type 3
        // with 600 seconds left.
        _featured = {.id = slotSetting.id(), .type = toInt32(slotStatus[1]), .seconds = toInt32(slotStatus[2])};
        return false;
    }
    const int type = toInt32(slotStatus["type"]);
    slotSetting.setLobbyType(type);
    if (type == SlotSetting::NEW_OPEN) slotSetting.setIsLock(false);
    if (type == SlotSetting::OPEN || type == SlotSetting::FEATURED) slotSetting.setJpData(slotStatus);
    return true;
}

void OnlineLobby::initializeList(const Value& resultData) {
    _told = Qel::services().milliseconds();
    BaseLobby::initializeList(resultData);
    kit::List* list = this->list();
    if (isDisposed() || !list) return;
    list->dataProvider()->insert(0, "news");
    list->validate();
    if (auto* tile = list->renderer(0)) _news = make<NewsCarousel>(*tile, _featured);
}

void OnlineLobby::onOpened() {
    BaseLobby::onOpened();
    shown.every(1, [this] { raiseJackpots(); });
}

/// Lets the jackpots of the visible machines grow.
void OnlineLobby::raiseJackpots() {
    kit::List* list = this->list();
    if (!list) return;
    const double seconds = (Qel::services().milliseconds() - _told) / 1000;
    const float left = list->horizontalScrollPosition(), right = left + list->width();
    for (int place = 0; place < int(list->dataProvider()->size()); ++place) {
        auto* tile = dynamic_cast<OnlineSlotButtonItemRenderer*>(list->renderer(place));
        // A tile that is only partly in the window counts too: with left at 300, one at x 200 that
        // is 150 wide ends at 350 and grows. It gets the whole time since the answer, not the last
        // step.
        if (tile && tile->x() + tile->width() > left && tile->x() < right) tile->raiseJackpot(seconds);
    }
}

void OnlineLobby::dispose(const Value& args) {
    // Empties the member before ending the carousel, so news() no longer returns it during the
    // rest of the disposal.
    if (auto news = std::exchange(_news, {})) news->end();
    BaseLobby::dispose(args);
}

void OnlineLobby::list_onScroll() {
    const bool hasMore = list() && list()->maxHorizontalScrollPosition() > 0;
    showArrows(hasMore, hasMore);
}

void OnlineLobby::turnPage(int direction) {
    list()->scrollToPosition(list()->horizontalScrollPosition() + list()->pageWidth() * float(direction), 0, 1);
}

}
