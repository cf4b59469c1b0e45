#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// Announces a new VIP level, with its values beside those of the old one. Its data is [old level, new level].
class VipLevelUpPopUp : public PopUpCommand {
public:
    VipLevelUpPopUp();
    VipLevelUpPopUp& setData(const Value& levels);

protected:
    void onOpen() override;
    void onClose() override;
};

}
