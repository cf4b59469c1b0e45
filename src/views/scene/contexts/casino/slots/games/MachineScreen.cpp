/*
 * Carries a machine's screen from opening to disposal. open() claims the back key, and exitSlot()
 * starts the way out: it restores key and sounds, disposes of the machine's screens and, once this
 * one reports its disposal as completed, loads the next machine or the lobby. dispose() can also
 * run without exitSlot(), so it repeats the restoring, lets the derived screen settle its round
 * through settle(), and takes leave of the server. _isLeft marks the time after exitSlot(), when
 * neither bets nor the pay table are allowed any more.
 */
#include "views/scene/contexts/casino/slots/games/MachineScreen.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/events/UIEvent.h"
#include "scene/Sprite.h"
#include "scene/Text.h"
#include "services/QuestManager.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/PaytableContext.h"
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

MachineScreen::MachineScreen(std::string table, std::string key)
    : Context(std::move(table), std::move(key)), _setting(Qel::gameManager().slotSetting()) {}

MachineScreen::~MachineScreen() = default;

/// The back key closes the pay table, or leads to the lobby as the top bar's button does.
static void goBack() {
    ISlotGame* machine = Qel::slotGame();
    auto* paytable = Qel::contextManager().getContext<Context>(ContextName::PAYTABLE);
    // An open pay table takes the key for itself. The event runs the same handler as a tap on its
    // button; if the layout has no such button, the key does nothing, and the machine is not left.
    if (paytable && paytable->isOpened() && paytable->root()) {
        if (DisplayObject* button = paytable->root()->child("backButton"))
            button->dispatch(SceneEvent::TRIGGERED);
        return;
    }
    if (machine && !MenuScreens::areRefused()) machine->exitSlot();
}

void MachineScreen::open(const Value& args) {
    Qel::setBackButton(1, false, goBack);
    Context::open(args);
    _args = args;
}

void MachineScreen::exitSlot() {
    // Only the first call counts, so a second tap during the disposal cannot load two screens.
    // Nothing here sets the flag back.
    if (std::exchange(_isLeft, true)) return;
    Qel::setBackButton(1, true);
    preferSounds(false);
    // Must be registered before the loop below, which may complete the disposal. The handler holds
    // a copy of _openNewSlot and uses nothing of this screen, so setOpenNewSlot() has an effect
    // only before exitSlot(). An id of 0 leads to the lobby.
    listen(UIEvent::DISPOSE_COMPLETED, [next = _openNewSlot](Event&) {
        Qel::soundManager().play(SoundName::LOADING);
        if (next.id)
            Qel::gameManager().loadSlot(next.id, next.mode);
        else
            Qel::gameManager().loadCasinoLobby();
    });
    // The slot game goes last, after the screens that accompany it.
    for (const char* screen : {ContextName::PAYTABLE, ContextName::QUEST, ContextName::BONUS_GAME,
                               ContextName::BACKGROUND, ContextName::EFFECT, ContextName::SLOT_GAME})
        Qel::contextManager().dispose(screen);
}

void MachineScreen::dispose(const Value& args) {
    Qel::setBackButton(1, true);
    preferSounds(false);
    Qel::soundManager().play(SoundName::LEAVE);
    // Runs before Context::dispose(), while the derived screen still has its round and its layout,
    // and before the spin service is cleared.
    settle();
    Qel::conn().exitSlotService().send();
    Qel::conn().spinService().clear();
    Context::dispose(args);
    // Comes last, so that listeners find the screen already disposed of.
    Qel::eventBus().dispatch(SlotEvent::DISPOSE);
}

/// Frees the pictures that only this machine needs.
void MachineScreen::onDisposed() {
    _bingoHandler = nullptr;
    std::vector<std::string> resources{_setting->name(), _setting->background(), _setting->jackpotIconImage()};
    const Value items = _setting->jp_items();
    // At most five items of the jackpot are freed, even if the setting lists more.
    for (size_t i = 0; i < std::min<size_t>(items.size(), 5); ++i)
        resources.push_back(_setting->getJackpotCollectionImage(items[i].integer()));
    for (const std::string& resource : resources) {
        if (!resource.empty()) Qel::unload(resource);
    }
}

// _isLeft covers the time between exitSlot() and the end of the disposal, when the screen may
// still count as opened.
bool MachineScreen::isInReach() const { return isOpened() && !isDisposed() && !_isLeft && !Qel::isCovered(); }

void MachineScreen::showPaytable() {
    if (_isLeft) return;
    // The pay table is made at the first request and then opened again. The check of _isLeft keeps
    // a new one from being added after exitSlot() has disposed of the old one.
    if (!Qel::contextManager().hasContext(ContextName::PAYTABLE))
        Qel::contextManager().addContext(ContextName::PAYTABLE, make<PaytableContext>(*_setting));
    Qel::contextManager().open(ContextName::PAYTABLE);
}

void MachineScreen::preferSounds(bool on) const {
    SoundManager& sounds = Qel::soundManager();
    sounds.setRootPath(on ? _setting->slotPath() : "");
    for (const char* shared :
         {SoundName::CLICK, SoundName::SPIN, SoundName::STOP, SoundName::WIN, SoundName::YOU_WON,
          SoundName::BIG_WIN, SoundName::BONUS_GAME, SoundName::LUCKY_SPIN, SoundName::JACKPOT,
          SoundName::CHANCE, SoundName::CHANCE_STOP}) {
        // The machine's own sound is named after the machine, an underscore and the shared name.
        // If it is missing, the shared sound stays in use. Switching off clears every preference,
        // set or not, so it may be repeated.
        const std::string own = _setting->name() + "_" + shared;
        if (!on)
            sounds.clearPrefer(shared);
        else if (sounds.hasSound(own))
            sounds.prefer(shared, own);
    }
}

void MachineScreen::playBackgroundSounds() {
    SoundManager& sounds = Qel::soundManager();
    // The sounds are numbered from 1 without gaps, as the first missing number ends the search: of
    // 1, 2 and 4, only 1 and 2 play.
    for (int number = 1;; ++number) {
        const std::string name = _setting->name() + "_background_sound" + std::to_string(number);
        if (!sounds.hasSound(name)) return;
        sounds.play(name);
        // Holds the name by value, since the loop's variable is gone when the screen closes.
        shown.defer([name] { Qel::soundManager().stop(name); });
    }
}

void MachineScreen::serveForceStop(DisplayObject* area, Scope& open, std::function<void()> stopForce) {
    if (!area) return;
    // Lives as long as the finger rests on the area. The touch handler and the deferred call at
    // the end share it.
    auto holding = std::make_shared<Scope>(Qel::scheduler());
    open.on(*area, SceneEvent::TOUCH, [holding, stopForce = std::move(stopForce)](Event& event) {
        const auto phase = static_cast<TouchEvent&>(event).phase();
        if (phase == TouchEvent::Phase::began) {
            // Drops the listener of an earlier touch that never reported its end; otherwise
            // stopForce would run twice for each result.
            holding->end();
            // The short delay lets the other listeners of the result go first, so that there is
            // something to stop. The handler takes a plain pointer, because a shared one, kept
            // inside the scope itself, would keep the scope alive for ever.
            holding->on(Qel::eventBus(), SlotEvent::SPIN_RESULT,
                        [rests = holding.get(), stopForce](Event&) { rests->after(0.001, stopForce); });
            // Stops the reels that turn already; the listener above takes care of later results.
            stopForce();
        } else if (phase == TouchEvent::Phase::ended || phase == TouchEvent::Phase::left) {
            holding->end();
        }
    });
    // If `open` ends while the finger still rests, no touch event may follow, so the holding is
    // ended here too.
    open.defer([holding] { holding->end(); });
}

void MachineScreen::credit(double coins, double exp) {
    Qel::userData().addToCoin(coins);
    Qel::userData().setExp(Qel::userData().exp() + exp);
}

/// Uses onAnswer(), not the event SPIN_SLOT_RESULT: after half a minute the event reports a timeout, but the
/// server may still answer.
void MachineScreen::awaitSpin(std::function<void(const Value&)> onAnswer, int count) {
    Qel::conn().spinService().onAnswer(
        [onAnswer = std::move(onAnswer)](int error, const Value& reply) {
            // A failed spin never reaches onAnswer. As answers may come after the disposal,
            // onAnswer must not rely on the screen being alive.
            if (error != 0) return;
            onAnswer(reply);
            Qel::questManager().reload();
        },
        size_t(count));
}

}
