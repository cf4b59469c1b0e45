/*
 * Describes buttons of the bars as rows of one constant table and turns each row into a class that
 * layouts can create by name. The button made for a row keeps a reference to it and runs its
 * onMade at once. Whenever the button reaches the stage, it listens to the row's events on the
 * user data and refreshes itself. A tap then goes to the row's onTap, and each event counts again
 * what the badge shows. The functions in the table hold no state of their own but read it through
 * Qel when they are called.
 */
#include "views/scene/display/topbanner/BarButton.h"

#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/QuestData.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/UserDataEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "scene/Text.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/ToolTipId.h"
#include "views/scene/display/topbanner/Menu.h"
#include "views/scene/display/topbanner/SystemList.h"

namespace dunmire {

namespace {

void click() { Qel::soundManager().play(SoundName::CLICK); }

void openMenu(const char* name) {
    click();
    MenuScreens::open(name);
}

// The comparison becomes 1 or 0, so the badge shows "1" while the bonus time is 0 and is hidden
// otherwise.
int freeCoins(bool) { return Qel::userData().bonusTime() == 0; }
// Daily and bought spins share one badge: 1 daily and 3 bought ones show "4".
int wheelSpins(bool) { return Qel::userData().dailyRotaryTable() + Qel::userData().buyRotaryTable(); }
int letters(bool) { return Qel::userData().mailLength(); }
// Gives 1 when an event has caused the update and 0 when the button has just appeared, so this
// badge starts hidden each time the button comes onto the stage.
int newItems(bool isNews) { return isNews; }

bool isOnSale() { return Qel::userData().onsaleTime() > 0 && Qel::hasOffer(); }
bool isAtMachine() { return Qel::contextManager().hasContext(ContextName::SLOT_GAME); }
bool isInLobby() { return !isAtMachine(); }
bool isOnQuest() { return isAtMachine() && Qel::userData().slotQuest(); }

// isAtMachine tests the context, not the ISlotGame, so the button can be visible while slotGame()
// is null. The context is then disposed directly.
void leaveMachine(BarButton&) {
    if (MenuScreens::areRefused()) return;
    if (ISlotGame* machine = Qel::slotGame())
        machine->exitSlot();
    else
        Qel::contextManager().dispose(ContextName::SLOT_GAME);
}

// The two arguments, "information" and the quest, arrive in serveQuest as its[0] and its[1] and
// become "type" and "quest" of the opened context.
void showQuest(BarButton&) {
    if (!Qel::slotGame() || MenuScreens::areRefused()) return;
    Console::callCommand(CommandName::SHOW_QUEST, "information", Value(Qel::userData().slotQuest()));
}

// Bound to `alive` instead of `_shown`, so the command is served from the making of the button on,
// even while it is hidden or off the stage.
void serveQuest(BarButton& button) {
    auto show = [](const Value& its) {
        MenuScreens::open(ContextName::QUEST, Value::object({{"type", its[0]}, {"quest", its[1]}}));
    };
    Console::serve(button.alive, CommandName::SHOW_QUEST, {2, show});
}

// Buttons and their factories keep references to these rows, so the table must last as long as the
// program. Each row needs a name and an onTap, which BarButton::onTap calls without a check. Any
// other field may be left out: no count means no badge handling, and no isOffered means the button
// is never hidden by update.
constexpr BarWidget WIDGETS[] = {
    {.name = "BuyButton",
     .toolTip = ToolTipId::STORE,
     .onTap = [](BarButton&) { Console::callCommand(CommandName::SHOW_BUY); },
     .count = freeCoins,
     .events = {UserDataEvent::BONUS_TIME_CHANGE}},
    {.name = "OfferButton",
     .toolTip = ToolTipId::STORE,
     .onTap = [](BarButton&) { Console::callCommand(CommandName::SHOW_BUY); },
     .count = freeCoins,
     .events = {UserDataEvent::BONUS_TIME_CHANGE, UserDataEvent::ONSALE_TIME_CHANGE},
     .isOffered = isOnSale},
    {.name = "GiftButton",
     .toolTip = ToolTipId::SEND_FREE_COINS,
     .onTap = [](BarButton&) { Console::callCommand(CommandName::SHOW_SEND_GIFT_UI); }},
    {.name = "AccountButton",
     .onTap =
         [](BarButton&) {
             click();
             Qel::showAccountContext();
         },
     .isOffered = isInLobby},
    {.name = "WheelOfFortuneButton",
     .toolTip = ToolTipId::WHEEL_OF_FORTUNE,
     .onTap = [](BarButton&) { Console::callCommand(CommandName::SHOW_ROTARY_TABLE_BONUS); },
     .count = wheelSpins,
     .events = {UserDataEvent::UPDATE_ROTARY_TABLE}},
    {.name = "MailButton",
     .toolTip = ToolTipId::MAIL,
     .onTap = [](BarButton&) { openMenu(ContextName::MAIL_BOX); },
     .count = letters,
     .events = {UserDataEvent::UPDATE_MAIL}},
    {.name = "JackpotCollectionsButton",
     .toolTip = ToolTipId::COLLECTIONS,
     .onTap =
         [](BarButton&) {
             click();
             Console::callCommand(CommandName::SHOW_JACKPOT_COLLECTION);
         },
     .count = newItems,
     .events = {UserDataEvent::UPDATE_ITEM},
     .onMade = [](BarButton& button) { Qel::application().jackpotCollectionsButton = &button; }},
    {.name = "RankingsButton",
     .toolTip = ToolTipId::LEADERBOARD,
     .onTap = [](BarButton&) { openMenu(ContextName::RANK); }},
    {.name = "ToLobbyButton", .toolTip = ToolTipId::EXIT, .onTap = leaveMachine, .isOffered = isAtMachine},
    {.name = "SystemButton",
     .toolTip = ToolTipId::SYSTEM_SETTING,
     .onTap =
         [](BarButton& button) {
             // The list is looked up as a sibling, so it must lie in the same parent as this
             // button. Without it the tap does nothing.
             if (auto* list = button.parent()->child<SystemList>("systemList"))
                 list->setIsOpen(!list->isOpen());
         }},
    {.name = "QuestButton",
     .toolTipText = "Quest",
     .onTap = showQuest,
     .isOffered = isOnQuest,
     .onMade = serveQuest},
};
}

BarButton::BarButton(const BarWidget& widget) : alive(Qel::scheduler()), _widget(widget) {
    if (_widget.onMade) _widget.onMade(*this);
}

// BaseButton::onAdded has ended `_shown` just before, so listeners do not pile up when the button
// is added again.
void BarButton::appear() {
    for (const char* event : _widget.events) {
        // `events` has two fixed places, and unused ones are null.
        if (event) _shown.on(Qel::userData(), event, [this](Event&) { update(true); });
    }
    // update can only hide the button, so it must be made visible first. This is how a button
    // hidden earlier gets another chance when it is added again.
    setVisible(true);
    update(false);
}

void BarButton::update(bool isNews) {
    // a button that has disappeared does not come back before the bar is built again
    if (_widget.isOffered && !_widget.isOffered()) setVisible(false);
    // Buttons without a count leave the badge alone and do not notify the drawer.
    if (!_widget.count) return;
    const int count = _widget.count(isNews);
    if (DisplayObject* badge = child("remind")) badge->setVisible(count != 0);
    if (auto* text = child<TextField>("remindText")) {
        text->setText(std::to_string(count));
        text->setVisible(count != 0);
    }
    // The cast gives null unless the button lies directly in the drawer. The drawer derives its
    // own badge from those of its children, so this has to follow the change above.
    if (auto* drawer = dynamic_cast<Menu*>(parent())) drawer->updateBadge();
}

void BarButton::onTap() { _widget.onTap(*this); }

// A fixed text goes before an id. With neither, as for "AccountButton", the result is empty and
// BaseButton shows no tooltip.
std::string BarButton::toolTip() const {
    if (_widget.toolTipText) return _widget.toolTipText;
    return _widget.toolTip ? Qel::getString(_widget.toolTip) : std::string();
}

void registerBarButtons(ClassRegistry& registry) {
    for (const BarWidget& widget : WIDGETS) {
        // `widget` refers to a row of the static table, not to a copy in the loop, so the captured
        // reference stays valid after the loop. The first row becomes
        // "views.scene.display.topbanner.BuyButton".
        registry.add(fmt::format("views.scene.display.topbanner.{}", widget.name),
                     [&widget](const Value&) -> Ref<Object> { return make<BarButton>(widget); });
    }
}

}
