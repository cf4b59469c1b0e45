/*
 * Shows three prize meters above the machines and keeps them in step with the server's replies,
 * the number of machines and the bet. setJackpot() hands a new amount to countTo(), which runs the
 * meter there, or a winner to announce(), which also starts the timer behind takeTurns(). Amounts
 * and winners live in _jackpots and not in the sprites, so room_onCountChange() can throw a
 * display away and fill the next one from them. Until the room first dispatches SLOT_COUNT_CHANGE
 * there is no display, and the drawing methods then skip the missing sprites.
 */
#include "views/scene/contexts/casino/slots/games/VipJackpotContext.h"

#include "Qel.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "utils/RoomRules.h"
#include "utils/textLength.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"

namespace dunmire {

namespace {

constexpr int LEAST_SYMBOLS = 3;
constexpr int TURNS = 30;
constexpr double TURN_SECONDS = 2;
constexpr size_t LONGEST_HITTER = 26; ///< a longer one would be too small to read

/// Removes markup, which the text field would interpret, from a player's name.
std::string plain(std::string name) {
    // Without its opening bracket a tag is ordinary text: "a<b>c" becomes "ab>c".
    std::erase(name, '<');
    return name;
}

}

VipJackpotContext::VipJackpotContext(VipSlotGame& room) : Context("ui_slot", "jackpot"), _room(room) {}

void VipJackpotContext::open(const Value& args) {
    Context::open(args);
    shown.on(_room, SlotEvent::SLOT_COUNT_CHANGE, [this](Event&) { room_onCountChange(); });
    shown.on(_room, SlotEvent::BET_CHANGE, [this](Event&) { room_onBetChange(); });
    shown.on(Qel::eventBus(), SlotEvent::SPIN_RESULT, [this](Event& event) {
        for (Jackpot& each : _jackpots) shown.cancel(std::exchange(each.counting, 0));
        setJackpot(event.data());
    });
}

void VipJackpotContext::close(const Value& args) {
    Context::close(args);
    // Keeps the amounts, so that meter() still answers and the next display starts from them. The
    // ids must return to 0, because setJackpot() passes over a jackpot whose announcing is set.
    for (Jackpot& each : _jackpots) each = {.meter = each.meter};
    removeDisplay();
}

void VipJackpotContext::removeDisplay() {
    if (_display) Qel::uiManager()->disposeInstance(std::exchange(_display, {}));
}

Sprite* VipJackpotContext::jackpot(size_t index) const {
    return _display ? _display->child<Sprite>(fmt::format("jackpot_x{}", index + LEAST_SYMBOLS)) : nullptr;
}

void VipJackpotContext::room_onCountChange() {
    removeDisplay();
    _display =
        Qel::uiManager()->createInstance<Sprite>("ui_slot", fmt::format("jackpot_{}", _room.slotCount()));
    if (!_display || !root()) return;
    _display->setAlpha(0);
    root()->add(_display);
    // The new display knows nothing of the old one's state. An announcement that is running goes
    // on: it starts here with the meter, and its timer brings the name back at the next turn.
    for (size_t i = 0; i < COUNT; ++i) {
        setMeter(i, _jackpots[i].meter);
        show(i, "jackpotText");
        if (_jackpots[i].announcing) writeHitter(i);
    }
    room_onBetChange();
    shown.tween(_display.get(), {{"alpha", 1}}, {.seconds = 0.5});
}

void VipJackpotContext::room_onBetChange() {
    const int level = RoomRules::levelOf(_room.setting().bet_level(), _room.bet());
    for (size_t i = 0; i < COUNT; ++i) {
        Sprite* one = jackpot(i);
        if (!one) continue;
        // The filter goes first, so that a jackpot which a higher bet now reaches loses its grey.
        one->setFilter({});
        if (RoomRules::reachesJackpot(int(i) + LEAST_SYMBOLS, level)) continue;
        auto grey = make<ColorMatrixFilter>();
        grey->tint(0x999999);
        one->setFilter(grey);
    }
}

void VipJackpotContext::setJackpot(const Value& reply) {
    const Value meters = reply["jp"], hitters = reply["jp_hitter"];
    for (size_t i = 0; i < std::min(meters.size(), COUNT); ++i) {
        // A winner's amount stays until the turns are over; what the server sends for this jackpot
        // meanwhile is dropped.
        if (_jackpots[i].announcing) continue;
        if (hitters[i].isObject())
            announce(i, hitters[i]);
        else
            countTo(i, meters[i].number());
    }
}

void VipJackpotContext::setMeter(size_t index, double value) {
    _jackpots[index].meter = value;
    Sprite* one = jackpot(index);
    if (auto* text = one ? one->child<TextField>("jackpotText") : nullptr)
        text->setText(NumberUtil::toCurrency(value * 0.01, ""));
}

void VipJackpotContext::countTo(size_t index, double value) {
    // Two tweens on one jackpot would both write its meter.
    shown.cancel(_jackpots[index].counting);
    _jackpots[index].counting =
        shown.tween(_jackpots[index].meter, value, [this, index](double now) { setMeter(index, now); },
                    {.seconds = 1.5, .ease = ease::in});
}

void VipJackpotContext::announce(size_t index, const Value& hitter) {
    // Markup goes before the cut, so that removed characters don't use up the 26.
    _jackpots[index].hitter = shortened(plain(hitter["name"].text()), LONGEST_HITTER);
    writeHitter(index);
    // The win comes in coins, but meters hold hundredths: 5000 becomes 500000, which setMeter()
    // shows as 5000.
    countTo(index, hitter.get<double>("win") * 100);
    _jackpots[index].turnsLeft = TURNS;
    _jackpots[index].announcing = shown.after(TURN_SECONDS, [this, index] { takeTurns(index); });
}

void VipJackpotContext::writeHitter(size_t index) {
    constexpr Color GLOW = 0x00FAFA;
    Sprite* one = jackpot(index);
    for (const auto& [name, words] :
         {std::pair("nameText", _jackpots[index].hitter), {"winnerText", std::string("Winner")}}) {
        auto* text = one ? one->child<TextField>(name) : nullptr;
        if (!text) continue;
        text->setText(words);
        text->setAutoScale(true);
        if (!text->filter()) text->setFilter(make<GlowFilter>(GLOW));
        Qel::setTextFieldHtmlString(*text);
    }
}

void VipJackpotContext::takeTurns(size_t index) {
    Jackpot& its = _jackpots[index];
    // The timer has fired, so its id is void. After the last turn it stays 0, which lets
    // setJackpot() change the meter again.
    its.announcing = 0;
    if (--its.turnsLeft <= 0) return show(index, "jackpotText");
    constexpr const char* TURN[] = {"jackpotText", "nameText", "winnerText"};
    // The first call leaves 29 turns, and 29 % 3 = 2 shows winnerText; 28 gives nameText and 27
    // jackpotText. The thirtieth call leaves 0 and ends the turns, 60 seconds after announce().
    show(index, TURN[its.turnsLeft % 3]);
    its.announcing = shown.after(TURN_SECONDS, [this, index] { takeTurns(index); });
}

void VipJackpotContext::show(size_t index, const char* name) {
    Sprite* one = jackpot(index);
    if (!one) return;
    for (const char* each : {"jackpotText", "nameText", "winnerText"}) {
        if (DisplayObject* text = one->child(each)) text->setVisible(std::string_view(each) == name);
    }
}

}
