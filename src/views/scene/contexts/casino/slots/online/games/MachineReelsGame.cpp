/*
 * Runs spins of a bonus game on the machine's own reels by sending the machine's spin and stop
 * events over the event bus, then waiting until the reels report that they rest. Between opening
 * and closing, the machine's controls are hidden and each "change" event of the reels passes its
 * symbol to dress(), which tints it by isBright(). Pictures laid over cells go into the machine's
 * foreground, placed by the bounds of the symbols below. The machine may be null, so the methods
 * that reach for it check first.
 */
#include "views/scene/contexts/casino/slots/online/games/MachineReelsGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

namespace dunmire {

void MachineReelsGame::onOpened() {
    if (SlotGame* its = machine()) {
        its->slotGameController().hideUI();
        its->reelsContext()->enableChangeEvent(true);
        shown.on(*its->reelsContext(), "change", [this](Event& event) {
            const Value& step = event.data();
            if (auto* symbol = step["symbol"].handle<DisplayObject>())
                dress(*symbol, step.get<int>("symbolId"), step);
        });
    }
    // The "change" listener is in place before the base class opens, so symbols that enter a reel
    // during that call are dressed too.
    ScriptedGame::onOpened();
}

void MachineReelsGame::onClosed() {
    ScriptedGame::onClosed();
    SlotGame* its = machine();
    if (!its) return;
    its->reelsContext()->enableChangeEvent(false);
    // dress() may have left symbols dark; white is the color it gives to bright ones.
    its->reelsContext()->setReelColor(0xFFFFFF);
    its->slotGameController().showUI();
}

void MachineReelsGame::dress(DisplayObject& symbol, int id, const Value&) {
    auto* clip = dynamic_cast<Clip*>(&symbol);
    if (!clip) {
        // The clip is either the symbol itself or the first child of a sprite. Symbols built
        // otherwise keep their color.
        auto* container = dynamic_cast<Sprite*>(&symbol);
        clip = container ? dynamic_cast<Clip*>(container->child(size_t(0))) : nullptr;
    }
    // Both cases set a color, so a clip darkened for one id becomes bright again when it is
    // dressed for another.
    if (clip) clip->setColor(isBright(id) ? 0xFFFFFF : 0x333333);
}

Script MachineReelsGame::spin(std::vector<int> window) {
    EventDispatcher& bus = Qel::eventBus();
    // The flag is shared because the timer below can outlive this coroutine. Each spin has its own
    // flag, so a late timer of one spin can't end the next.
    auto isResting = std::make_shared<bool>(false);
    const auto landed =
        bus.listen(SlotEvent::STOP_REEL_COMPLETE, [](Event&) { Qel::soundManager().play(SoundName::STOP); });
    const auto rested = bus.listen(SlotEvent::ALL_REEL_COMPLETE, [isResting](Event&) { *isResting = true; });
    // removes the listeners even if the game closes during the spin
    struct End {
        std::function<void()> call;
        ~End() { call(); }
    } end{[&bus, landed, rested] {
        bus.unlisten(landed);
        bus.unlisten(rested);
    }};
    bus.dispatch(SlotEvent::SPIN, result()->totalBet());
    co_await seconds(0.01);
    const Value cells = Value::list(std::vector<Value>(window.begin(), window.end()));
    // Every reel gets the whole window and its own index. The delays are 4, 9, 14, 19 and 24, so
    // reel 0 has the shortest.
    for (int reel = 0; reel < 5; ++reel) {
        bus.dispatch(SlotEvent::SOTP_REEL,
                     Value::object({{"index", reel}, {"result", cells}, {"delay", 4 + 5 * reel}}));
    }
    // The reels take 3 seconds. If another event has changed a reel's stop, go on after 12, so that the player
    // gets the win.
    shown.after(12, [isResting] { *isResting = true; });
    while (!*isResting) co_await nextFrame();
}

Rect MachineReelsGame::placeOf(int cell, const DisplayObject& space) const {
    const DisplayObject* symbol = machine() ? machine()->reelsContext()->getReelSymbol(cell) : nullptr;
    return symbol ? symbol->bounds(&space) : Rect{};
}

Ref<DisplayObject> MachineReelsGame::cover(int cell, const std::string& row, double seconds) {
    Ref<DisplayObject> picture = Qel::uiManager()->createInstance("ui_slot", row);
    picture->setTouchable(false);
    // Registered before the early return, so that the caller gets a picture the game keeps track
    // of even if there is no foreground to show it on.
    keep(picture);
    Context* foreground = machine() ? machine()->foreground() : nullptr;
    if (!foreground || !foreground->root()) return picture;
    const Rect place = placeOf(cell, *foreground->root());
    picture->setPosition(place.x, place.y);
    foreground->root()->add(picture);
    Qel::uiManager()->startActionBuilder(*picture, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
    if (seconds > 0) shown.after(seconds, [picture] { Qel::uiManager()->disposeInstance(picture); });
    return picture;
}

}
