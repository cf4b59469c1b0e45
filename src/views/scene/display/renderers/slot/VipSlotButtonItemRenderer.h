#pragma once
#include "views/scene/display/renderers/slot/SlotButtonItemRenderer.h"

namespace dunmire {

/// A machine of the VIP hall. It requires a VIP level and a minimum of coins.
class VipSlotButtonItemRenderer : public SlotButtonItemRenderer {
public:
    VipSlotButtonItemRenderer();

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void initSlotIcon() override;
    void onTap() override;
    void touchHandler(TouchEvent& touch) override;

private:
    void showLock();
};

}
