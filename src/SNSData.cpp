/*
 * Builds the texts and the picture of a shareable win from a row of the "sns" table. Call setSNS
 * first, as the getters read that row, and setSlot when the text or picture depends on a machine.
 */
#include "SNSData.h"

#include "Qel.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/SNSId.h"
#include "utils/NumberUtil.h"

namespace dunmire {

SNSData::SNSData() = default;
SNSData::~SNSData() = default;

void SNSData::setPlayer(const std::string& uid) {
    // The first sign-in finds _player empty and keeps the tokens taken before it.
    if (!_player.empty() && _player != uid) takenTokens.clear();
    _player = uid;
}

void SNSData::setSlot(Ref<SlotSetting> setting) { _slot = std::move(setting); }
void SNSData::setSNS(int snsId) { _row = Qel::getDataRow("sns", std::to_string(snsId)); }

// Machine 12 has its name under text 5012.
int SNSData::slotId() const { return 5000 + (_slot ? _slot->id() : 0); }

std::string SNSData::picture() const {
    const char* word = id() == SNSId::BONUS     ? "bonus"
                       : id() == SNSId::LUCKY   ? "lucky"
                       : id() == SNSId::JACKPOT ? "jackpot"
                       : id() == SNSId::SCATTER ? "scatter"
                                                : nullptr;
    if (!word) return Qel::getDataRow("sns_picture", std::to_string(id()))["image"].text();
    int machine = _slot ? _slot->id() : 0;
    // With id 203 and machine 12 the key is 3 * 1000 + 12 = 3012. Without such a row the path is
    // built from the word.
    std::string key = std::to_string(id() % 100 * 1000 + machine);
    if (Qel::hasDataRow("sns_picture", key)) return Qel::getDataRow("sns_picture", key)["image"].text();
    return fmt::format("image/sns/{}{}.png", word, machine);
}

std::string SNSData::getTitleString() const {
    return Qel::getStringAndCombine(title(), {NumberUtil::toCurrency(reward())});
}

std::string SNSData::getDescriptionString(const std::string& winString) const {
    const std::string& player = Qel::userData().name;
    if (id() == SNSId::LEVEL_UP) return Qel::getStringAndCombine(description(), {player, winString});
    return Qel::getStringAndCombine(description(),
                                    {player, _slot ? Qel::getString(slotId()) : std::string(), winString});
}

}
