/*
 * Holds the small controls of the slot screen. The button modules pass a press on to the screen as
 * a request for one step up or down, or for the paytable, and their buttons rest during spins.
 * They keep no state, so the screen's own count and bet index are what each press starts from. The
 * text module waits for the event named in its layout data, formats the value and writes it into a
 * text field.
 */
#include "views/scene/contexts/casino/module/slots/controller/SmallModules.h"

#include "base/Loose.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"

namespace dunmire {

PaytableButtonModule::PaytableButtonModule() {
    whenPressed("paytableButton", [this] { screen().showPaytable(); });
    restDuringSpins({"paytableButton"});
}

SlotCountButton::SlotCountButton() {
    // No limit is checked here; SlotsModule sets the screen back if the layout has no places for
    // the number.
    whenPressed("slotAddButton", [this] { screen().setSlotCount(screen().slotCount() + 1); });
    whenPressed("slotReduceButton", [this] { screen().setSlotCount(screen().slotCount() - 1); });
    restDuringSpins({"slotAddButton", "slotReduceButton"});
}

BetButtonModule::BetButtonModule() {
    whenPressed("betAddButton", [this] { screen().setBetIndex(screen().betIndex() + 1); });
    whenPressed("betReduceButton", [this] { screen().setBetIndex(screen().betIndex() - 1); });
    restDuringSpins({"betAddButton", "betReduceButton"});
}

// --- texts

void TextModule::setData(const Value& data) {
    _textFieldName = data["textName"].text();
    _textSetting = data["textSetting"];
    whenBusSays(data["eventName"].text(), [this](const Value& value) { setText(value); });
}

void TextModule::setText(const Value& value) {
    // The field is looked up at each event, and a layout without it is simply passed over.
    if (auto* field = child<TextField>(_textFieldName)) field->setText(format(value, _textSetting));
}

std::string TextModule::format(const Value& value, const Value& setting) {
    const std::string& type = setting["type"].text();
    const Value& args = setting["args"];
    if (type == "currency")
        return NumberUtil::toCurrency(value.number(), {.dollarSign = args.get<std::string>("dollarSign", "$"),
                                                       .comma = args.get<std::string>("comma", ","),
                                                       .fixed = args.get<int>("fixed"),
                                                       .useRound = args.get<bool>("useRound", true)});
    // "divisor" has no default of its own here, unlike "fixed" with 2 and "useRound" with true.
    if (type == "short")
        return NumberUtil::toShortString(value.number(), {.divisor = args.get<int>("divisor"),
                                                          .fixed = args.get<int>("fixed", 2),
                                                          .useRound = args.get<bool>("useRound", true),
                                                          .unit = args["unit"]});
    return toText(value);
}

}
