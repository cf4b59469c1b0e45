/*
 * Registers console commands and carries them out, some from construction on and the others once
 * startup is done. A new start runs in two steps: the first ends the session and has all contexts
 * disposed, the second waits for their "complete" event, clears fonts, bundles and layers, and
 * leads back to the root's server check. Automatic play takes its start commands off the console
 * while a test runs and registers them again when it ends.
 */
#include "views/scene/RootCommands.h"

#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "autoplay/TestRunner.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/debug/Profiler.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "resource/PreferencesSetting.h"
#include "views/scene/SceneRoot.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/JackpotCollectionsContext.h"
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

namespace {
// startTest takes these names off the console, and setupTest registers them again.
constexpr const char* TESTS[] = {"fastTest", "fullTest", "fullTestCurrentSlot"};
constexpr double SECONDS_TO_START = 3;
}

// The lambdas hold a plain `this`, so this object must outlive its registrations. The root that
// owns it lives as long as the game.
RootCommands::RootCommands(SceneRoot& root) : _root(root) {
    Console::registerCommand("report", [] { Profiler::report(); });
    Console::registerCommand(CommandName::SHOW_JACKPOT_COLLECTION, showJackpotCollection);
    Console::registerCommand(CommandName::FIT_SCREEN, [this] { _root.fitScreen(); });
    Console::registerCommand("restartApp", [this] { restart(); });
    Console::registerCommand("restartAsDebugger", [this] {
        // restart returns before the new connection is opened, which happens in
        // contexts_onDisposed, so the change to development falls between the two.
        restart();
        Qel::application().changeToDevelopment();
    });
}

RootCommands::~RootCommands() = default;

// SceneRoot calls this after the application's startup.
void RootCommands::initialize() {
    Console::registerCommand(CommandName::UPLOAD_PHOTO, uploadPhoto);
    Console::registerCommand(CommandName::UPDATE_MUSIC_FLAG, updateMusicFlag);
    setupTest();
}

void RootCommands::showJackpotCollection() {
    if (Qel::gameManager().isMoving()) return; // between two screens the collections have no screen to replace
    ContextManager& contexts = Qel::contextManager();
    if (!contexts.hasContext(ContextName::JACKPOT_COLLECTIONS))
        contexts.addContext(ContextName::JACKPOT_COLLECTIONS, make<JackpotCollectionsContext>());
    // The screen to close is the lobby or, for any other schedule, the machine.
    const char* present = ContextName::LOBBY;
    if (Qel::gameManager().schedule() != "lobby") {
        present = ContextName::SLOT_GAME;
        // Returns before anything is closed, so a refusal leaves the machine's screen as it was.
        if (MenuScreens::areRefused()) return;
        ISlotGame* machine = Qel::slotGame();
        // Without a machine, or for a room as a whole, which has no effect context of its own, the
        // effect is closed by its name instead.
        EffectContext* effects = machine ? machine->effectContext() : nullptr;
        if (effects)
            effects->closeEffect();
        else
            contexts.close(ContextName::EFFECT);
    }
    contexts.close(present);
    contexts.open(ContextName::JACKPOT_COLLECTIONS);
}

void RootCommands::uploadPhoto() {
    constexpr int BEST = 100;
    // The picture is taken before the popup exists, so the popup is not in it.
    auto photo = encodeJpeg(Qel::application().engine.screenshot(), BEST);
    if (!photo) {
        logError("The screenshot failed: " + photo.error());
        return Qel::eventBus().dispatch(UploadPhotoPopUp::COMPLETE); // the button that was pressed comes back
    }
    auto popup = make<UploadPhotoPopUp>();
    // Moves the encoded picture into the popup; `photo` must not be used after this.
    popup->setPhoto(*std::move(photo));
    Qel::systemPopupManager().push(popup);
}

void RootCommands::updateMusicFlag() {
    PreferencesSetting& kept = Qel::preferences();
    const SoundManager& sounds = Qel::soundManager();
    // The sound manager holds the current state and the preferences follow it. Flags that already
    // agree are not written again.
    if (kept.backgroundMute() != sounds.backgroundMute()) kept.setBackgroundMute(sounds.backgroundMute());
    if (kept.effectMute() != sounds.effectMute()) kept.setEffectMute(sounds.effectMute());
}

// --- a new start

void RootCommands::restart() {
    // The first half of the new start: it stops what is running and asks for the disposal of the
    // contexts. What depends on their end belongs in contexts_onDisposed.
    Qel::gameManager().endSession();
    Qel::removeAllNativeMouseEvent();
    // only the display's clock is emptied; screens are built and disposed of on the other one
    Qel::scheduler().purge();
    Qel::soundManager().stopAll();
    Qel::conn().disconnect();
    // Without this, an error reported during the teardown would open the alert that ends the game.
    // checkServerStatus sets the handler again.
    Qel::conn().onError = nullptr;
    Qel::contextManager().disposeAll();
    // The listener is added after disposeAll, so this relies on "complete" being dispatched later
    // than that call.
    Qel::contextManager().on("complete", this, &RootCommands::contexts_onDisposed);
    Qel::disposePopups();
    Qel::userData().setUID({});
}

void RootCommands::contexts_onDisposed() {
    // Taken off first, so that a later "complete" outside a new start does not tear everything
    // down.
    Qel::contextManager().off("complete", this, &RootCommands::contexts_onDisposed);
    // popups that the closing screens have opened, such as a level-up that waited for the end of a round
    Qel::disposePopups();
    // selectLogin registered the same list and will do so again after the next preload.
    Qel::uiManager()->unregisterBitmapFontByNames(SceneRoot::defaultFonts());
    Qel::uiManager()->disposeAll();
    Qel::gameManager().reset();
    // treasures in flight and the dark behind them: the clock that would have ended them was emptied
    Qel::uiManager()->topLayer().removeAll();
    // Takes back the addresses that selectLogin appended, or the next login would append them a
    // second time.
    for (const char* table : {"language_resource", "resource"})
        ORVO::resourceManager().removeResourceUrl(Qel::getData(table));
    for (const char* bundle : {"preload", "main"}) Qel::unload(bundle);
    ORVO::reset();
    Qel::conn().disconnect();
    // This timer must be set after the purge in restart, which would have removed it. The
    // connection is begun right below, so the status request follows it by three seconds.
    Qel::scheduler().after(SECONDS_TO_START, [this] { _root.checkServerStatus(); });
    Qel::conn().connect();
}

// --- automatic play

void RootCommands::setupTest() {
    // Builds the command for one mode. The inner lambda copies the mode, because it runs long
    // after `play` and its argument are gone.
    auto play = [this](int mode) { return [this, mode] { startTest(Value::object({{"autoTest", mode}})); }; };
    // Takes two arguments: 7 and 100 play slot 7 with a spin count of 100.
    Console::registerCommand("spinTest", {2, [this](const Value& its) {
                                              startTest(Value::object({{"autoTest", TestRunner::SPIN_TEST},
                                                                       {"slotId", toInt32(its[0])},
                                                                       {"spinCount", toInt32(its[1])}}));
                                          }});
    Console::registerCommand("fastTest", play(TestRunner::FAST_TEST));
    Console::registerCommand("bonusTest", play(TestRunner::BONUS_TEST));
    Console::registerCommand("fullTest", play(TestRunner::FULL_TEST));
    Console::registerCommand("fullTestCurrentSlot", [this] {
        int id = Qel::gameManager().slotId();
        // Does nothing where no slot is current, that is, with an id of 0 or less.
        if (id > 0) startTest(Value::object({{"autoTest", TestRunner::FULL_TEST}, {"slotId", id}}));
    });
}

void RootCommands::startTest(Value parameters) {
    for (const char* command : TESTS) Console::unregisterCommand(command);
    Console::hide();
    auto runner = make<AndroidTestRunner>(parameters);
    // Keeps the runner alive after this function returns. The callback below puts the commands
    // back when the test ends.
    _test = runner;
    runner->test([this] { setupTest(); });
}

}
