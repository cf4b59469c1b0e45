/*
 * Offers a machine's three modes and shows a growing jackpot for each. onOpen() asks the server
 * for the jackpots and binds the buttons; the answer fills _jackpots, after which raise() runs
 * every four seconds and showJackpots() writes the texts. A press on a mode loads the machine in
 * it and closes the popup.
 */
#include "views/scene/contexts/casino/slots/popups/ModeChoicePopUp.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "events/ServiceEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

namespace {
/// Names in the layout, for the modes from 1.
struct Choice {
    const char *button, *text;
};
// The order matters: entry 0 belongs to mode 1, and the server's jackpots are matched by the same
// index.
constexpr Choice CHOICES[] = {
    {"beginnerButton", "beginnerText"}, {"normalButton", "normalText"}, {"expertButton", "expertText"}};
}

ModeChoicePopUp::ModeChoicePopUp() : PopUpCommand("ui_pop_common", "mode_ui"), _buttons(Qel::scheduler()) {}

void ModeChoicePopUp::onOpen() {
    PopUpCommand::onOpen();
    auto* machine = args.handle<SlotSetting>();
    if (auto* picture = find<kit::ImageLoader>("slotImage")) Qel::loadImage(machine->image(), picture);
    // Only the first answer counts. A second one would append to _jackpots and start another
    // timer.
    shown.on(Qel::conn().querySlotService().send(machine->id()), ServiceEvent::QUERY_SLOT_RESULT,
             [this, isDone = false](Event& event) mutable {
                 if (!std::exchange(isDone, true)) service_onJackpots(event.data());
             });
    _buttons.on(part("closeButton"), SceneEvent::TRIGGERED, [this](Event&) { complete(); });
    for (int mode = 1; mode <= int(std::size(CHOICES)); ++mode) {
        _buttons.on(part(CHOICES[mode - 1].button), SceneEvent::TRIGGERED,
                    [this, mode](Event&) { choose(mode); });
    }
}

void ModeChoicePopUp::choose(int mode) {
    Qel::gameManager().loadSlot(args.handle<SlotSetting>()->id(), mode);
    complete();
}

void ModeChoicePopUp::complete() {
    // After this no further press can load a machine.
    _buttons.end();
    PopUpCommand::complete();
}

// --- the jackpots

void ModeChoicePopUp::service_onJackpots(const Value& modes) {
    // With fewer than three entries no timer starts, so showJackpots() never reads past the end of
    // _jackpots.
    if (modes.size() < std::size(CHOICES)) return;
    // The server counts in hundredths: 12345 becomes 123.45.
    for (const Value& mode : modes.items()) _jackpots.push_back(toNumber(mode["jp"]) * 0.01);
    showJackpots(0);
    shown.every(4, [this] { raise(); });
}

/// Raises all jackpots by the same amount.
void ModeChoicePopUp::raise() {
    // Adds the last raise to the base before the next count starts at 0, so the numbers never fall
    // back: 5000 with 300 on top becomes 5300.
    for (double& jackpot : _jackpots) jackpot += _added;
    // Whole coins from 100 upwards; a random 0.5 gives 550.
    const auto amount = double(int(100 + 900 * Qel::random().next()));
    _added = 0;
    // A count still running would go on overwriting _added.
    shown.cancel(_counting);
    _counting = shown.tween(0, amount, [this](double value) { showJackpots(value); },
                            {.seconds = 1.5, .ease = ease::in});
}

void ModeChoicePopUp::showJackpots(double added) {
    _added = int(added);
    for (size_t i = 0; i < std::size(CHOICES); ++i) {
        if (auto* text = find<TextField>(CHOICES[i].text))
            text->setText(NumberUtil::toCurrency(_jackpots[i] + _added));
    }
}

}
