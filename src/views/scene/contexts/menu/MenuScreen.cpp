/*
 * Opens and closes the menu screens through the context manager, which holds them by name. A
 * request goes through open(): it waits until an old screen of that name is gone, lets get() find
 * or make one from the table SCREENS, wires the close button and the back key of a new MenuScreen,
 * and then opens it. Closing starts at the button's event and goes through close to dispose. A
 * name is free for a new screen only when the disposal of the old one has completed.
 */
#include "views/scene/contexts/menu/MenuScreen.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/events/UIEvent.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

struct Screen {
    const char *name, *className;
};

/// Classes are found by name, so that a screen can be replaced without a change here.
constexpr Screen SCREENS[] = {
    {ContextName::CREDIT, "views.scene.contexts.menu.AppStoreContext"},
    {ContextName::GIFT, "views.scene.contexts.menu.GiftContext"},
    {ContextName::MAIL_BOX, "views.scene.contexts.menu.MailBoxContext"},
    {ContextName::RANK, "views.scene.contexts.menu.RankContext"},
    {ContextName::ROTARY_TABLE_BONUS, "views.scene.contexts.menu.RotaryTableBonusContext"},
    {ContextName::VIP_INFORMATION, "views.scene.contexts.menu.VipInformationContext"},
    {ContextName::QUEST_CONTEXT, "views.scene.contexts.casino.GameQuestContext"},
    {ContextName::QUEST, "views.scene.contexts.casino.slots.quest.QuestContext"},
};

Ref<Context> create(std::string_view name) {
    const auto* screen = std::ranges::find(SCREENS, name, &Screen::name);
    if (screen == std::end(SCREENS) || !ORVO::hasClass(screen->className)) {
        logError(fmt::format("the screen \"{}\" has no registered class", name));
        return {};
    }
    // only the wheel takes an argument, which chooses between its two looks
    const Value isOnline = Value::list({false});
    // The list is passed to whichever class is made. A class that isn't a Context gives a null
    // Ref, which get() treats like a missing class.
    return Ref<Context>(dynamic_cast<Context*>(ORVO::create(screen->className, isOnline).get()));
}

/// Lets the close button dispose of the screen. A second press does nothing.
void closeWithItsButton(MenuScreen& screen, const std::string& name) {
    // The button is a child of the root, so it can be looked up only after the view has been
    // created.
    screen.listen(UIEvent::CREATE_COMPLETED, [&screen, name](Event&) {
        DisplayObject* button = screen.closeButton();
        if (!button) return;
        button->listen(SceneEvent::TRIGGERED, [&screen, name](Event&) {
            if (screen.isDisposed()) return;
            Qel::soundManager().play(SoundName::CLICK);
            Qel::contextManager().close(name);
            Qel::contextManager().dispose(name);
        });
    });
}

}

DisplayObject* MenuScreen::closeButton() const { return root() ? root()->child("closeButton") : nullptr; }

void MenuScreen::answerBackKey() {
    listen(UIEvent::OPEN_COMPLETED, [this](Event&) {
        Qel::setBackButton(shown, [this] {
            // This sends the event of a real press, so the key takes the same way through close
            // and dispose. A screen without a close button ignores the key.
            if (DisplayObject* button = closeButton()) button->dispatch(SceneEvent::TRIGGERED);
        });
    });
}

bool MenuScreens::areRefused() {
    const ISlotGame* machine = Qel::slotGame();
    if (!machine || !machine->isBusy()) return false;
    Qel::showMessage(Qel::getString(1504));
    return true;
}

Context* MenuScreens::get(std::string_view name) {
    // the next screen's top bar would cover the close button; the quest's window is opened by the next screen
    if (Qel::gameManager().isMoving() && name != ContextName::QUEST) return nullptr;
    ContextManager& contexts = Qel::contextManager();
    // A screen that is being disposed of is still registered under its name. Making another now
    // would put two under one name, so the caller gets null.
    if (auto* known = contexts.getContext<Context>(name)) return known->isDisposed() ? nullptr : known;
    Ref<Context> made = create(name);
    if (made) contexts.addContext(std::string(name), made);
    return made.get();
}

bool MenuScreens::afterDisposal(std::string_view name, std::function<void()> call) {
    ContextManager& contexts = Qel::contextManager();
    auto* old = contexts.getContext<Context>(name);
    if (!old || !old->isDisposed()) return false;
    // The filter lets only the disposal of this name through, as other contexts may end first. The
    // name is copied because the view may be gone by then.
    contexts.once(
        UIEvent::DISPOSE_COMPLETED, [call = std::move(call)](Event&) { call(); },
        [name = std::string(name)](const Event& event) { return event.data().text() == name; });
    return true;
}

void MenuScreens::open(std::string_view name, const Value& args) {
    if (afterDisposal(name, [name = std::string(name), args] { open(name, args); })) return;
    // This must be asked before get(), which registers the screen it makes. Otherwise isNew would
    // be false and the close button of a new screen would do nothing.
    const bool isNew = !Qel::contextManager().hasContext(name);
    Context* screen = get(name);
    if (!screen) return;
    if (auto* menu = dynamic_cast<MenuScreen*>(screen); menu && isNew) {
        closeWithItsButton(*menu, std::string(name));
        menu->answerBackKey();
    }
    Qel::contextManager().open(name, args);
}

std::vector<MenuScreen*> MenuScreens::all() {
    std::vector<MenuScreen*> found;
    for (const Screen& screen : SCREENS)
        if (auto* known = Qel::contextManager().getContext<MenuScreen>(screen.name)) found.push_back(known);
    return found;
}

bool MenuScreens::isAnyOpen() {
    return std::ranges::any_of(SCREENS,
                               [](const Screen& screen) { return Qel::contextManager().isShown(screen.name); });
}

void MenuScreens::closeAll() {
    ContextManager& contexts = Qel::contextManager();
    for (const Screen& screen : SCREENS) {
        auto* open = contexts.getContext<Context>(screen.name);
        if (open && !open->isDisposed()) contexts.dispose(screen.name);
    }
}

}
