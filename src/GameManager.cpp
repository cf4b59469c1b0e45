#include "GameManager.h"

#include "Qel.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"

namespace dunmire {

const std::vector<std::string> GameManager::GAME_FONTS = {"hobostd",
                                                          "button_font",
                                                          "verdanaFont",
                                                          "coin_font",
                                                          "charlemagne_std",
                                                          "charlemagne_std_72",
                                                          "charlemagne_std_72_bold",
                                                          "new_verdana",
                                                          "cambria",
                                                          "trade_winds",
                                                          "time_new_roman",
                                                          "ui_common::coinFont",
                                                          "font_calibri(all)"};

GameManager::GameManager() = default;
GameManager::~GameManager() = default;

std::string GameManager::getSlotMode() const {
    for (const char* mode : {"online", "quest", "vip", "classic"}) {
        if (Qel::services().slots().isType(_slotId, mode)) return mode;
    }
    return "lobby";
}

}
