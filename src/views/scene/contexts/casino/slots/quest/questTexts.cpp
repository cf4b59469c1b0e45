/*
 * Turns a quest into what the player sees of it: a goal line with progress, and a picture. Wording
 * and picture are both chosen by the quest's type, through a QuestSetting that is looked up anew
 * in each function, so nothing is kept between calls.
 */
#include "views/scene/contexts/casino/slots/quest/questTexts.h"

#include "Qel.h"
#include "datas/QuestData.h"
#include "datas/QuestSetting.h"
#include "definition/MachineNames.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/Assets.h"
#include "utils/NumberUtil.h"

namespace dunmire {

std::string questTexts::amount(double value) {
    return NumberUtil::toCurrency(value, {.dollarSign = "", .useRound = false});
}

std::string questTexts::description(const QuestData& quest) {
    std::string goal = amount(quest.complete());
    // Once the progress has reached the goal the fraction is dropped, so 40 of 40 reads "40".
    if (quest.current() < quest.complete()) goal = amount(quest.current()) + "/" + goal;
    const std::string words =
        Qel::getStringAndCombine(QuestSetting(Qel::services(), quest.questType()).messageId(),
                                 {"<font face='Times New Roman' color='#ffff00'>" + goal + "</font>"});
    return "<font face='Times New Roman' color='#ffffff'>" + words + "</font>";
}

bool questTexts::isOfSymbol(const QuestData& quest) {
    constexpr int SYMBOL = 3;
    return QuestSetting(Qel::services(), quest.questType()).type() == Value(SYMBOL);
}

void questTexts::showIcon(kit::ImageLoader& icon, const QuestData& quest) {
    // The symbol test comes first, so a path in the setting of a symbol quest is not used. With
    // neither a symbol nor a path, the icon keeps what it showed before.
    if (isOfSymbol(quest))
        icon.setSource(Assets::getTexture(names::symbolPicture(quest.item())));
    else if (const std::string path = QuestSetting(Qel::services(), quest.questType()).path(); !path.empty())
        Qel::loadImage(path, Ref(&icon));
}

}
