/*
 * Turns spins and shown wins that count for the player's quest into short effects on the machine's
 * control bar. The constructor's two listeners compare the event with the quest's type, and play()
 * puts the matching effect on the bar and takes it off again at its end.
 */
#include "views/scene/contexts/casino/slots/quest/QuestEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/QuestData.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"
#include "views/scene/effects/quest/BaseQuestEffect.h"

namespace dunmire {

QuestEffect::QuestEffect() : _listening(Qel::scheduler()) {
    auto type = [] {
        const QuestData* quest = Qel::userData().slotQuest();
        return quest ? quest->questType() : 0;
    };
    // The type is asked for at each event and not stored, so a quest that changes while the
    // machine is open is judged by its new type.
    _listening.on(Qel::eventBus(), SlotEvent::SPIN, [this, type](Event&) {
        const auto* machine = dynamic_cast<SlotGame*>(Qel::slotGame());
        if (type() == QuestData::SPINS ||
            (type() == QuestData::SPINS_AT_MAXIMUM && machine && machine->isMaxBet()))
            play(make<SpinQuestEffect>());
    });
    _listening.on(Qel::eventBus(), SlotEvent::SHOW_WIN, [this, type](Event& event) {
        const auto* result = event.data().handle<SpinResult>();
        if (type() == QuestData::WIN_COINS && result && result->win() > 0)
            play(make<WinQuestEffect>(result->win()));
    });
}

QuestEffect::~QuestEffect() = default;

void QuestEffect::play(Ref<BaseQuestEffect> effect) {
    auto* machine = dynamic_cast<SlotGame*>(Qel::slotGame());
    Sprite* bar = machine ? machine->slotGameController().root() : nullptr;
    if (!bar) return;
    _effect = effect;
    bar->add(effect);
    // The listener is added before play(), so that even an effect that completes at once is
    // removed from the bar.
    effect->listen(SceneEvent::COMPLETE,
                   [](Event& event) { static_cast<DisplayObject*>(event.current())->removeFromParent(); });
    effect->play();
}

}
