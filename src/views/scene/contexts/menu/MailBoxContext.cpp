/*
 * Lists the player's letters and pays out what they hold when their button is pressed. UserData
 * owns the letters, and the list on screen is kept in step: new ones are added on UPDATE_MAIL,
 * opened ones are removed from both. Ordinary letters are reported to the server in batches, after
 * a short pause, when a batch is full or on closing, while a daily reward is reported at once.
 */
#include "views/scene/contexts/menu/MailBoxContext.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "definition/MailType.h"
#include "events/UserDataEvent.h"
#include "kit/controls/List.h"
#include "net/SlotConnection.h"
#include "scene/Text.h"
#include "views/scene/display/renderers/MailItemRenderer.h"

namespace dunmire {

kit::List* MailBoxContext::list() const { return root() ? root()->child<kit::List>("itemList") : nullptr; }

void MailBoxContext::onCreated() {
    if (!list()) return;
    // Attached before the letters are added, so that the first rows get their handler too.
    alive.on(*list(), kit::ControlEvent::RENDERER_ADD, [this](Event& event) {
        auto* row = event.data().handle<MailItemRenderer>();
        if (kit::Button* button = row ? row->okButton() : nullptr)
            button->on(SceneEvent::TRIGGERED, this, &MailBoxContext::button_onTriggered);
    });
    list()->setDataProvider(make<kit::ListCollection>());
    showLetters();
    // letters also come while the mailbox is open, as at midnight
    alive.on(Qel::userData(), UserDataEvent::UPDATE_MAIL, [this](Event&) { showLetters(); });
}

void MailBoxContext::showLetters() {
    kit::ListCollection& shown = *list()->dataProvider();
    // Adds what is missing and removes nothing, so it can run again at each change without
    // doubling a row.
    for (const auto& mail : Qel::userData().getMail())
        if (!shown.contains(mail)) shown.add(mail);
    showEmpty(shown.size() == 0);
}

void MailBoxContext::button_onTriggered(Event& event) {
    auto* button = dynamic_cast<kit::Button*>(event.current());
    auto* row = button ? dynamic_cast<MailItemRenderer*>(button->parent()) : nullptr;
    Ref<MailData> mail(row ? row->mail() : nullptr);
    const auto& letters = Qel::userData().getMail();
    const auto place = std::ranges::find(letters, mail);
    if (!mail || place == letters.end()) return; // the letter is being removed already
    Qel::soundManager().play(SoundName::CLICK);
    const double coins = mail->type == MailType::DAILY_REWARD ? openDaily(*mail) : openLetter(*mail);
    // A reward that isn't a number, or is 0, changes no coins, but the letter is still removed
    // below.
    if (!std::isnan(coins) && coins != 0) {
        Qel::userData().addToCoin(coins);
        Qel::fadeOutCoin(coins, button);
    }
    Qel::userData().deleteMail(int(place - letters.begin()));
    list()->dataProvider()->remove(mail);
    showEmpty(list()->dataProvider()->size() == 0);
}

double MailBoxContext::openLetter(const MailData& mail) {
    constexpr size_t MOST = 30;
    _opened.push(mail.mailId);
    // Each opened letter restarts the pause, so quick presses end up in one report. The 30th
    // letter is sent without waiting, which bounds the batch.
    alive.cancel(_delay);
    if (_opened.size() < MOST)
        _delay = alive.after(1, [this] { report(); });
    else
        report();
    return mail.reward;
}

double MailBoxContext::openDaily(const MailData& mail) {
    constexpr int LUCKY_SPIN = 2;
    Qel::conn().systemRewardService().sendDailyMail();
    const Value row = Qel::getDataRow("daily", numberText(mail.reward));
    // Fractions are dropped: a value of 250 with a factor of 1.25 gives 312, not 312.5.
    const double amount = std::trunc(row.get<double>("value") * Qel::vipData().dailyMail());
    if (row.get<int>("type") != LUCKY_SPIN) return amount;
    // The amount is stored for a lucky spin instead of being paid, and the 0 returned keeps the
    // caller from adding coins.
    Qel::userData().lucky.push_back(amount);
    return 0;
}

void MailBoxContext::report() {
    // A full batch or a close can come while the pause is still running, so it is cancelled here.
    alive.cancel(_delay);
    if (!_opened.empty()) Qel::conn().systemMailService().send(_opened);
    // Starts a new batch, so a later call doesn't send the same letters again.
    _opened = Value::list();
}

/// Reports the last letters to the server before the screen has gone.
void MailBoxContext::close(const Value& args) {
    report();
    MenuScreen::close(args);
}

void MailBoxContext::showEmpty(bool isEmpty) {
    // The text is created the first time the mailbox is empty; from then on it is only shown or
    // hidden.
    if (_empty) _empty->setVisible(isEmpty);
    if (!root() || _empty || !isEmpty) return;
    _empty = &root()->add<TextField>(400.f, 150.f, Qel::getString(23),
                                     TextFormat{.font = "Verdana", .size = 30, .color = 0x99AAAA});
    _empty->setPosition(278, 200);
    _empty->setTouchable(false);
}

}
