#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// A new VIP level: what it brings beside what there was. Its data is [old level, new level].
class VipLevelUpPopUp : public PopUpCommand {
public:
    VipLevelUpPopUp();
    VipLevelUpPopUp& setData(const Value& levels);

protected:
    void onOpen() override;
    void onClose() override;

};

}
