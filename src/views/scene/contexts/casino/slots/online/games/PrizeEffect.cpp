/*
 * Multiplies a theme's prizes by the machine's bet and writes them on its screen whenever the bet
 * changes, and lays pictures over the reels. Pictures from add() and cover() gather in one list,
 * which removeAll() empties, at the latest when the effect is disposed.
 */
#include "views/scene/contexts/casino/slots/online/games/PrizeEffect.h"

#include "Qel.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

void PrizeEffect::onOpened() {
    DefaultEffect::onOpened();
    shown.on(Qel::eventBus(), SlotEvent::BET_CHANGE, [this](Event&) { showPrizes(); });
}

void PrizeEffect::onDisposed() {
    removeAll();
    DefaultEffect::onDisposed();
}

// A prize of 500 at a bet of 200 is written as the currency text of 100000. A prize whose text the
// screen lacks is skipped.
void PrizeEffect::showPrizes() {
    SlotGame* machine = slotGame();
    if (!machine || !machine->root()) return;
    for (const Prize& prize : prizes()) {
        if (auto* text = machine->root()->child<TextField>(prize.text))
            text->setText(NumberUtil::toCurrency(prize.value * machine->bet()));
    }
}

Value PrizeEffect::payout(std::string_view key) { return Qel::helperSetting().bonusPayout()[key]; }

Ref<DisplayObject> PrizeEffect::add(const std::string& row, Sprite& to) {
    Ref<DisplayObject> picture = Qel::uiManager()->createInstance("ui_slot", row);
    picture->setTouchable(false);
    to.add(picture);
    _added.push_back(picture);
    return picture;
}

Ref<DisplayObject> PrizeEffect::cover(int cell, const std::string& row) {
    Ref<DisplayObject> picture = add(row, *root());
    // Symbol and picture lie in different containers, so the symbol's origin goes through global
    // coordinates. Without a symbol the picture keeps the position it was built with.
    if (DisplayObject* symbol = slotGame()->reelsContext()->getReelSymbol(cell))
        picture->setPosition(root()->globalToLocal(symbol->localToGlobal({0, 0})));
    return picture;
}

void PrizeEffect::removeAll() {
    for (const auto& picture : std::exchange(_added, {})) Qel::uiManager()->disposeInstance(picture);
}

}
