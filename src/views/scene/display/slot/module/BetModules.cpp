/*
 * Lets widgets show and change the bet, the lines and the number of machines of a room. Presses
 * and menu choices call the room's setters; the texts are written by listeners for the room's
 * change events, so a change made elsewhere shows up as well. Since init() has a parameter `room`,
 * the lambdas reach the method as this->room(). The menus live in an optional that init() fills.
 */
#include "views/scene/display/slot/module/BetModules.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"

namespace dunmire {

namespace {

constexpr double MILLION = 1'000'000;

/// True while bet and number of machines can't change; then no menu opens.
bool isFixed(const VipSlotGame& room) { return room.isBusy() || room.isFreeSpin(); }

}

void TotalBetModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    auto show = [this] {
        std::string total =
            NumberUtil::toShortString(this->room().bet() * this->room().line(), {.divisor = 6, .fixed = 0});
        // Only the first of each is removed: a text "5 M" becomes "5 " and then "5".
        for (char letter : {'M', ' '}) {
            if (size_t at = total.find(letter); at != total.npos) total.erase(at, 1);
        }
        setText("totalBetText", total);
    };
    whenRoomSays(SlotEvent::BET_CHANGE, show);
    whenRoomSays(SlotEvent::LINE_CHANGE, show);
}

// --- the bet of a room

void VipTotalBetModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    auto show = [this] {
        setText("totalBetText", NumberUtil::toShortString(this->room().totalBet(), {.divisor = 3, .fixed = 0}));
    };
    // The total covers all machines, so their number changes it as much as the bet does.
    whenRoomSays(SlotEvent::SLOT_COUNT_CHANGE, show);
    whenRoomSays(SlotEvent::BET_CHANGE, show);
    _menu.emplace(*this, ModuleMenu::Setup{.list = child<Sprite>("betSelect"),
                                           .prefix = "bet_",
                                           .onChoose =
                                               [this](const std::string& name) {
                                                   // "bet_5" stands for a total of 5,000,000; with a
                                                   // round_bet() of 25 the room gets a bet of 200,000.
                                                   this->room().setBet(ModuleMenu::numberOf(name) * MILLION /
                                                                       this->room().setting().round_bet());
                                               },
                                           .onHover = [this](const std::string& name) { mark(name); },
                                           .onClose = [this] { mark({}); }});
    whenPressed("totalBetButton", [this] {
        if (isFixed(this->room())) return;
        // The fraction is cut off: 5,500,000 marks "bet_5", and less than a million gives "bet_0".
        // Marking comes before open(), so the menu starts with the current bet.
        mark("bet_" + std::to_string(int64_t(this->room().machineBet() / MILLION)));
        _menu->open();
    });
}

void VipTotalBetModule::close() {
    // dispose() calls close() too, and may do so before init() has made the menu.
    if (_menu) _menu->close();
}

/// Shows only the element with this name, and lets it glow.
void VipTotalBetModule::mark(const std::string& name) {
    constexpr Color GLOW = 0xFBFFDC;
    auto* list = child<Sprite>("betSelect");
    if (!list) return;
    for (const auto& each : list->children()) {
        if (each->name().find("bet_") == std::string::npos) continue;
        // An empty name, as passed on closing, equals none of them, so all are hidden and lose
        // their glow.
        const bool isIt = each->name() == name;
        each->setVisible(isIt);
        each->setFilter(isIt ? make<GlowFilter>(GLOW) : Ref<Filter>());
    }
}

// --- bet and lines

void BetModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    whenRoomSays(SlotEvent::BET_CHANGE,
                 [this] { setText("betText", NumberUtil::toShortString(this->room().bet(), {.divisor = 3})); });
    setBetArray();
    // Puts the room on the first bet of the array; the listener above is already there to hear the
    // change.
    step(0);
    // Without the add button the widget only displays the bet.
    if (!button("betAddButton")) return;
    whenPressed("betAddButton", [this] {
        Qel::soundManager().play(SoundName::CLICK);
        step(1);
    });
    whenPressed("betReduceButton", [this] {
        Qel::soundManager().play(SoundName::CLICK);
        step(-1);
    });
    restDuringSpins({"betAddButton", "betReduceButton"});
}

void BetModule::setBetArray() {
    _betArray.clear();
    for (const Value& level : room().setting().bet_level().items())
        _betArray.push_back(int64_t(level.number()));
    // step() divides by the size, so the array must not stay empty.
    if (_betArray.empty()) _betArray = roomBetLadder(room().maxBet(), betCount, room().maxBet());
    // The index restarts, but the room keeps its bet until the next step().
    _betIndex = 0;
}

void BetModule::step(int by) {
    const int count = int(_betArray.size());
    // Adding count keeps the sum from going negative: with 3 bets, a step of -1 from index 0 gives
    // (0 - 1 + 3) % 3 = 2, the last one.
    _betIndex = (_betIndex + by + count) % count;
    room().setBet(double(_betArray[size_t(_betIndex)]));
}

const Class& BetModule::staticType() {
    static const Class type =
        Class("views.scene.display.slot.module.BetModule", &BaseSlotGameModule::staticType())
            .field<&BetModule::betCount>("betCount");
    return type;
}

void LinesModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    whenRoomSays(SlotEvent::LINE_CHANGE, [this] { setText("lineText", std::to_string(this->room().line())); });
    if (!button("lineRButton")) return;
    whenPressed("lineRButton", [this] { step(1); });
    whenPressed("lineLButton", [this] { step(-1); });
    restDuringSpins({"lineRButton", "lineLButton"});
}

void LinesModule::step(int by) {
    Qel::soundManager().play(SoundName::CLICK);
    Qel::contextManager().close(ContextName::EFFECT);
    const int most = room().maxLines(), line = room().line() + by;
    // With 9 lines at most, 10 wraps to 1 and 0 wraps to 9.
    room().setLine(line > most ? 1 : line < 1 ? most : line);
}

// --- the number of machines

void VipSlotButtonModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    whenRoomSays(SlotEvent::SLOT_COUNT_CHANGE,
                 [this] { setText("slotText", std::to_string(this->room().slotCount())); });
    _menu.emplace(*this, ModuleMenu::Setup{.list = child<Sprite>("slotSelect"),
                                           .prefix = "slot_",
                                           .onChoose = [this](const std::string& name) {
                                               this->room().setSlotCount(ModuleMenu::numberOf(name));
                                           }});
    whenPressed("slotButton", [this] {
        if (isFixed(this->room())) return;
        auto* list = child<Sprite>("slotSelect");
        auto* second = list ? list->child<Sprite>("slot_2") : nullptr;
        // Decided at each press, because the VIP level may have changed since init(); level 4
        // shows the lock, level 5 hides it.
        if (DisplayObject* lock = second ? second->child("slotLock_2") : nullptr)
            lock->setVisible(Qel::userData().vip() < VIP_LEVEL);
        _menu->open();
    });
}

void VipSlotButtonModule::close() {
    if (_menu) _menu->close();
}

}
