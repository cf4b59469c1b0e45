/*
 * Shows a win as a number that runs up from zero, and lets the player share or collect it only
 * after that. onOpen() hides both buttons and starts the count; its end leads to offerShare(),
 * which hands the buttons to the share service, whose completion ends the command through
 * complete().
 */
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

// The base is initialized before _prize, so the table's name is read before the prize is moved
// from.
PrizePopUp::PrizePopUp(Prize prize) : PopUpCommand(prize.table), _prize(std::move(prize)) { useMask = true; }

void PrizePopUp::write(std::string_view name, const std::string& text) const {
    // The prize's group is searched first, so that a field of the same name elsewhere in the
    // layout doesn't take the text. If neither search finds one, nothing is written.
    auto* group = find<Sprite>(_prize.group);
    auto* field = group ? group->child<TextField>(name) : nullptr;
    if (!field) field = find<TextField>(name);
    if (field) field->setText(text);
}

void PrizePopUp::showWin(double coins) const { write(_prize.text, NumberUtil::toCurrency(std::round(coins))); }

void PrizePopUp::onOpen() {
    PopUpCommand::onOpen();
    startActions(root());
    if (!_prize.group.empty()) part(_prize.group).setVisible(true);
    showWin(0);
    for (const char* name : {"shareButton", "collectButton"}) part(name).setVisible(false);
    if (!_prize.sound.empty()) Qel::soundManager().play(_prize.sound);
    Qel::soundManager().play(SoundName::MONEY_ADD);
    shown.tween(0, _prize.win, [this](double coins) { showWin(coins); },
                {.seconds = NumberUtil::getAddTime(_prize.win), .onComplete = [this] { offerShare(); }});
}

void PrizePopUp::offerShare() {
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    // The callback holds a weak reference, because the answer may come when the popup no longer
    // exists.
    Qel::externalAPI().createSnsShare({.snsId = _prize.snsId,
                                       .winString = NumberUtil::toCurrency(_prize.win),
                                       .shareButton = &part("shareButton"),
                                       .collectButton = &part("collectButton"),
                                       .onComplete = [self = WeakRef<PrizePopUp>(this)] {
                                           if (self) self->complete();
                                       }});
    onCounted();
}

void PrizePopUp::onClose() {
    // The popup may close during the count, before offerShare() has stopped this sound.
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    PopUpCommand::onClose();
}
}
