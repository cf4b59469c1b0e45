#pragma once
#include "views/scene/contexts/casino/lobby/BaseLobby.h"

namespace dunmire {

/// The hall of the VIP machines, page by page.
class VipLobby : public BaseLobby {
public:
    VipLobby() : BaseLobby("vip_lobby", "vip") {}

protected:
    void list_onScroll() override;
    void turnPage(int direction) override;
};

}
