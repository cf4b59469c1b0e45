/*
 * Builds a machine's tile under the "vip" rules. initSlotIcon sets the picture as the tile's icon
 * and covers it with a sign or, through showLock, with the required VIP level. follow() then opens
 * the tile when the player's state allows it; a tap still has to pass the check of coins in onTap.
 */
#include "views/scene/display/renderers/slot/VipSlotButtonItemRenderer.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/UserDataEvent.h"
#include "scene/Text.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

VipSlotButtonItemRenderer::VipSlotButtonItemRenderer() : SlotButtonItemRenderer("vip") {}

void VipSlotButtonItemRenderer::initSlotIcon() {
    constexpr float SIZE = 230;
    SlotSetting* machine = slotSetting();
    if (!machine || !Qel::hasData("ui_lobby")) return;
    if (_slotIcon) {
        _slotIcon->setWidth(SIZE);
        _slotIcon->setHeight(SIZE);
        setIcon(kit::Face::normal, _slotIcon);
        validate(); // adds the picture now, so that the lock lies above it
    }
    const TileState state = this->state();
    if (state == TileState::comingSoon) {
        _isLock = true;
        _lockSprite = decorate("vip_comingSoon");
        if (_slotIcon) _slotIcon->setVisible(false);
    } else if (!isOpen(state)) {
        showLock();
    }
}

void VipSlotButtonItemRenderer::showLock() {
    SlotSetting* machine = slotSetting();
    if (TextField* text = lock("vip_lock", machine->vip_level(), 0xBC7BA3)) {
        // The field must fit its text before its width is used below.
        text->setAutoSize(TextField::AutoSize::horizontal);
        if (DisplayObject* image = text->parent()->child("unlockLevelImage")) {
            // Centres image, gap and text around x 0: widths of 20 and 60 put the image at -42.5
            // and the text at -19.5.
            image->setX(-(text->width() + image->width() + 5) / 2);
            text->setX(image->x() + image->width() + 3);
        }
    }
    follow(UserDataEvent::UPDATE_VIP_LEVEL_UP);
}

void VipSlotButtonItemRenderer::touchHandler(TouchEvent& touch) {
    if (!_isLock && slotSetting()) hover(touch, *this);
}

void VipSlotButtonItemRenderer::onTap() {
    constexpr double ENOUGH = 3'000'000'000;
    SlotSetting* machine = slotSetting();
    if (!machine || _isLock || !isOpen(state())) return;
    const UserData& player = Qel::userData();
    // Exactly 3 billion is enough. Players on trial or with this machine among their unfinished
    // slots are let in with less.
    if (player.coin < ENOUGH && !player.isTrial() && !player.unfinishedSlots.contains(machine->id())) {
        Qel::showMessage("You need 3 billion coins to enter this room.");
        return;
    }
    // Set only after the check, so that a refused player can tap again.
    setTouchable(false);
    Qel::gameManager().loadSlot(machine->id(), machine->mode());
}

const Class& VipSlotButtonItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.slot.VipSlotButtonItemRenderer",
                            &SlotButtonItemRenderer::staticType());
    return type;
}

}
