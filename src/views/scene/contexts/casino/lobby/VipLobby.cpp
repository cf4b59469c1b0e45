/*
 * Turns the hall by whole pages and shows an arrow only where another page follows: of 3 pages,
 * page 0 has one arrow.
 */
#include "views/scene/contexts/casino/lobby/VipLobby.h"

#include "kit/controls/List.h"

namespace dunmire {

void VipLobby::turnPage(int direction) {
    list()->scrollToPage(list()->horizontalPageIndex() + direction, list()->verticalPageIndex(), 0.5);
}

void VipLobby::list_onScroll() {
    if (!list()) return;
    const int page = list()->horizontalPageIndex();
    showArrows(page > 0, page < list()->horizontalPageCount() - 1);
}

}
