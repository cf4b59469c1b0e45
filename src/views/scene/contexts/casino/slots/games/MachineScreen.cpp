#include "views/scene/contexts/casino/slots/games/MachineScreen.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Scope.h"
#include "datas/SlotSetting.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/events/UIEvent.h"
#include "scene/DisplayObject.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/PaytableContext.h"
#include "views/scene/events/ServiceEvent.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

void MachineScreen::preferSounds(const SlotSetting& machine, bool on) {
    SoundManager& sounds = Qel::soundManager();
    sounds.setRootPath(on ? machine.slotPath() : "");
    for (const char* shared :
         {SoundName::CLICK, SoundName::SPIN, SoundName::STOP, SoundName::WIN, SoundName::YOU_WON,
          SoundName::BIG_WIN, SoundName::BONUS_GAME, SoundName::LUCKY_SPIN, SoundName::JACKPOT,
          SoundName::CHANCE, SoundName::CHANCE_STOP}) {
        const std::string own = machine.name() + "_" + shared;
        if (!on)
            sounds.clearPrefer(shared);
        else if (sounds.hasSound(own))
            sounds.prefer(shared, own);
    }
}

void MachineScreen::lendSounds(const SlotSetting& machine, bool on) {
    SoundManager& sounds = Qel::soundManager();
    for (const auto& [own, shared] : {std::pair(machine.sound_spin(), SoundName::SPIN),
                                      {machine.sound_stop(), SoundName::STOP},
                                      {machine.sound_chance(), SoundName::CHANCE},
                                      {machine.sound_chance_stop(), SoundName::CHANCE_STOP},
                                      {machine.sound_jackpot(), SoundName::JACKPOT}}) {
        if (!on)
            sounds.clearPrefer(own);
        else if (!sounds.hasSound(own))
            sounds.prefer(own, shared);
    }
}

void MachineScreen::playBackgroundSounds(const SlotSetting& machine, Scope& open) {
    SoundManager& sounds = Qel::soundManager();
    for (int number = 1;; ++number) {
        const std::string name = machine.name() + "_background_sound" + std::to_string(number);
        if (!sounds.hasSound(name)) return;
        sounds.play(name);
        open.defer([name] { Qel::soundManager().stop(name); });
    }
}

void MachineScreen::serveForceStop(DisplayObject* area, Scope& open, std::function<void()> stopForce) {
    if (!area) return;
    auto holding = std::make_shared<Scope>(Qel::scheduler());
    open.on(*area, SceneEvent::TOUCH, [holding, stopForce = std::move(stopForce)](Event& event) {
        const auto phase = static_cast<TouchEvent&>(event).phase();
        if (phase == TouchEvent::Phase::began) {
            holding->end();
            holding->on(Qel::eventBus(), SlotEvent::SPIN_RESULT,
                        [rests = holding.get(), stopForce](Event&) { rests->after(0.001, stopForce); });
            stopForce();
        } else if (phase == TouchEvent::Phase::ended || phase == TouchEvent::Phase::left) {
            holding->end();
        }
    });
    open.defer([holding] { holding->end(); });
}

void MachineScreen::showPaytable(SlotSetting& machine) {
    if (!Qel::contextManager().hasContext(ContextName::PAYTABLE))
        Qel::contextManager().addContext(ContextName::PAYTABLE, make<PaytableContext>(machine));
    Qel::contextManager().open(ContextName::PAYTABLE);
}

void MachineScreen::leave(ISlotGame& machine, std::initializer_list<const char*> others) {
    machine.context().listen(UIEvent::DISPOSE_COMPLETED, [next = machine.openNewSlot()](Event&) {
        Qel::soundManager().play(SoundName::LOADING);
        if (next.id)
            Qel::gameManager().loadSlot(next.id, next.mode);
        else
            Qel::gameManager().loadCasinoLobby();
    });
    for (const char* name : others) Qel::contextManager().dispose(name);
    Qel::contextManager().dispose(ContextName::SLOT_GAME);
}

void MachineScreen::awaitSpin(std::function<void(const Value&)> onAnswer) {
    SpinService& service = Qel::conn().spinService();
    auto id = std::make_shared<EventDispatcher::ListenerId>();
    *id = service.listen(ServiceEvent::SPIN_SLOT_RESULT, [id, onAnswer = std::move(onAnswer)](Event& event) {
        event.current()->unlisten(*id);
        const auto& answer = static_cast<ServiceEvent&>(event);
        if (answer.error() == 0) onAnswer(answer.data());
    });
}

void MachineScreen::unload(const SlotSetting& machine) {
    std::vector<std::string> resources{machine.name(), machine.background(), machine.jackpotIconImage()};
    const Value items = machine.jp_items();
    for (size_t i = 0; i < std::min<size_t>(items.size(), 5); ++i)
        resources.push_back(machine.getJackpotCollectionImage(items[i].integer()));
    for (const std::string& resource : resources) {
        if (!resource.empty()) Qel::unload(resource);
    }
}

}
