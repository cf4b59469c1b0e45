/*
 * Redeems a jackpot ticket while its cards are already turning. onCreate() spends the ticket and
 * asks the server; onOpen() runs slide(), which keeps the cards going until receive() has set the
 * prize. Meanwhile a meter climbs towards the jackpot. An unknown prize is NAN, which also makes
 * isJackpot() false. The prize is credited once, by pay() or, if the popup is gone before the
 * answer, by the answer's own callback.
 */
#include "views/scene/popups/JackpotLotteryTicket.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/UserData.h"
#include "definition/SNSId.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

// Tickets 21, 22 and 23 give the jackpots 1, 2 and 3; numbers outside that range are clamped to
// the nearest.
constexpr int FIRST_TICKET = 21;
constexpr const char* NAMES[] = {"minor", "major", "grand"};
constexpr const char* FANFARES[] = {"frankenstein_minor_prize", "frankenstein_major_prize",
                                    "frankenstein_mega_prize"};

}

JackpotLotteryTicket::JackpotLotteryTicket() : PopUpCommand("ui_lottery_jackpot"), _meter(Qel::scheduler()) {
    useMask = true;
}

void JackpotLotteryTicket::onCreate() {
    _key = args.text();
    const Value held = Qel::userData().jackpotTicket()[_key];
    const int ticket = held[1].integer();
    _jackpotId = std::clamp(ticket - FIRST_TICKET + 1, 1, 3);
    _cards.build(root(), Qel::getDataRow("lottery_ticket", std::to_string(ticket))["reward"]);
    const Value& prizes = _cards.prizes();
    // Leaves _slidesLeft at 0, which makes onOpen() complete at once.
    if (held.empty() || prizes.empty()) return;

    redeem();

    // Two rounds of the prizes are the least; receive() adds the way to the prize. With 8 prizes
    // this is 16, and a prize at index 3 makes it 20 if no slide has run yet.
    _slidesLeft = 2 * int(prizes.size());
    _base = prizes[prizes.size() - 1].number();
    // raise() starts from the present value, so this has to come first. A draw of 0.5 starts the
    // meter at 96% of the top prize.
    setJackpot(_base * (0.95 + 0.02 * Qel::random().next()));
    raise(_base, 10);
    _cards.setJackpotPicture(fmt::format("jackpot_ticket::ticket_{}", NAMES[_jackpotId - 1]));
    _cards.showAny();
    for (int id = 1; id <= 3; ++id) DisplayObjectUtil::setVisible(root(), NAMES[id - 1], id == _jackpotId);
    if (auto* button = find<kit::Button>("collectButton")) button->setEnabled(false);
}

/// The server draws and pays at once, so the prize counts also if the window has closed before the answer. A
/// refused ticket goes back to the player.
void JackpotLotteryTicket::redeem() {
    const Value held = Qel::userData().spendJackpotTicket(_key);
    _isDrawing = true;
    // The callback keeps its own key and ticket because the popup may be gone by then. Whoever
    // clears _isDrawing decides the path: here the popup takes the answer, but after dispose() the
    // coins are credited directly.
    auto answered = [key = _key, held, self = WeakRef<JackpotLotteryTicket>(this)](int error,
                                                                                   const Value& reply) {
        if (error != 0) Qel::userData().returnJackpotTicket(key, held);
        if (self && std::exchange(self->_isDrawing, false)) return self->receive(error, reply[0]);
        if (error == 0) Qel::userData().addToCoin(reply[0].get<double>("ticketReward"));
    };
    Qel::conn().systemMailService().send(Value::list({_key})).onAnswer(answered);
}

void JackpotLotteryTicket::receive(int error, const Value& entry) {
    if (error != 0) {
        // With no slides left, onOpen() completes at once if the refusal arrives before the popup
        // opens. Ending both scopes stops the cards and the meter behind the message.
        _slidesLeft = 0;
        shown.end();
        _meter.end();
        Qel::showMessage(Qel::getStringAndCombine(1809, {error}))->setOnEnd([self = WeakRef(this)] {
            if (self) self->complete();
        });
        return;
    }
    if (!entry.has("ticketReward")) return complete(); // the server has paid this ticket before
    _prize = entry.get<double>("ticketReward");
    _cards.setPrize(_prize);
    _slidesLeft += int(_cards.prizeIndex()) + 1;
    // A jackpot lets the meter climb to the prize itself, any other prize to the server's amount
    // on top of the base.
    if (isJackpot())
        raise(_prize, 30);
    else
        raise(entry.get<double>("jp") + _base, 60);
}

// --- the meter

void JackpotLotteryTicket::setJackpot(double value) {
    _jackpot = value;
    DisplayObjectUtil::setText(root(), "jackpotText", NumberUtil::toCurrency(std::floor(value)));
}

void JackpotLotteryTicket::raise(double target, double seconds) {
    // Only one tween or counter may drive the meter, so the earlier one ends first.
    _meter.end();
    auto goOn = [this] {
        // After the target the meter goes on by 1 every 0.05 seconds, that is 20 a second. With a
        // jackpot it stops at the prize.
        if (!isJackpot()) _meter.every(0.05, [this] { setJackpot(_jackpot + 1); });
    };
    _meter.tween(_jackpot, target, [this](double value) { setJackpot(value); },
                 {.seconds = seconds, .onComplete = goOn});
}

// --- the cards

void JackpotLotteryTicket::onOpen() {
    PopUpCommand::onOpen();
    if (_slidesLeft == 0) return complete();
    shown.run(slide());
}

Script JackpotLotteryTicket::slide() {
    constexpr double PATIENCE = 15;
    const int slowDown = int(Qel::random().range(3, 7));
    co_await seconds(1);
    const double begun = Qel::scheduler().now();
    for (bool isFirst = true; _slidesLeft > 0; isFirst = false) {
        if (std::isnan(_prize)) {
            // the cards turn until the server has answered
            _slidesLeft = std::max(_slidesLeft, slowDown + 1);
            if (Qel::scheduler().now() - begun > PATIENCE) {
                Qel::showMessage(Qel::getString(1804));
                complete();
                co_return;
            }
        }
        // Counts down before waiting, because receive() may add slides while this one moves.
        const int left = _slidesLeft--;
        co_await _cards.next(ticketSlide(left, isFirst, slowDown));
    }
    co_await _cards.bounce();
    Qel::soundManager().play("weekly_quest_ticket_end");
    if (isJackpot()) {
        co_await showJackpotPrize();
        co_return;
    }
    if (auto* button = find<kit::Button>("collectButton")) {
        button->setEnabled(true);
        co_await event(*button, SceneEvent::TRIGGERED);
        button->setEnabled(false);
    }
    collect();
}

/// Shows a jackpot on a screen of its own.
Script JackpotLotteryTicket::showJackpotPrize() {
    // The meter may still be climbing, so it is stopped and set to the exact prize.
    _meter.end();
    setJackpot(_prize);
    Ref<Sprite> screen = Qel::hasData("jackpot_ticket_score")
                             ? Qel::uiManager()->createInstance<Sprite>("jackpot_ticket_score")
                             : Ref<Sprite>();
    // Without this screen the prize is collected straight away, with no button to press.
    if (!screen) {
        collect();
        co_return;
    }
    root()->add(screen);
    const std::string text = fmt::format("jackpotText{}", _jackpotId);
    DisplayObjectUtil::setVisible(screen.get(), fmt::format("jackpotImage{}", _jackpotId), true);
    DisplayObjectUtil::setVisible(screen.get(), text, true);
    const WeakRef<JackpotLotteryTicket> self(this);
    auto onPrepared = [self, screen = WeakRef<Sprite>(screen)] {
        if (self && screen) self->lendButton(*screen.get());
    };
    auto onComplete = [self] {
        if (self) self->collect();
    };
    // The extra job stands for the counting below, and finishPrepareJob() reports it once the full
    // amount is shown.
    Ref<IProcess> share = Qel::externalAPI().createSnsShare({.snsId = SNSId::BIG_WIN,
                                                             .winString = NumberUtil::toCurrency(_prize),
                                                             .shareButton = screen->child("shareButton"),
                                                             .collectButton = screen->child("collectButton"),
                                                             .onPrepared = onPrepared,
                                                             .onComplete = onComplete,
                                                             .extraJobs = 1});
    Qel::soundManager().play(FANFARES[_jackpotId - 1]);
    auto count = [screen = WeakRef<Sprite>(screen), text](double value) {
        DisplayObjectUtil::setText(screen.get(), text, NumberUtil::toCurrency(std::floor(value)));
    };
    co_await tween(0, _prize, count, {.seconds = NumberUtil::getAddTime(_prize)});
    share->finishPrepareJob();
}

/// Lets the popup's own button press that of the jackpot's screen, because automatic play only knows the
/// popup's.
void JackpotLotteryTicket::lendButton(Sprite& screen) {
    auto* button = find<kit::Button>("collectButton");
    if (!button) return;
    button->setEnabled(true);
    shown.on(*button, SceneEvent::TRIGGERED,
             [other = WeakRef<DisplayObject>(screen.child("collectButton"))](Event&) {
                 if (other) other->dispatch(SceneEvent::TRIGGERED);
             });
}

// --- the end

void JackpotLotteryTicket::collect() {
    pay();
    // The prize is credited first; the two seconds leave the flying coins time before the popup
    // goes.
    shown.after(2, [this] { complete(); });
}

/// Credits the prize, even if the popup ends early, because the server has paid it.
void JackpotLotteryTicket::pay() {
    // Both collect() and dispose() come here, so the flag lets only the first call credit. A prize
    // that is still NAN is left to the answer's callback.
    if (std::isnan(_prize) || std::exchange(_paid, true)) return;
    Qel::userData().addToCoin(_prize);
    if (auto* button = find<DisplayObject>("collectButton")) Qel::fadeOutCoin(_prize, button);
}

void JackpotLotteryTicket::onClose() { _meter.end(); }

void JackpotLotteryTicket::dispose() {
    // Sends an answer that is still to come to the direct credit in redeem(); pay() covers one
    // that has already arrived.
    _isDrawing = false;
    pay();
    PopUpCommand::dispose();
}

}
