#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/BarEnds.h"

namespace dunmire {

class BaseSlotGameModule;
class VipSlotGame;

/// The control bar of a VIP room. Its layout decides which widgets it has; they get the room and do the rest
/// themselves.
class VipSlotGameController : public Context {
public:
    explicit VipSlotGameController(VipSlotGame& room);

    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

private:
    std::vector<Ref<BaseSlotGameModule>> modules() const;

    VipSlotGame& _room;
    BarEnds _ends{{"paytableModule"}, {"spinModule"}};
};

}
