#include "views/scene/contexts/casino/lobby/MainLobby.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/TopBanner.h"

namespace dunmire {

MainLobby::MainLobby(std::vector<std::string> lobbyNameList, Value lobbyData)
    : Context("ui_lobby", "lobby"), _lobbyNameList(std::move(lobbyNameList)), _lobbyData(std::move(lobbyData)) {
    Qel::soundManager().clearCache();
    addContext(ContextName::TOP_BANNER, make<TopBanner>());
}

void MainLobby::onCreated() {
    root()->add<Quad>(960, 580, 0x150726).setY(60);
    float x = 20;
    for (const std::string& hall : _lobbyNameList) {
        float y = 80;
        for (const auto& [id, machine] : _lobbyData[hall].entries()) {
            const int slotId = std::atoi(id.c_str());
            if (slotId == 0) continue;
            auto& button = root()->add<kit::Button>(Qel::getString(5000 + slotId));
            button.setName("slot" + id);
            button.setSkin(kit::Face::normal, make<Quad>(220, 60, 0x3A1766));
            button.setPosition(x, y);
            alive.on(button, SceneEvent::TRIGGERED, [slotId](Event&) { Qel::gameManager().loadSlot(slotId); });
            y += 70;
        }
        x += 235;
    }
}

void MainLobby::onOpened() {
    Qel::soundManager().stop(SoundName::LOADING);
    Qel::soundManager().play("casino_bg");
    Qel::gameManager().setSlotId(0);
    Qel::userData().setIsFirstLogin();
    dispatch("firstWindowCompleted"); // there is none to work through yet
}

}
