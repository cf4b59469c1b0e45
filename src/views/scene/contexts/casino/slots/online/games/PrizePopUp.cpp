#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "definition/SNSId.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

PrizePopUp::PrizePopUp(std::string table, double win)
    : PopUpCommand(std::move(table)), _win(win), _shown(Qel::scheduler()) {
    useMask = true;
}

void PrizePopUp::write(std::string_view name, const std::string& text) const {
    if (auto* field = find<TextField>(name)) field->setText(text);
}

void PrizePopUp::onOpen() {
    PopUpCommand::onOpen();
    write("winText", "0");
    for (const char* name : {"shareButton", "collectButton"}) part(name).setVisible(false);
    Qel::soundManager().play(SoundName::MONEY_ADD);
    _shown.tween(0, _win, [this](double coins) { write("winText", NumberUtil::toCurrency(std::round(coins))); },
                 {.seconds = NumberUtil::getAddTime(_win), .onComplete = [this] { offerShare(); }});
}

void PrizePopUp::offerShare() {
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    Qel::externalAPI().createSnsShare({.snsId = SNSId::BONUS,
                                       .winString = NumberUtil::toCurrency(_win),
                                       .shareButton = &part("shareButton"),
                                       .collectButton = &part("collectButton"),
                                       .onComplete = [self = WeakRef<PrizePopUp>(this)] {
                                           if (self) self->complete();
                                       }});
}

void PrizePopUp::onClose() {
    _shown.end();
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    PopUpCommand::onClose();
}

}
