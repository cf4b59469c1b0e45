/*
 * Shows the old and the new level side by side, with their VIP values. The fade-in and the close
 * button's listener belong to the scope "shown", while the logo is started in onOpen() and has to
 * be stopped in onClose().
 */
#include "views/scene/popups/VipLevelUpPopUp.h"

#include "Qel.h"
#include "scene/Filter.h"
#include "views/scene/contexts/menu/VipValues.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

VipLevelUpPopUp::VipLevelUpPopUp() : PopUpCommand("ui_pop_common", "vip_levelup_pop_ui") {}

VipLevelUpPopUp& VipLevelUpPopUp::setData(const Value& levels) {
    setArgs(levels);
    return *this;
}

void VipLevelUpPopUp::onOpen() {
    PopUpCommand::onOpen();
    startVipLogo(root());
    root()->setAlpha(0);
    shown.tween(root(), {{"alpha", 1}}, {.seconds = 0.3});
    const auto* columns = find<Sprite>("listSprite");
    const std::pair<const char*, const char*> places[] = {{"levelText_original", "oldValue"},
                                                          {"levelText", "nowValue"}};
    // The index joins places and args: 0 is the old level with "oldValue", 1 the new one with
    // "nowValue". A layout without these columns still gets its two level texts.
    for (size_t i = 0; i < 2; ++i) {
        const auto& [text, column] = places[i];
        DisplayObjectUtil::setText(root(), text, std::to_string(args[i].integer()));
        DisplayObjectUtil::setFilter(find<DisplayObject>(text), make<GlowFilter>(0x000000, 1.f, 0.5f, 0.4f));
        if (auto* values = columns ? columns->child<Sprite>(column) : nullptr)
            showVipValues(*values, args[i].integer());
    }
    shown.on(part("closeButton"), SceneEvent::TRIGGERED, [this](Event&) { complete(); });
}

void VipLevelUpPopUp::onClose() { stopVipLogo(root()); }
}
